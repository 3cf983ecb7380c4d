// What the stack records, read from the back end that only keeps it.

#include "render/stack/depth_helper.h"
#include "render/stack/screen_meshes.h"
#include "tests/support/allocations.h"
#include "tests/support/stack_fixture.h"
#include "ui/toolkit/bridge/res_common.h"

namespace client {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;
using testing::UnorderedElementsAre;
using Draw = Recorder::Record;

constexpr const char* kUber = "V/ScreenEffect/Uber";
constexpr const char* kBloom = "V/ScreenEffect/Bloom";
// Reads on, which is a global in one test and the parameter of switch() in another. Bloom, Lut and
// Linear aren't listed; a new stack has them on.
constexpr const char* kEverything = R"(
    for _, name in ipairs {'ChromaticAberration', 'Vignette', 'ColorFading', 'Depth', 'GaussianBlur',
                           'RenderHud', 'DynamicSky', 'LightShaft', 'DOF'} do
        stack['Open' .. name] = on
    end)";

MATCHER_P(Near, wanted, "") {
    return glm::all(glm::lessThan(glm::abs(arg - wanted), Vector4(2e-4f)));
}

class Recording : public StackTest {
public:
    Recording() { Screen::set_size(1920, 1080); }

    // Of one frame; with a shader, only those with it.
    std::vector<Draw> draws(std::string_view shader = {}) {
        // Without this the draws of earlier frames would count too. The result is a copy, so it
        // stays valid through later calls.
        recorder.clear();
        frame();
        std::vector<Draw> all = recorder.draws();
        std::erase_if(all, [&](const Draw& d) { return !shader.empty() && d.shader != shader; });
        return all;
    }

    // "Pass 960x540" for each.
    Lines passes(std::string_view shader) {
        Lines lines;
        for (const Draw& draw : draws(shader)) {
            // A pass without a name leaves a space in front, as in " 1920x1080".
            lines.push_back(draw.pass + " " + std::to_string(draw.targets.color->width()) + "x" +
                            std::to_string(draw.targets.color->height()));
        }
        return lines;
    }

    Lines shaders() {
        Lines names;
        for (const Draw& draw : draws()) {
            // The eleven bloom draws in a row give one name, but a shader that comes back later is
            // listed again.
            if (names.empty() || names.back() != draw.shader) names.push_back(draw.shader);
        }
        return names;
    }

    // Members are made before the constructor's body runs, so the recorder is in place when the
    // screen gets its size.
    Recorder& recorder = Recorder::install();
};

TEST_F(Recording, TheDefaultIsCopyBloomAndUber) {
    add_stack();
    EXPECT_THAT(shaders(), ElementsAre("Hidden/ScreenStack/CopyStd", kBloom, kUber, "Engine/Copy"));
    EXPECT_THAT(passes(kBloom), ElementsAre("Prefilter 960x540", "Down 480x270", "Down 240x135",
                                            "Down 120x67", "Down 60x33", "Down 30x16", "Up 60x33",
                                            "Up 120x67", "Up 240x135", "Up 480x270", "Up 960x540"));
    // Draw 0 is the copy, 1 to 11 are the bloom's, 12 is the uber pass and 13 the way to the
    // screen. The bloom's sizes are halved and rounded down, from 135 to 67, 33 and 16.
    const auto all = draws();
    const Draw &first = all[1], &last = all[11], &uber = all[12];
    // 0.5 plus the fraction of log2(960) = 9.9069 gives 1.4069. The threshold's numbers fit 0.214
    // with a knee of half that: the threshold, the threshold less the knee, twice the knee, and
    // 0.25 / 0.107, about 2.336.
    EXPECT_NEAR(first.get<float>("_SampleScale"), 1.4069f, 1e-4f);
    EXPECT_THAT(first.get<Vector4>("_Threshold"),
                Near(Vector4(0.2140f, 0.1070f, 0.2141f, 2.3358f)));
    EXPECT_EQ(last.get<Texture*>("_BloomTex"), first.targets.color);
    // The 6 is the number of pyramid levels, from 960x540 down to 30x16.
    EXPECT_THAT(uber.get<Vector4>("_Bloom_Settings"), Near(Vector4(1.4069f, 0.0718f, 0, 6)));
    EXPECT_EQ(uber.get<Texture*>("_BloomTex"), last.targets.color);
    EXPECT_EQ(uber.get<Texture*>("_MainTex"), all[0].targets.color);
    EXPECT_THAT(uber.keywords, UnorderedElementsAre("BLOOM", "COLORGRADING", "_GAMMACORRECT_ON"));
    EXPECT_THAT(errors(), IsEmpty());
}

