// Effects in the scene, and the instances behind them.
#include "core/main_camera.h"
#include "effects/particle_instance.h"
#include "engine/graphics/meshes/renderer.h"
#include "render/effects/distortions/mask_screen_distortion_effect.h"
#include "render/quality/hard_ware_quality.h"
#include "tests/effects/effects_fixture.h"
#include "ui/toolkit/ui_root.h"

namespace client {
namespace {

// Plays effects from preloaded templates and checks when they end, what they tell scripts and what
// is left for the next user of an instance. Time is counted in frames of 1/8 second by pass, and
// the events heard in Lua give the order of beginnings and ends. Several tests clear the pools
// first to force a load, because an effect that is still loading has a temporary object and must
// take the same orders as a loaded one.
class SceneEffects : public EffectsTest {
public:
    SceneEffects() {
        preload("puff");
        preload("spinner");
    }
    // Counts the manager's records that are in use, which shows whether ended effects were given
    // back.
    static int records() { return CSceneFxManager::Instance().records_in_use(); }
};

TEST_F(SceneEffects, EndAsTheirTypeSays) {
    // Destroy comes at once for "once", yet its type lets it play to the end first. The last
    // effect is hidden before it begins.
    lua(R"(once = place('puff', { fxType = Scene.PlayOnceDestroy }, 'once') once:Destroy()
           again = place('spinner', { fxType = Scene.PlayOnceHide })
           loop = place('puff', { fxType = Scene.PlayLoop }, 'loop')
           plain = place('puff')
           hidden = place('puff', { fxType = Scene.PlayOnceDestroy }) hidden:SetHideObject(true))");
    // The first of the nine frames begins the effects, and the other eight make up the second that
    // a particle lives; the end is noticed in the frame after.
    pass(1.125);
    EXPECT_EQ(events(), "once, loop");
    pass(0.125);
    EXPECT_EQ(events(), "once, loop, once gone");
    EXPECT_EQ(lua("once:GetSceneObject(), once:IsFxHideByPerformance()"), "nil, true");
    // PlayOnceHide keeps the effect and switches its renderer off once it has played.
    EXPECT_FALSE(object_of("again").component<engine::Renderer>()->enabled());
    EXPECT_TRUE(system_of("loop").playing());
    EXPECT_FALSE(system_of("plain").playing());
    // Of the five just "once" has ended; the hidden one has not, although it is of the same type.
    EXPECT_EQ(records(), 4);

    lua("again:SetHideObject(false) loop:Destroy() plain:SetPosition(1, 2, 3)");
    pass(0.5);
    // Showing it again also plays it again, so there is a new particle.
    EXPECT_EQ(system_of("again").particles().size(), 1u);
    EXPECT_EQ(lua("rounded(plain:GetPosition()), heard[4]"), "1 2 -3, loop gone");
    EXPECT_NE(lua_failure("loop:Play()"), "") << "it was given back";
}

TEST_F(SceneEffects, LastAsLongAsTheirLongestPart) {
    const struct {
        const char* settings;
        float speed, seconds;
    } cases[]{{R"("loop": false)", 1, 6.5f},
              {R"("loop": false)", 2, 3.25f},
              {R"("loop": false, "rate": 0.005)", 1, 3.5f},
              {R"("loop": true)", 1, 3.5f}};
    for (int n = 0; const auto& [settings, speed, seconds] : cases) {
        const std::string name = format("timed{0}", ++n);
        install("effect/" + name + "_prefab",
                {{"a.object.json", R"({"components": [{"class": "ParticleSystem", "duration": 3,
                    "startDelay": 0.5, "startLifetime": 1, "bursts": [{"time": 2}], )" +
                                       std::string(settings) + "}]}"}});
        preload(name);
        lua("heard = {} timed = place('" + name + "', { fxType = Scene.PlayOnceDestroy }, '" +
            name + "')");
        lua(format("timed:SetPlaySpeed({0})", speed));
        // The extra frame is the one that begins the effect, so here it has played its full time
        // and not yet ended.
        pass(seconds + 0.125);
        EXPECT_EQ(events(), name) << settings;
        pass(0.125);
        EXPECT_EQ(events(), name + ", " + name + " gone") << settings;
    }
}

TEST_F(SceneEffects, EndOnceTheyHavePlayedAlsoSlowlyOrWithAPause) {
    lua(R"(slow = place('puff', { fxType = Scene.PlayOnceDestroy }, 'slow')
           paused = place('puff', { fxType = Scene.PlayOnceDestroy }, 'paused'))");
    pass(0.625);  // the first frame begins them
    // Both have played half of their second. At half speed the rest takes "slow" a whole second
    // more, and the pause stops the count for the other.
    lua("heard = {} slow:SetPlaySpeed(0.5) paused:Pause()");
    pass(1);
    EXPECT_EQ(events(), "");
    lua("paused:Resume()");
    pass(0.5);
    // The resumed effect has now played its full second too, but its end follows one frame later.
    EXPECT_EQ(events(), "slow gone");
    pass(0.125);
    EXPECT_EQ(events(), "slow gone, paused gone");

    lua(R"(heard = {}
           place('puff', { fxType = Scene.PlayOnceDestroy }, 'goes on')
           left = place('puff', { fxType = Scene.PlayOnceDestroy }, 'left'))");
    frame();
    lua("left:Pause()");
    effects().leave_map();
    // Leaving the map ends the paused effect at once, while the one that plays may finish.
    EXPECT_EQ(events(), "goes on, left, left gone");
}

TEST_F(SceneEffects, BeyondTheBudgetShowOnlyWhenForced) {
    HardWareQuality::GetQualityInfo().mParticleBalanceCount = 2;
    const auto is_fake = [this](const std::string& fields) {
        const std::string fake = lua("place('puff', {" + fields + "}):IsFxHideByPerformance()");
        frame();
        return fake == "true";
    };
    // With a budget of 2 the third effect is still shown, as two are not beyond the budget; the
    // fourth finds three and is not.
    for (int i = 0; i < 3; ++i) EXPECT_FALSE(is_fake(""));
    EXPECT_TRUE(is_fake(""));
    // Forced effects and those of the UI pass the budget, but the switch that hides all effects is
    // stronger than force.
    EXPECT_FALSE(is_fake("forceCreate = true"));
    EXPECT_FALSE(is_fake("fxWeight = Weight.UI"));
    FxManager::hide_all_effects = true;
    EXPECT_TRUE(is_fake("forceCreate = true"));
    // Seven were asked for; the two that were refused still count as effects, but not among those
    // shown.
    EXPECT_EQ(effects().GetTotalEffectCount(), 7);
    EXPECT_EQ(effects().GetTotalNonFakeEffectCount(), 5);
}

TEST_F(SceneEffects, PassNothingOnToTheNext) {
    lua("heard = {} pools:ClearAllCache(true)"
        "effects:PreLoadMainRoleFxTemplate('spinner', tell('ready'), 1, Hide.HideMiddleLevel)");
    wait_for("ready");
    lua("a = place('spinner', { fxType = Scene.PlayLoop })");
    frame();
    // A Ref turns false when its object is destroyed, which shows below that the scaled instance
    // was not kept.
    const engine::Ref ended = &object_of("a");
    lua("a:SetScale(3) a:SetLocalScaleForAllChild(Vector3(2, 2, 2)) a:SetHideObject(true) "
        "a:Destroy()"
        "b = place('spinner', { fxWeight = Weight.UI })");
    frames(2);
    EXPECT_FALSE(ended);
    engine::SceneObject& object = object_of("b");
    EXPECT_EQ(object.transform().local_scale(), engine::Vector3(1));
    // The first effect looped because of its type; the second must have the template's own setting
    // again.
    EXPECT_FALSE(system_of("b").loop);
    EXPECT_TRUE(object.component<engine::Renderer>()->active());
    ASSERT_EQ(system_of("b").particles().size(), 1u);
    // The template's size is 2; with the scale of 3 left over it would be 6.
    EXPECT_EQ(system_of("b").particles()[0].size.x, 2);
}

TEST_F(SceneEffects, LeaveASpareByStrategyUnlessScaled) {
    // Uses and gives back one effect, counts the spares, places another and returns how many
    // spares that took: 1 if the instance was pooled and fits, otherwise 0.
    const auto spare_serves = [this](const std::string& use, const std::string& next) {
        return lua(
            "pools:ClearAllCache(false) effects:PreLoadCommonFxTemplate('puff', nil, 0)"
            "local a, spares = place('puff'), "
            "Engine.SceneObject.Find('FxInstancePool').transform " +
            use + " a:Destroy() local left = spares.childCount place('puff', {" + next +
            "}) return left - spares.childCount");
    };
    // The lasting weight keeps the template through the clearing at the start of each call, so
    // that the effects are there at once.
    lua("effects:PreLoadCommonFxTemplate('puff', nil, Weight.DontDestroyOnLoad)");
    // A scale this close to 1 counts as none.
    EXPECT_EQ(spare_serves("a:SetScale(1.00001)", ""), "1");
    // A spare made under one hiding strategy does not serve a request with another.
    EXPECT_EQ(spare_serves("", "hideFxStrategy = Hide.NotHide"), "0");
    // Going back to 1 does not help: an instance that was ever scaled is not reused.
    EXPECT_EQ(spare_serves("a:SetScale(2) a:SetScale(1)", ""), "0");
}

TEST_F(SceneEffects, AreScaledAlsoDuringTheLoadAndForTheUi) {
    // The cleared pools make both effects load, so the scale is set before there are any particles
    // to apply it to.
    lua("pools:ClearAllCache(true) a = place('puff', {}, 'a') a:SetScale(3)"
        "ui = place('puff', { fxWeight = Weight.UI, isFitScale = true })");
    UIRoot& root = *UIRoot::list().front();
    wait_for("a");
    // The start size of 2 times 3; the object itself is scaled as well.
    EXPECT_EQ(system_of("a").start_size.upper(), 6);
    EXPECT_EQ(object_of("a").transform().local_scale().x, 3);
    lua("a:SetScale(1)");
    // Sizes are worked out from the template's own, not from the last result, so a scale of 1
    // restores 2.
    EXPECT_EQ(system_of("a").start_size.upper(), 2);
    // The puff's size is 2, so the fitted scale is half of this product.
    EXPECT_FLOAT_EQ(system_of("ui").start_size.upper(),
                    root.transform().local_scale().x * float(root.manualHeight));
    EXPECT_TRUE(object_of("ui").active());
}

// The first use of a template that has a size and a turn of its own, beside the second.
TEST_F(SceneEffects, ObeyDuringTheLoadAsTheyDoLater) {
    // The root is three times as large and turned by -90 degrees around x, and its particles sit
    // in a child one unit off, so a mistake in scale, turn or order shows in the child's place.
    install("effect/flag_prefab",
            {{"flag.object.json",
              R"({"scale": [3, 3, 3], "rotation": [-0.7071, 0, 0, 0.7071], "children": [{
            "name": "tip", "position": [0, 1, 0], "components": [{"class": "ParticleSystem"}]}]})"}});
    // Hangs the effect's object on a scaled and turned parent. The further arguments go on to
    // SetParent, so that leaving out the second one can be told from passing false.
    lua(R"(function hang(scale, ...)
               pole = Engine.SceneObject.New().transform
               pole.localScale, pole.eulerAngles = Vector3(scale, scale, scale), Vector3(0, 30, 0)
               at:SetParent(pole, ...)
           end)");
    for (const std::string order :
         {"", "a:SetScale(1)", "a:SetLocalScaleForAllChild(Vector3(2, 1, 1))",
          "a:SetLocalScaleForAllChild(Vector3(2, 2, 2)) a:SetScale(2)", "a:EnableEmission(false)",
          "a:SetAbsoluteZ(0)", "a:SetRotateZ(30)",
          "a:SetRotateZ(30) a:SetRotate(Vector3(1, 0, 0), 40, Engine.Transform.Space.World)",
          "a:LookAtTarget(Vector3(3, 4, 5), false) a:SetRotateZ(30) a:SetPosition(5, 0, 0)",
          "hang(2)", "hang(2, false)", "hang(1) at.localScale = Vector3(1, 1, 1)",
          "a:LookAtTarget(Vector3(3, 4, 5), false) hang(2) pole.localScale = Vector3(4, 4, 4) "
          "pole.eulerAngles = Vector3(0, 90, 0)"}) {
        SCOPED_TRACE(order);
        // Clearing before every order makes the first of the two effects load and the second find
        // the template.
        lua("pools:ClearAllCache(true)");
        std::vector<engine::Matrix4x4> poses;
        std::vector<bool> emission;
        for (const char* name : {"_tempFxObj", "flag"}) {
            // The order is given before any frame passes, to the temporary object the first time
            // and to a finished instance the second time, as the name below confirms.
            lua("heard = {} a = place('flag', { spawnPos = Vector3(1, 0, 0) }, 'a') "
                "at = a:GetSceneObject().transform " +
                order);
            EXPECT_EQ(lua("at.name"), name);
            wait_for("a");
            poses.push_back(object_of("a").transform().local_to_world());
            poses.push_back(system_of("a").transform().local_to_world());
            emission.push_back(system_of("a").emission);
            lua("a:Destroy()");
        }
        // poses holds root and system of the first effect, then root and system of the second, so
        // 0 goes with 2 and 1 with 3.
        for (int column = 0; column < 4; ++column) {
            EXPECT_LT(glm::distance(poses[0][column], poses[2][column]), 0.001f);
            EXPECT_LT(glm::distance(poses[1][column], poses[3][column]), 0.001f);
        }
        EXPECT_EQ(emission[0], emission[1]);
    }
}

