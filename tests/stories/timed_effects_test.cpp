// The components that change a material or a picture over time.

#include "effects/props/camera_facing_billboard.h"
#include "effects/props/decals.h"
#include "effects/props/scene_ripple_effect.h"
#include "effects/props/scene_tweens.h"
#include "effects/story/cinema_image_effects.h"
#include "effects/story/cinema_material_effects.h"
#include "engine/application/time.h"
#include "engine/graphics/cameras/camera.h"
#include "engine/graphics/meshes/skinned_mesh_renderer.h"
#include "resources/shaders/shader_manager.h"
#include "story_fixture.h"

namespace client {
namespace {

using namespace engine;

// Runs components that animate materials, cameras or transforms, and checks exact values after a
// known number of frames. The material shared sits on a plain tile and, through figure(), on the
// body of a loaded story object. Comparing shared with the body's own material() shows whether an
// effect wrote to the common material or to a copy.
class TimedEffects : public StoryTest {
public:
    Ref<Material> shared = make<Material>(shader("Sample/Lit"));
    Ref<SceneObject> tile = SceneObject::create("tile");

    TimedEffects() { tile->add_component<MeshRenderer>()->set_shared_material(shared.get()); }

    static Shader* shader(const char* name) { return ShaderManager::Instance().FindShader(name); }
    // Goes through a Lua global that the next call overwrites. Handles fetched earlier still
    // report their own event.
    LuaFunction tell(const std::string& event) {
        lua("callback = tell('" + event + "')");
        return *scripts().GetLuaTable("_G").get<LuaFunction>("callback");
    }