TEST_F(Recording, TakesWhatScriptsSet) {
    // Values out of range are pulled back into it. A scale of 40 makes 48x27 of 1920x1080, 1e9
    // ends at 1x1, and 0 means full size for the bloom, the blur and the sky alike. 0/0 is not a
    // number in Lua and leaves a single level. The last case gives the eye a target that isn't
    // taken back, so it has to stay last.
    const struct {
        const char *script, *shader;
        Lines passes;
    } cases[]{
        {"stack.bloomScale = 40 stack.diffusion = 12 stack.resolveFlicker = true",
         kBloom,
         {"Prefilter 48x27", "SteadyDown 24x13", "SteadyDown 12x6", "SteadyDown 6x3",
          "SteadyDown 3x1", "Up 6x3", "Up 12x6", "Up 24x13", "Up 48x27"}},
        {"stack.bloomScale = 1e9", kBloom, {"Prefilter 1x1"}},
        {"stack.bloomScale = 0 stack.diffusion = 0/0", kBloom, {"Prefilter 1920x1080"}},
        {"stack.OpenGaussianBlur = true stack.gb_iterations = 1 stack.gb_downSample = 0",
         "V/ScreenEffect/GaussianBlur",
         {"Vertical 1920x1080", "Horizontal 1920x1080"}},
        {"stack.OpenDynamicSky = true stack.skyRTDownScale = 0", "Test/Sky", {" 1920x1080"}},
        {"stack.OpenDynamicSky = false stack.openNanCheck = true "
         "eye.target = Engine.RenderTexture.New(512, 256, 24)",
         "Hidden/ScreenStack/CopyStd",
         {"Finite 512x256"}},
    };
    for (const auto& c : cases) {
        add_stack();
        add_sky();
        lua(c.script);
        EXPECT_EQ(passes(c.shader), c.passes) << c.script;
        // A sky goes on being drawn without an enabled stack, so it is closed while the stack can
        // still be told.
        lua("stack.OpenDynamicSky = false");
        destroy_now(stack.get());
    }
}

TEST_F(Recording, ThePyramidIsAsHighAsWhenTheStackWasMade) {
    // On an inactive object the stack hasn't started, so the size 0 is in force when the pyramid
    // is made. The 10 comes too late, and one level is the least there is.
    eye->object().set_active(false);
    add_stack();
    lua("stack.maxPyramidSize = 0 eye.object:SetActive(true) stack.maxPyramidSize = 10");
    EXPECT_THAT(passes(kBloom), ElementsAre("Prefilter 960x540"));
}

TEST_F(Recording, ChoosesItsFormat) {
    add_stack();
    const auto format = [&](const char* script) {
        lua(script);
        return draws("Hidden/ScreenStack/CopyStd").at(0).targets.color->format().pixels;
    };
    // R11G11B10 has no alpha, so OpenAlpha leads to half floats, and so does a device that can't
    // draw to the packed format.
    EXPECT_EQ(format("stack.UseHDR = true"), PixelFormat::kR11G11B10);
    EXPECT_EQ(format("stack.OpenAlpha = true"), PixelFormat::kArgbHalf);
    EXPECT_EQ(format("stack.UseHDR = false"), PixelFormat::kDefault);
    Device::current().graphics.packed_float_targets = false;
    EXPECT_EQ(format("stack.UseHDR = true stack.OpenAlpha = false"), PixelFormat::kArgbHalf);

    lua("stack.OpenDepth = true");
    // A switch that was refused reads back as false and leaves no helper on the camera.
    EXPECT_EQ(lua("stack.OpenDepth"), "false");
    EXPECT_EQ(eye->object().component<DepthHelper>(), nullptr);
}