TEST_F(SceneEffects, ScriptsKeepWhatTheyHoldOfOneThatLoads) {
    // The script holds the object, moves it with a tween and hangs a child on it while the effect
    // is still loading. All of that must hold for the same object afterwards.
    lua(R"(a = place('hit', { fxType = Scene.PlayLoop }, 'a')
           object = a:GetSceneObject()
           at = object.transform
           TweenPosition.Begin(object, 1, Vector3(8, 0, 0))
           mark = Engine.SceneObject.New('mark')
           mark.transform:SetParent(at, false))");
    wait_for("a");
    frame();
    // The script's own child stays on layer 0 and is not moved to the layer of the effects.
    EXPECT_EQ(lua("a:GetSceneObject() == object, at:Find('mark').object == mark, mark.layer"),
              "true, true, 0");
    EXPECT_EQ(lua("at.localPosition.x > 0"), "true") << "it should fly";
    EXPECT_TRUE(system_of("a").playing());
}

TEST_F(SceneEffects, CallbacksMayEndThemOrBeginAnew) {
    // The functions in "on" run when their event is told. The first effect ends itself and the
    // second, so "b" is never heard; destroying it again from its own end must not tell that end
    // twice.
    lua(R"(a, b, c = place('puff', {}, 'a'), place('puff', {}, 'b'), place('puff', {}, 'c')
           on.a = function() a:Destroy() b:Destroy() end
           on['a gone'] = function() a:Destroy() end
           on['c gone'] = function() c:Create(scene_info('puff', {}, 'd')) end)");
    frame();
    lua("c:Destroy()");
    frame();
    // Creating over a living effect ends it first, hence "d gone" before "e".
    lua("c:Create(scene_info('spinner', { mSuccessCallBack = function(fx) assert(fx == c) end }, "
        "'e'))");
    frame();
    EXPECT_EQ(events(), "a, a gone, b gone, c, c gone, d, d gone, e");
    EXPECT_FALSE(object_of("c").active()) << "it plays a frame after the client's callback";
    frame();
    EXPECT_TRUE(object_of("c").active());
    // After all the nested ends and beginnings one record and one instance are left, so nothing
    // was given back twice or lost.
    EXPECT_EQ(records(), 1);
    EXPECT_EQ(effects().instances_in_use(), 1);
    EXPECT_EQ(effects().GetSceneFxList().size(), 1u);
}