    // From content: a figure with that component, whose body has `shared`.
    Renderer* figure(const std::string& component) {
        install("story/figure",
                {{"figure.object.json", R"({"components": [)" + component + R"(], "active": false,
                  "children": [{"name": "b", "components": [{"class": "SkinnedMeshRenderer"}]}]})"}});
        load("figure");
        at<Renderer>("b")->set_shared_material(shared.get());
        // The figure is loaded inactive and woken here, so that its component starts with shared
        // already on the body.
        root()->set_active(true);
        return at<Renderer>("b");
    }
};

TEST_F(TimedEffects, ATweenEndsOnItsTargetAndItsCallbackMayStartTheNext) {
    auto* const tween = tile->add_component<SceneChangeAlpha>();
    // Replaced by the next Init() before it ends, so its callback must never be heard.
    tween->Init(0.9f, 1, tell("replaced"));
    tween->Init(0, 2, tell("first"));
    EXPECT_EQ(shared->shader()->name(), "V/Scene/SceneSpriteOrder5ForBattle");
    const LuaFunction second = tell("second");
    // Runs when first is told, while the old tween is just finishing. The new one takes no time
    // and must not be wiped out by the end of the old.
    scripts().GetLuaTable("on").set("first",
                                    std::function<void()>([&] { tween->Init(0.25f, 0, second); }));
    pass(1);
    // Half of the two seconds from alpha 1 to 0.
    EXPECT_EQ(shared->get<Color>("_Color"), (Color{1, 1, 1, 0.5f}));
    pass(2);
    EXPECT_EQ(shared->get<Color>("_Color").a, 0.25f);
    EXPECT_EQ(news(), "first, second");

    tile->add_component<SceneChangeColor>()->Init({0, 1, 0, 1}, 1, tell("color"));
    tile->add_component<SceneChangeIntensity>()->Init(3, 9, tell("gone"));
    pass(2.25);
    EXPECT_EQ(shared->get<Color>("_Color"), (Color{0, 1, 0, 1}));
    // A quarter of nine seconds has passed: 1 + (3 - 1) * 0.25 = 1.5.
    EXPECT_EQ(shared->get<float>("_intensity"), 1.5f);
    scripts().GetLuaTable("_G").set("material", shared);
    lua("local tiles = Scene2DEffectManager.Instance tiles:ResetBattleSceneTileMaterial(material) "
        "tiles:BeginScene2DChangeAlpha(0, 0, tell('never'))");
    EXPECT_EQ(shared->get<float>("_intensity"), 1);
    // The intensity tween is still running here. Losing its material must end it with its callback
    // told and no crash.
    destroy(shared.get());
    frames(3);
    EXPECT_EQ(news(), "color, gone");
}

TEST_F(TimedEffects, ARippleSlowsDownAndGivesTheShaderBackAlsoWhenRestarted) {
    auto* const ripple = tile->add_component<SceneRippleEffect>();
    // The second Init() finds the ripple shader already in place. It must still remember
    // Sample/Lit as the one to give back.
    for (int i = 0; i < 2; ++i) ripple->Init(0.5f, 0.5f, 0.02f, 0.1f, 0.1f, 0.05f, 0.03f, 0.015f);
    EXPECT_EQ(shared->shader()->name(), "V/Scene/RippleEffect");
    frames(3);
    // The first step is 0.05 - 0.015 = 0.035. Another 0.015 off would give 0.02, below the least
    // step of 0.03, so it stays at 0.03.
    EXPECT_FLOAT_EQ(shared->get<float>("_PastDistance"), 0.035f + 0.03f + 0.03f);
    frames(4);
    EXPECT_EQ(shared->shader()->name(), "Sample/Lit");
}

TEST_F(TimedEffects, ABlinkFollowsTheSineWhileTheGameStandsStill) {
    shared->set_shader(shader("K5/Character/Unlit/Transparent"));
    Renderer* const body = figure(R"({"class": "CinemaBlinkObject", "duration": 1})");
    Time::set_scale(0);
    frames(3, 0.25);
    // At the third frame the sine has reached 0.5 seconds, although the game's time scale is zero.
    // The fourth frame fills the duration of 1 and puts the intensity back.
    EXPECT_FLOAT_EQ(body->material()->get<float>("_intensity"), 1 + 5 * std::sin(0.5f));
    EXPECT_EQ(shared->get<float>("_intensity"), 1);
    frame(0.25);
    EXPECT_EQ(body->material()->get<float>("_intensity"), 1);

    body->material()->set_shader(shader("Sample/Lit"));
    // With Sample/Lit on the body, the component must refuse to be enabled.
    root()->component<CinemaBlinkObject>()->SetEnable(true);
    EXPECT_FALSE(root()->component<CinemaBlinkObject>()->enabled());
}

TEST_F(TimedEffects, AFadeChangesTheFiguresOwnMaterials) {
    Renderer* const body =
        figure(R"({"class": "CinemaFadeOutObject", "mBeginAlpha": 1, "mEndAlpha": 0})");
    pass(1);
    EXPECT_EQ(body->material()->get<Color>("_Color").a, 0.5f);
    EXPECT_EQ(body->material()->shader()->name(), "K5/Character/Unlit/Transparent");
    EXPECT_EQ(shared->shader()->name(), "Sample/Lit");
    // Far past the end: the same rate would take alpha to -2, so it has to stop at 0.
    frame(5);
    EXPECT_EQ(body->material()->get<Color>("_Color").a, 0);
}

TEST_F(TimedEffects, ADissolveStepsThroughTheSharedMaterials) {
    figure(R"({"class": "CinemaDisolveEffect", "detla": 0.25})");
    pass(0.3125);
    EXPECT_EQ(shared->shader()->name(), "K5/ModelEffect/DissolveEffect");
    EXPECT_NE(shared->get<Texture*>("_DissolveMap"), nullptr);
    EXPECT_EQ(shared->get<float>("_DissolveThreshold"), 0);
    // Two frames of 1/16, each adding the step of 0.25. Until now a delay has held the threshold
    // at 0.
    pass(0.125);
    EXPECT_EQ(shared->get<float>("_DissolveThreshold"), 0.5f);
    pass(1);
    // Sixteen more frames would reach 4.5 if the steps did not stop at 1.25.
    EXPECT_EQ(shared->get<float>("_DissolveThreshold"), 1.25f);
}

TEST_F(TimedEffects, AMotionBlurHoldsAndThenDecaysInThirteenFrames) {
    auto* const blur = Camera::main()->object().add_component<CinemaMotionBlur>();
    blur->init(0, 0.26f, 3, 0.3f, 5);
    // Holding for 0.26 seconds takes two frames of 0.25; twelve of the thirteen decaying frames
    // follow. The next frame is the last.
    frames(2 + 12, 0.25);
    EXPECT_TRUE(blur->enabled());
    frame();
    EXPECT_FALSE(blur->enabled());
}

TEST_F(TimedEffects, ABillboardStaysUprightAndADecalKnowsItsPlace) {
    Camera::main()->transform().set_position({6, 50, 0});
    tile->transform().set_position({1, 0, 0});
    tile->add_component<CameraFacingBillboard>();
    tile->add_component<Decals>();
    frames(2);
    // The camera is 5 to the right and 50 up. Only the sideways part counts, or the tile would
    // tilt.
    EXPECT_LT(glm::distance(tile->transform().forward(), kRight), 1e-5);
    EXPECT_EQ(tile->component<Renderer>()->property_block()->get<Matrix4x4>("__WorldToObject"),
              tile->transform().world_to_local());
}

}  // namespace
}  // namespace client