TEST_F(Recording, DepthOfField) {
    add_stack();
    Device::current().graphics.shader_level = 30;
    EXPECT_EQ(lua("stack.OpenDOF = true return stack.OpenDOF"), "false");
    Device::current().graphics.shader_level = 35;
    lua("stack.OpenDOF = true");
    const char* const shader = "V/ScreenEffect/DepthOfField";
    EXPECT_THAT(passes(shader),
                ElementsAre("CoCCalculation 960x540", "DownsampleAndPrefilter 480x270",
                            "BokehSmallKernel 480x270", "PostFilter 480x270", "Combine 1920x1080"));
    const Draw last = draws(shader).back();
    EXPECT_EQ(last.section, "DepthOfField");
    // _MaxCoC is 6 pixels of 1080, 6 / 1080 = 0.0055556, and its inverse is 180. _RcpAspect is
    // 1080 / 1920 = 0.5625.
    for (const auto& [name, value] : {std::pair("_Distance", 10.0f),
                                      {"_LensCoeff", 0.00093473f},
                                      {"_MaxCoC", 0.0055556f},
                                      {"_RcpMaxCoC", 180},
                                      {"_RcpAspect", 0.5625f}}) {
        EXPECT_NEAR(last.get<float>(name), value, value * 1e-4f) << name;
    }
    lua("stack.aperture = 0 stack.focusDistance = 0.01");
    EXPECT_TRUE(std::isfinite(draws(shader).back().get<float>("_LensCoeff")));

    lua("stack.OpenDOF = false");
    EXPECT_FALSE(eye->depth_texture);
    EXPECT_THAT(draws(shader), IsEmpty());
}

TEST_F(Recording, LightShafts) {
    add_stack();
    SmallSky* const sky = add_sky();
    lua("stack.OpenLightShaft = true");
    const auto shafts = draws("V/Environ/LightShafts");
    ASSERT_EQ(shafts.size(), 5u);
    EXPECT_EQ(shafts[0].pass, "Brightness");
    EXPECT_EQ(shafts[0].targets.color->width(), 960);
    // The four blurs form a chain, each reading what the draw before it made. For the second, the
    // value is 6 * 6 / 768 = 0.046875.
    const float radii[]{1, 6, 12, 18};
    for (std::size_t i = 1; i < 5; ++i) {
        EXPECT_EQ(shafts[i].source, shafts[i - 1].targets.color);
        EXPECT_FLOAT_EQ(shafts[i].get<float>("_BlurRadius4"), radii[i - 1] * 6 / 768);
    }
    // Taken from the frame already recorded, because another call of draws() would draw a new one.
    // The last record is the copy to the screen, the one before it the uber pass.
    const Draw uber = recorder.draws().end()[-2];
    EXPECT_EQ(uber.get<Texture*>("_LightShaftTex"), shafts[4].targets.color);
    EXPECT_EQ(uber.get<Texture*>("lightShaft2"), shafts[4].targets.color);
    EXPECT_THAT(uber.get<Vector4>("_SunColor"), Near(Vector4(1, 0.75f, 0.5f, 1) * 0.6f));

    // Behind the camera the sun must add no light at all. The 7 iterations set below are cut to 4.
    sky->sun->set_position({0, 0, -5});
    lua("stack.radialBlurIterations = 7");
    EXPECT_EQ(draws(kUber).at(0).get<Vector4>("_SunColor"), Vector4(0));
    EXPECT_EQ(lua("stack.radialBlurIterations"), "4");
}

TEST_F(Recording, TheSkyOutlivesADisabledStack) {
    add_stack();
    add_sky();
    lua("stack.OpenDynamicSky = true");
    frame();
    lua("stack.enabled = false");
    EXPECT_THAT(shaders(), ElementsAre("Test/Sky", "V/Environ/Blit", "Engine/Copy"));
    lua("stack.OpenDynamicSky = false");
    EXPECT_THAT(shaders(), ElementsAre("Engine/Copy"));
}