TEST_F(SceneEffects, AreAimedAndHeldByScripts) {
    lua("a = place('puff', { fxType = Scene.PlayLoop })");
    frames(2, 0.25);
    engine::Transform& place = object_of("a").transform();
    const engine::Transform& system = system_of("a").transform();
    const struct {
        const char* script;
        engine::Vector3 forward;
    } aims[]{
        {"a:SetAbsoluteZ(90)", engine::kRight},
        {"a:SetRotateZ(90)", -engine::kForward},
        {"a:SetRotate(Vector3(1, 0, 0), 90, Engine.Transform.Space.World)", engine::kUp},
        {"a:SetPosition(Vector3(0, 0, 0)) a:LookAtTarget(Vector3(9, 0, 0), true)", engine::kRight},
        {"a:LookAtTarget(Vector3(0, 0, 9), false)", engine::kForward},
    };
    // The scripts run one after the other, and the turns add up: 90 degrees lead to the right, 90
    // more lead backwards, and a quarter turn around the world's x axis then leads up.
    for (const auto& [script, forward] : aims) {
        lua(script);
        EXPECT_LT(glm::distance(place.forward(), forward), 0.01f) << script;
    }
    EXPECT_LT(glm::distance(system.forward(), engine::kForward), 0.01f);

    const auto life = [&] { return system_of("a").particles().front().life; };
    lua("a:Pause()");
    // The particle's life grows while it plays, so an equal value proves the pause and a greater
    // one the resumption.
    const float held = life();
    frames(2, 0.25);
    EXPECT_EQ(life(), held);
    lua("a:Resume() a:EnableEmission(false)");
    frame(0.25);
    EXPECT_GT(life(), held);
    // Three seconds outlast every particle alive; without emission even a looping effect runs
    // empty.
    pass(3);
    EXPECT_TRUE(system_of("a").particles().empty()) << "none is born any more";

    // The next finds nothing of all that.
    lua("a:Pause() a:Destroy() b = place('puff', { fxType = Scene.PlayLoop })");
    frames(2, 0.25);
    // The earlier effect was turned, paused and kept from emitting; its successor must start
    // unturned, play and bear its particle.
    EXPECT_EQ(object_of("b").transform().local_rotation(), engine::kNoRotation);
    EXPECT_EQ(system_of("b").particles().size(), 1u);
}

