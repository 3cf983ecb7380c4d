// Blinks, pulses and fades, as scripts ask for them.

#include "effects/model/blinks.h"
#include "engine/application/time.h"
#include "engine/graphics/meshes/renderer.h"
#include "tests/effects/effects_fixture.h"

namespace client {
namespace {

using testing::FloatNear;
using testing::IsEmpty;
using testing::Pointwise;

// Fixture for effects that change how a model's material looks. Its checks read the value as
// drawn, whether it stands in the material or in the renderer's property block.
class MaterialEffects : public EffectsTest {
protected:
    MaterialEffects() {
        make("m", "hero()");
        lua("heard, black, red = {}, Color(0, 0, 0, 1), Color(1, 0, 0, 1)");
        frame(0.25);
    }

    engine::Renderer& renderer(const char* name = "m") { return *model(name).GetSingleRender(); }
    // Effects swap the renderer's material, so it is looked up anew at each call. A test that must
    // recognise one material later keeps a Ref to it.
    engine::Material& material(const char* name = "m") { return *renderer(name).shared_material(); }
    std::string shader(const char* name = "m") { return material(name).shader()->name(); }

    // The first number of that property, or its alpha, as it is drawn.
    float shown(engine::Property property, int part = 0) {
        // A value in the property block hides the material's own. The block may be missing or lack
        // the property, and then the material counts.
        const engine::PropertyBlock* const block = renderer().property_block();
        return (block && block->find(property) ? block->get<engine::Vector4>(property)
                                               : material().get<engine::Vector4>(property))[part];
    }
};

TEST_F(MaterialEffects, EachShowsItsValuesAndThenTheNormalLook) {
    // The blink fits 1 + (6 - 1) * sin(t): sin(0.25) gives 2.237 and sin(0.5) gives 3.397. The rim
    // light fits a half sine over its duration, sin(0.25 * pi) = 0.707. Fades are linear: 0.8 -
    // 0.8 * 0.25 = 0.6. A fade with a duration of 0, or of 0 / 0, which is NaN, is over in the
    // first frame and still calls back.
    const struct {
        const char *call, *property;
        int part;
        std::vector<float> values;  // at four frames a second
        const char* heard = "";
    } cases[]{
        {"SetBlinkEffect(1, 6)", "_intensity", 0, {1, 2.237f, 3.397f, 1, 1}},
        {"SetBlinkEffect(0, 6)", "_intensity", 0, {1, 1}},
        {"SetBlinkEffectUseCustomFrame()", "_intensity", 0, {1.5, 2, 2.5, 3, 2.5, 2, 1.5, 1, 1}},
        {"SetBlinkEffectRimLight(1, 2, black, red)", "_RimColor", 0, {0, 0.707f, 1, 0}},
        {"SetBlinkEffectRimLight(0, 2, black, red)", "_RimColor", 0, {0}},
        {"SetBackEmissionEffect(1, -0.5, 0.3, 3, red)", "_EmissionHandle", 0, {.25, .3f, .25, 0}},
        {"SetBackEmissionEffect(1, -0.5, 0.3, 3, red)", "_Sharpen", 0, {3.25, 3.4f, 3.25, 0}},
        {"SetFadeOutEffect(0.8, 0, 1, tell('done'))", "_Color", 3, {.6f, .4f, .2f, 1, 1}, "done"},
        {"SetFadeOutEffect(1, 0, 0, tell('done'))", "_Color", 3, {1}, "done"},
        {"SetWaveFadeEffect(1, 1, 1, tell('done'))", "_Color", 3, {.75, .5, .25, 0, 1}, "done"},
        {"SetWaveFadeEffect(1, 1, 0 / 0, tell('done'))", "_Color", 3, {1}, "done"},
    };
    // Keys count frames, not seconds: intensity climbs from 1 to 3 by frame 4, 0.5 a frame, and is
    // back at 1 by frame 8. The list is set on the type and not on a model.
    lua("BlinkObjectCustomFrame.SetCustomeFrameList({ 4, 8 }, { 3, 1 })");
    for (const auto& [call, property, part, values, heard] : cases) {
        SCOPED_TRACE(call);
        lua(std::string("heard = {} m:") + call);
        std::vector<float> seen;
        // The expected values set how long a case runs. Each case ends in the normal look, from
        // which the next one starts.
        while (seen.size() < values.size()) {
            frame(0.25);
            seen.push_back(shown(property, part));
        }
        EXPECT_THAT(seen, Pointwise(FloatNear(0.001f), values));
        EXPECT_EQ(events(), heard);
        EXPECT_EQ(shader(), "V/Character/Lit");
    }
    EXPECT_THAT(errors(), IsEmpty());
}

TEST_F(MaterialEffects, EachLeavesWhatScriptsHaveChanged) {
    lua("m:ChangeMaterialAlpha(0.5) m:ChangeMaterialFloat('_intensity', 2) "
        "m:ChangeMaterialColor('_Color', Color(0, 1, 0, 0.5))");
    // Kept so that the loop can tell this very material from a copy with the same values.
    const engine::Ref<engine::Material> own = &material();
    for (const std::string hit :
         {"SetBlinkEffect(0.5, 6)", "SetBlinkEffectRimLight(0.5, 2, black, red)",
          "SetBackEmissionEffect(0.5, 0, 1, 1, red)", "SetFadeOutEffect(1, 0, 0.5, nil)",
          "SetWaveFadeEffect(1, 1, 0.5, nil)", "OpenFlashEffect(black, red, 2)"}) {
        SCOPED_TRACE(hit);
        lua("m:" + hit);
        pass(1);
        // The flash has no end of its own and needs closing; the other effects are over by now.
        lua("m:CloseFlashEffect()");
        EXPECT_EQ(&material(), own.get());
        EXPECT_EQ(shader(), "V/Character/ModelTransparent");
        EXPECT_EQ(shown("_Color", 1), 1);
        EXPECT_EQ(shown("_Color", 3), 0.5f);
        EXPECT_EQ(shown("_intensity"), 2);
    }
    lua("m:SetFadeOutEffect(1, 0, 1, nil)");
    // The dye's alpha was 0.5, yet the fade runs from 1 to 0 and stands at 0.25 after three
    // quarters of its second.
    frame(0.75);
    EXPECT_EQ(shown("_Color", 3), 0.25f) << "a dye fades too";
}

TEST_F(MaterialEffects, ADyedFigureStaysTransparentInOtherClothes) {
    lua("m:ChangeMaterialColor('_Color', Color(0, 1, 0, 1)) m:ChangeMaterialAlpha(0.25)");
    // The empty look checks the starting state, before any change of clothes.
    for (const char* look : {"", "parts(nil, 'hero_coat2')", "parts('beast', 'beast_body')"}) {
        SCOPED_TRACE(look);
        if (*look) {
            lua(std::string("heard = {} m:ChangeElement(") + look + ", tell('changed'))");
            wait_for("changed");
        }
        EXPECT_EQ(shader(), "V/Character/ModelTransparent");
        EXPECT_EQ(shown("_Color", 1), 1);
        EXPECT_EQ(shown("_Color", 3), 0.25f);
        // A dye of full alpha sets the colour but keeps the 0.25, which ChangeMaterialAlpha(1)
        // lifts below.
        lua("m:ChangeMaterialColor('_Color', Color(0, 1, 0, 1))");
        EXPECT_EQ(shown("_Color", 3), 0.25f) << "also with a new dye";
    }
    lua("m:ChangeMaterialAlpha(1)");
    EXPECT_EQ(shown("_Color", 3), 1);
}

TEST_F(MaterialEffects, AFigureFollowsAScriptsFadeAlsoInOtherClothes) {
    // A dye's alpha below 1 is taken as it is. An alpha of 1 right after hide(0.3) leaves 0.3, but
    // after hide(0), or after a dye that was below 1, it counts as the end of a fade and makes the
    // figure whole.
    const struct {
        const char* first;
        float alpha;  // before and after the change of clothes
        const char* then;
        float at_last;
    } cases[]{
        {"hide(0.3) dye(1)", 0.3f, "dye(0.3)", 0.3f},  // stealth
        {"hide(0.3) dye(0.7)", 0.7f, "dye(1)", 1},    {"hide(0) dye(0.5)", 0.5f, "dye(1)", 1},
        {"hide(0) dye(1)", 1, "dye(0.5)", 0.5f},  // the first frame was a long one
        {"hide(1) dye(0.5) dye(0)", 0, "dye(1)", 1},
    };
    lua(R"(function hide(alpha) m:ChangeMaterialAlpha(alpha) end
           function dye(alpha) m:ChangeMaterialColor('_Color', Color(0, 1, 0, alpha)) end)");
    const char* coat = "hero_coat2";
    for (const auto& [first, alpha, then, at_last] : cases) {
        SCOPED_TRACE(first);
        // SetNormalEffect clears the dye and alpha of the case before.
        lua(std::string("m:SetNormalEffect() ") + first);
        EXPECT_EQ(shown("_Color", 3), alpha);
        lua(std::string("heard = {} m:ChangeElement(parts(nil, '") + coat + "'), tell('changed'))");
        wait_for("changed");
        EXPECT_EQ(shown("_Color", 3), alpha);
        lua(then);
        EXPECT_EQ(shown("_Color", 3), at_last);
        EXPECT_EQ(shader(), "V/Character/ModelTransparent");
        // The next case asks for the other coat, so that there is a change of clothes each time.
        coat = coat == std::string("hero_coat") ? "hero_coat2" : "hero_coat";
    }
}

TEST_F(MaterialEffects, OnlySoundKeyframesAreTaken) {
    const auto first_step = [this](const std::string& lists) {
        lua("BlinkObjectCustomFrame.SetCustomeFrameList(" + lists +
            ") m:SetBlinkEffectUseCustomFrame()");
        frame();
        return shown("_intensity");
    };
    EXPECT_EQ(first_step("{ 0, 5, 5, 10 }, { 4, 3, 2, 1 }"), 4);
    // Frames that go back, negative frames or values, lists of unequal length and nil are refused,
    // and the list from before stays in force: still 4, where these would start at 2. Equal
    // frames, like 5 and 5 above, are allowed, and two empty lists are taken and leave the
    // intensity at 1.
    for (const char* refused : {"{ 0, 5, 4 }, { 2, 2, 2 }", "{ -1, 5 }, { 2, 2 }",
                                "{ 0, 5 }, { 2, -2 }", "{ 0, 5 }, { 2 }", "nil, { 2 }"}) {
        EXPECT_EQ(first_step(refused), 4) << refused;
    }
    EXPECT_EQ(first_step("{}, {}"), 1);
}

TEST_F(MaterialEffects, AFlashLastsUntilItIsClosed) {
    const float own = shown("_Color");
    lua("m:OpenFlashEffect(red, red, 3) m:OpenFlashEffect(black, red, -1)");
    pass(3);
    // The second call replaces the first, which would show 1. With a speed below 0 the colour
    // rests halfway between black and red.
    EXPECT_EQ(shown("_Color"), 0.5f);

    lua("m:OpenFlashEffect(black, red, 2)");
    // One long frame takes the clock to 30 days, 2,592,000 s. A float has steps of 0.25 s there,
    // so a time kept in one would lose the next 1/60 s. The value expected after it is 0.5 + 0.5 *
    // sin(2 * pi / 60) = 0.552.
    frame(30 * 24 * 3600 - engine::Time::real());
    EXPECT_NEAR(shown("_Color"), 0.5f, 0.001f);
    frame(1.0 / 60);
    EXPECT_NEAR(shown("_Color"), 0.552f, 0.001f) << "it goes on smoothly after days";

    lua("m:CloseFlashEffect()");
    frame();
    EXPECT_EQ(shown("_Color"), own);

    lua("m:SetFadeOutEffect(0.5, 0, 1, nil)");
    // No frame has run since the call: the start value must show at once.
    EXPECT_EQ(shown("_Color", 3), 0.5f);
}

TEST_F(MaterialEffects, AFadeGoesByTimeHoweverLongTheFramesAre) {
    lua("m:SetFadeOutEffect(1, 0, 1, nil)");
    frame(0.75);
    EXPECT_EQ(shown("_Color", 3), 0.25f);
}

TEST_F(MaterialEffects, AFadeMayEndInTheFrameInWhichTheNormalLookReturns) {
    // Both last 0.5 s and so end in the same frame of 0.25 s. Whichever finishes last must still
    // leave a material on the renderer.
    lua("m:SetBlinkEffectRimLight(0.5, 2, black, red) m:SetFadeOutEffect(1, 0, 0.5, nil)");
    frames(4, 0.25);
    ASSERT_TRUE(renderer().shared_material());
    EXPECT_EQ(shader(), "V/Character/Lit");
}

TEST_F(MaterialEffects, AModelThatFadesIsNotBroughtBackByAHit) {
    for (const std::string hit :
         {"m:SetBlinkEffectRimLight(0.25, 2, black, red)",
          "m:SetBackEmissionEffect(0.25, 0, 1, 1, red)", "m:OpenFlashEffect(black, red, 0)"}) {
        SCOPED_TRACE(hit);
        // The hit comes both before and after the fade starts. The two pulses end after 0.25 s,
        // while the fade still runs, and must not restore the normal shader then.
        lua(hit + " m:SetFadeOutEffect(1, 0, 1, nil) " + hit);
        frames(3, 0.25);
        EXPECT_EQ(shader(), "V/Character/ModelTransparent");
        EXPECT_EQ(shown("_Color", 3), 0.25f);
        frames(2, 0.25);
        EXPECT_EQ(shader(), "V/Character/Lit");
    }
    EXPECT_EQ(shown("_Color"), 0.5f) << "the flash goes on";
}

TEST_F(MaterialEffects, APulseLeavesAnotherEffectsShaderAlone) {
    // The rim light is over after 0.5 s, while the back emission lasts 2 s and has put its own
    // shader in place since.
    lua("m:SetBlinkEffectRimLight(0.5, 2, black, red) m:SetBackEmissionEffect(2, 0, 1, 1, red)");
    pass(1);
    EXPECT_EQ(shader(), "V/ModelEffect/BackEmission");
}

TEST_F(MaterialEffects, ModelsWithoutASkinPulseOrRefuse) {
    make("crate", "prop('crate')");
    make("pair", "prop('pair')");
    lua("crate:SetBlinkEffectRimLight(0.5, 2, black, red) pair:SetBlinkEffect(1, 6)");
    EXPECT_EQ(shader("crate"), "V/ModelEffect/RimLight");
    EXPECT_EQ(model("pair").GetInstanceObj()->component<BlinkObject>(), nullptr);
    pass(1);
    EXPECT_EQ(shader("crate"), "V/Character/Lit");

    lua(R"(crate:OpenFlashEffect(red, red, 1) crate:SetFadeOutEffect(1, 0, 1, nil)
           crate:SetWaveFadeEffect(1, 1, 1, nil)
           crate:SetDynamicDissloveEffect(1, 0, 1, Vector4(0, 0, 0, 0), '', nil))");
    EXPECT_EQ(logged("Null object or no SkinMeshRender, not support"), 4);

    lua(R"(CommonConst.OpenAnimationInstance = true
           look = VisualPropertyInfo.New()
           look:setPrefabName('model/characters/beast_baked.kessab'))");
    make("baked", "look");
    const std::string own = shader("baked");
    lua("baked:SetBlinkEffectRimLight(1, 2, black, red) "
        "baked:SetBackEmissionEffect(1, 0, 1, 1, red)");
    // The baked model refuses both pulses without a change of shader, but the fade below works on
    // it and gives the shader back.
    EXPECT_EQ(shader("baked"), own);
    lua("heard = {} baked:SetFadeOutEffect(1, 0, 1, tell('faded'))");
    frame(0.75);
    EXPECT_EQ(shader("baked"), "V/Character/ModelTransparent");
    EXPECT_EQ(material("baked").get<engine::Color>("_Color").a, 0.25f);
    frame(0.25);
    EXPECT_EQ(shader("baked"), own);
    EXPECT_EQ(events(), "faded");
}

TEST_F(MaterialEffects, ACallbackMayStartTheNextFadeOrEndTheModel) {
    for (const std::string fade :
         {"m:SetFadeOutEffect(1, 0, 0.5, tell(event))",
          "m:SetWaveFadeEffect(1, 1, 0.5, tell(event))",
          "m:SetDynamicDissloveEffect(-0.25, 1, 0, Vector4(0, 0, 0, 0), 'model/dissolve.kessab', "
          "tell(event))"}) {
        SCOPED_TRACE(fade);
        // The second fade replaces the first, whose callback is never heard. "second" starts
        // "third" from inside its callback, and "third" starts one more but destroys the model, so
        // "never" doesn't come.
        lua("heard = {} function fade(event) " + fade + R"( end
            on.second = function() fade('third') end
            on.third = function() fade('never') m:Destroy() end
            fade('first') fade('second'))");
        const engine::Ref<engine::Material> faded = &material();
        pass(3);
        EXPECT_EQ(events(), "second, third");
        EXPECT_FALSE(faded);

        make("m", "hero()");  // on the same object
        EXPECT_EQ(shader(), "V/Character/Lit");
        EXPECT_EQ(model("m").GetInstanceObj()->component<ModelEffect>(), nullptr);
    }
    EXPECT_THAT(errors(), IsEmpty());
}

TEST_F(MaterialEffects, ADissolveKeepsItsMaterialsAndRunsWithoutOne) {
    const engine::Texture* const picture = material().main_texture();
    lua("m:SetDynamicDissloveEffect(0.25, 0, 1, Vector4(1, 2, 3, 4), 'model/dissolve.kessab', "
        "tell('gone'))");
    // The first number is a step per frame, not a duration: from 0 to 1 by 0.25 takes four frames,
    // and the callback comes after them.
    frames(4);
    EXPECT_EQ(events(), "");
    frames(2);
    EXPECT_EQ(events(), "gone");
    EXPECT_EQ(shown("_Disslove"), 1);
    EXPECT_EQ(shown("_ZeroPos", 2), 3);
    EXPECT_EQ(shader(), "V/ModelEffect/Dissolve");
    EXPECT_EQ(material().main_texture(), picture);

    // A step of 2 passes the end in the first frame, and the callback must come although there is
    // no material to show.
    lua("m:SetDynamicDissloveEffect(2, 0, 1, Vector4(0, 0, 0, 0), 'none.kessab', tell('again'))");
    frame();
    EXPECT_EQ(events(), "gone, again");
}

TEST_F(MaterialEffects, AFadeOutlivesAChangeOfPartsWithoutHarm) {
    // The parts change while three effects run. None of them may put an old material back or leave
    // an empty slot when it ends.
    lua(R"(m:SetFadeOutEffect(1, 0, 1, nil) m:SetBlinkEffect(1, 6) m:OpenFlashEffect(black, red, 0)
           m:ChangeElement(parts(nil, 'hero_coat2'), tell('changed')))");
    wait_for("changed");
    pass(2);
    for (const auto& shown : renderer().shared_materials()) {
        ASSERT_TRUE(shown);
        EXPECT_EQ(shown->shader()->name(), "V/Character/Lit");
    }
    EXPECT_THAT(errors(), IsEmpty());
}

TEST_F(MaterialEffects, AnyRendererCanBlinkOnItsOwnMaterial) {
    const engine::Ref<engine::Material> shared = &material();
    // The blink sits on an object of its own and is handed the renderer. The material from before
    // stays at 1 while the drawn value changes, so others that share it don't blink.
    auto* const blink = engine::SceneObject::create()->add_component<Blink2DObject>();
    blink->SetRendereringList({&renderer()});
    blink->SetArg(1, 6);
    frames(2, 0.25);
    EXPECT_NEAR(shown("_intensity"), 2.237f, 0.001f);
    EXPECT_EQ(shared->get<float>("_intensity"), 1);
    frames(2, 0.25);
    EXPECT_EQ(shown("_intensity"), 1);
}

}  // namespace
}  // namespace client