TEST_F(Recording, DrawsItsTwoListsOfRenderers) {
    // Both are behind the eye, which doesn't draw them itself, so what is recorded comes from the
    // two lists.
    MeshRenderer *const hud = show({0, 0, -5}, 1, {}), *const correct = show({0, 0, -5}, 1, {});
    // The material in the middle is null and its sub-mesh is skipped: draws 0 and 1 are the
    // sub-meshes 0 and 2, and draw 2 is the HUD's.
    correct->set_shared_materials({correct->shared_material(), nullptr, hud->shared_material()});
    expose("correct", correct);
    EXPECT_EQ(lua("HDRHelper.AddNeedCorrectRenderList(correct)"), "false");
    destroy_now(Shader::find(kUber));
    add_stack();
    EXPECT_EQ(lua("HDRHelper.AddNeedCorrectRenderList(correct), "
                  "HDRHelper.AddNeedCorrectRenderList(correct)"),
              "true, false");
    EXPECT_FALSE(HDRHelper::AddSceneHudRender(hud));
    lua("stack.OpenRenderHud = true");
    EXPECT_TRUE(HDRHelper::AddSceneHudRender(hud));
    MeshRenderer* const gone = show({0, 0, -5}, 1, {});
    HDRHelper::AddSceneHudRender(gone);
    // Destroyed while it is still on the list, this one has to be passed over.
    destroy_now(&gone->object());

    const auto all = draws();
    ASSERT_EQ(all.size(), 4u);  // without the uber shader nothing else, but the way to the screen
    EXPECT_EQ(all[1].sub_mesh, 2);
    EXPECT_EQ(all[2].material, hud->shared_material());
    correct->set_enabled(false);
    // Just the copy to the screen is left, so hud, which was added once, isn't drawn a second time
    // either.
    EXPECT_EQ(draws().size(), 1u) << "hidden, it isn't drawn";
    EXPECT_EQ(lua("HDRHelper.RemoveNeedCorrectRenderList(correct), "
                  "HDRHelper.RemoveNeedCorrectRenderList(correct)"),
              "true, false");
    EXPECT_THAT(draws("Test/Checks"), IsEmpty());
}

TEST_F(Recording, ACopyOfTheCameraSharesNoMaterial) {
    add_stack();
    // If the copy shared its materials with the original, destroying it would take them from the
    // stack that goes on drawing.
    lua("Engine.SceneObject.DestroyNow(Engine.SceneObject.Copy(eye.object))");
    EXPECT_EQ(draws(kUber).size(), 1u);
    EXPECT_THAT(draws(kBloom), testing::Not(IsEmpty()));
}

TEST_F(Recording, ALostColorTableIsLogged) {
    // Without half float textures the table comes from a bundle, and the loader given here finds
    // nothing.
    Device::current().graphics.half_float_textures = false;
    ResCommon::instance().loadTextureFromBundle = [](auto) { return nullptr; };
    add_stack();
    EXPECT_EQ(logged("Failed to load lut Texture, useBytes : False, bytesPath : /model/aux"), 1);
    EXPECT_EQ(errors().size(), 2u);
}

TEST_F(Recording, TheGrabHelperTakesItsSettingsFromScripts) {
    lua("grab = eye.object:AddComponent(GrabPassHelper) grab:SetGbRTSize(512, 256) "
        "eye.layers = 1 grab:SetCullingLayer(8)");
    EXPECT_THAT(passes("Engine/Copy"), ElementsAre(" 512x256"));
    EXPECT_EQ(eye->layers(), ~0u);
    lua("grab.enabled = false");
    EXPECT_THAT(draws(), IsEmpty());
    lua("grab.enabled = true");
    EXPECT_THAT(passes("Engine/Copy"), ElementsAre(" 1920x1080"));
}

TEST_F(Recording, WithEverythingOnASteadyFrameMakesNothing) {
    // The recorder keeps what is drawn and would itself allocate while the frames are measured.
    Graphics::set_device(nullptr);
    add_stack();
    add_sky();
    lua("eye.object:AddComponent(GrabPassHelper) on = true " + std::string(kEverything));
    frames(3);
    // Ids are given out one after the other, so the next mesh has the following id if the frames
    // made no object in between.
    const std::uint32_t before = make<Mesh>()->id();
    if (allocations_are_counted()) EXPECT_EQ(allocations_of([&] { frames(2); }), 0);
    EXPECT_EQ(make<Mesh>()->id(), before + 1);

    // The border is kept for one screen size and replaced when that changes. At a width of 800,
    // the 0.01 between -1 and -0.99 is 4 pixels.
    const Ref<Mesh> border = border_quad({1920, 1080});
    Screen::set_size(800, 400);
    frame();
    EXPECT_FALSE(border);
    EXPECT_EQ(border_quad({800, 400})->positions()[1], Vector3(-0.99f, -1, 0));
}

TEST_F(Recording, SwitchingLeavesNothingBehind) {
    Graphics::set_device(nullptr);
    add_stack();
    add_sky();
    lua("function switch(on) " + std::string(kEverything) + " end");
    const auto rounds = [&](int count) {
        for (int i = 0; i < count; ++i) lua("switch(true)"), frame(), lua("switch(false)"), frame();
        return Objects::alive();
    };
    // The first round makes what is kept for good, so the count is taken after it; a thousand more
    // rounds must add nothing.
    const std::size_t after_one = rounds(1);
    EXPECT_EQ(rounds(1000), after_one);
}

}  // namespace
}  // namespace client