TEST_F(SceneEffects, DistortTheScreenThroughTheirNamedChild) {
    // Returns the component that the call puts on the main camera, or null if there is none yet.
    const auto distort = [this](const std::string& child) {
        lua("a:SetMaskDistortionEffect('" + child + "', 1, 1, 0, 1, false, 'noise', 1, 1)");
        return MainCamera::GetMainCameraSceneObject()->component<MaskScreenDistortionEffect>();
    };
    lua("a = place('puff', { hideFxStrategy = Hide.NotHide })");
    const engine::SceneObject& mask = object_of("a").transform().find("fine_gj")->object();
    // The beginning of a child's name is not enough; it has to match in full.
    EXPECT_FALSE(distort("fine"));
    EXPECT_TRUE(distort("fine_gj"));
    EXPECT_EQ(mask.layer(), MaskScreenDistortionEffect::SPECIALlAYER());
    lua("a:Destroy() a = place('puff', { hideFxStrategy = Hide.NotHide })");
    // The layer given to the child for the distortion must be undone before the instance serves
    // again.
    EXPECT_EQ(object_of("a").transform().find("fine_gj")->object().layer(),
              CommonConst::SceneEffectLayer);
}

TEST_F(SceneEffects, AreShownAgainHoweverTheyWereHidden) {
    lua("a = place('spinner', { fxType = Scene.PlayLoop })");
    frame();
    // Hiding happens in one mode and showing in the other, in both combinations, so showing must
    // undo what was really done and not what the present mode would do.
    for (const char* hidden_whole : {"true", "false"}) {
        lua(
            format("a:SetOptimizeAnimationActive(not {0}) a:SetHideObject(true)"
                   "a:SetOptimizeAnimationActive({0}) a:SetHideObject(false)",
                   hidden_whole));
        EXPECT_TRUE(object_of("a").component<engine::Renderer>()->active()) << hidden_whole;
    }
}

TEST_F(SceneEffects, ThatPlayOnceEndWithTheirObjectOrWithoutOne) {
    // A script destroys the object behind the effect's back before the first frame. The effect
    // must notice that and end, without having told a success.
    lua("Engine.SceneObject.Destroy(place('hit', { fxType = Scene.PlayOnceDestroy }, "
        "'a'):GetSceneObject())");
    frames(2);
    EXPECT_EQ(events(), "a gone");
    // With nothing to load there is nothing to play, but the end must still be told and the record
    // given back.
    lua("place('missing', { fxType = Scene.PlayOnceDestroy }, 'b')");
    wait_for("b gone");
    EXPECT_EQ(records(), 0);
}

}  // namespace
}  // namespace client
