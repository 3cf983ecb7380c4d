/*
 * Checks what the light components hand to the shaders, first as global values and then as pixels.
 * Tests place components from JSON, change them by script, setter or message, and compare the
 * globals with expect_globals(). Where a check comes without a frame() before it, the change has
 * to be published at once. Plate and the last test go on to render, to see what the shaders make
 * of those values.
 */
#include "effects/shadow/projection_shadow_map.h"
#include "engine/graphics/lights/light.h"
#include "engine/scene/scene.h"
#include "render/lighting/scene_model_light.h"
#include "render/lighting/scene_model_light_k19.h"
#include "render/lighting/shader_global_ctrl.h"
#include "render/lighting/v_light.h"
#include "render/lighting/v_light_manager.h"
#include "render/quality/hard_ware_quality.h"
#include "tests/lighting/lighting_fixture.h"

namespace client {
namespace {

using Lights = LightingTest;

TEST_F(Lights, CamerasHandOnTheFirstActiveOneAndATweenDimsIt) {
    draw_off_screen(8, 8);
    expose("first", place<Light>(R"("color": [1, 0.5, 0, 1], "intensity": 2)"));
    place<Light>()->transform().set_euler_angles({90, 0, 0});
    lua("Engine.RenderSettings.ambientSkyColor = Color.New(0, 0, 1, 1)"
        "eye.object:AddComponent(Engine.FlareLayer).enabled = false");
    frame();
    // The direction points back to the light: an unturned light shines along +z, hence (0, 0, -1).
    // Its intensity multiplies red, green and blue, so (1, 0.5, 0) becomes (2, 1, 0), but alpha
    // stays 1.
    expect_globals({{"_TowardTheLight", {0, 0, -1, 0}},
                    {"_LightColor", {2, 1, 0, 1}},
                    {"_AmbientSkyColor", {0, 0, 1, 1}}});
    // A colour this close to black takes the first light out, so the second one, which shines
    // straight down, is handed on. A brighter colour brings the first back within the same script
    // call.
    lua("TweenColor.Begin(first.object, 0, Color.New(0, 0, 0.005, 1))");
    frame();
    expect_globals({{"_TowardTheLight", {0, 1, 0, 0}}});
    EXPECT_EQ(lua("TweenColor.Begin(first.object, 0, Color.New(1, 0, 0, 1)) return first.enabled"),
              "true");
}

// The count is checked apart from the slots, because it can be lower than the number filled: "aam"
// at level 1 fills three but counts two. At level 0, "ama" shows only the marked second light,
// while in "aaaam" the marked one is fifth and the slots keep the first four.
TEST_F(Lights, FillTheirSlotsByLevel) {
    // A letter for each light, m for a marked one, and which of them each slot shows, from 1.
    const struct {
        int level;
        std::string_view lights;
        std::array<int, 4> slots;
        float count;
    } cases[] = {{2, "aaaaa", {1, 2, 3, 4}, 4},
                 {1, "aam", {1, 2, 3, 0}, 2},
                 {0, "ama", {2, 0, 0, 0}, 1},
                 {0, "aaaam", {1, 2, 3, 4}, 1},
                 {7, "aaa", {1, 2, 3, 0}, 3}};
    const auto towards = [](int light) {
        // Light n is turned by 30 * n degrees, so each has a direction of its own. The third
        // stands at 90 and shines along +x, which makes its value (-1, 0, 0). Slot number 0 means
        // empty and expects zeros.
        return light ? Vector4(from_euler({0, 30 * light, 0}) * -kForward, 0) : Vector4(0);
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.lights);
        int made = 0;
        for (const char kind : c.lights) {
            auto* const light = place<VLight>(kind == 'm' ? R"("mLowProfilerLight": true)" : "");
            light->transform().set_euler_angles({0, 30 * ++made, 0});
            VLightManager::Instance().AddLight(*light);
        }
        VLightManager::SetLevel(c.level);
        for (std::size_t i = 0; i < 4; ++i) {
            expect_globals({{"VLightDir", towards(c.slots[i]), i},
                            {"VLightColor", Vector4(c.slots[i] ? 1 : 0), i}});
        }
        EXPECT_EQ(shader_globals().get<float>("VLightNum"), c.count);
        Scene::clear();
        frame();
        // Neither clearing the lights nor the next frame may bring a manager back, and the count
        // must return to 0 before the next case.
        EXPECT_EQ(Scene::find("LightManager"), nullptr);
        EXPECT_EQ(shader_globals().get<float>("VLightNum"), 0);
    }
}

TEST_F(Lights, APointLightIsFollowedAndANewTypeDropsThoseOutsideTheManager) {
    SceneObject* const root = place(R"({"children": [{"components": [{"class": "VLightManager"}],
        "children": [{"components": [{"class": "VLight", "lightType": 1,
                                      "mColor": [0.5, 0.5, 0.5, 1]}]}]}]})");
    auto* const lamp = root->component_in_children<VLight>();
    auto* const outside = place<VLight>();
    // The scene brings its own manager, so no other is made under this name, not even for the
    // light outside it.
    EXPECT_EQ(Scene::find("LightManager"), nullptr);
    expect_globals({{"VPointLightColor", {0.215f, 0.215f, 0.215f, 1}}});
    lamp->transform().set_position({1, 2, 3});
    lamp->set_Intensity(2);
    frame();
    // The intensity goes in before the colour is converted to linear: 0.5 alone gives 0.215, while
    // 0.5 * 2 = 1 gives 1. Applied afterwards it would give only 0.43.
    expect_globals({{"VPointLightColor", Vector4(1)}, {"VPointLightDir", {1, 2, 3, 10}}});

    lamp->set_LightType(VLight::VLightType::Directional);
    // The count is 1 although two lights are on, because the change of type gathers only those
    // below the manager. The one outside has to be switched off and on to be counted again.
    expect_globals({{"VLightNum", {1, 0, 0, 0}}, {"VPointLightNum", Vector4(0)}});
    outside->set_enabled(false);
    outside->set_enabled(true);
    expect_globals({{"VLightNum", {2, 0, 0, 0}}});

    destroy_now(&VLightManager::Instance());
    // A light that is switched off after its manager is gone must not make a new one.
    outside->set_enabled(false);
    EXPECT_EQ(Scene::find("LightManager"), nullptr);
    expect_globals({{"VLightNum", Vector4(0)}, {"VLightColor", Vector4(0)}});
}

TEST_F(Lights, ForCharactersPublishWhatTheyAreGiven) {
    auto* const set = place<SceneModelLight>();
    expect_globals({{"_VSceneLightDir", {0, 0, -1, 0}}, {"_VSceneBackLightDir", {-1, 0, 0, 0}}});
    set->SetMainLight({90, 0, 0}, {0.5f, 0.5f, 0.5f, 1}, 2);
    set->object().send_message("Reset");
    // Unlike in _LightColor, the fourth value is doubled along with the others.
    expect_globals({{"_VSceneLightDir", {0, 1, 0, 0}}, {"_VSceneLightColor", {1, 1, 1, 2}}});

    auto* const point = place<SceneModelPointLight>(R"("backLightEulerAngles": [0, 180, 0])");
    // Rises from 0 to 4 within a second. After five seconds it would be at its end, so the value
    // of 1 a quarter of a second after AllReset shows that its time has started again.
    point->pointLightIntensity = Curve::linear(0, 0, 1, 4);
    point->transform().set_position({1, 2, 3});
    frame(5);
    point->object().send_message("AllReset");
    frame(0.25);
    expect_globals({{"_VSceneBackLightDir", {0, 0, 1, 0}},
                    {"_VPointShadowLightDir", {1, 4, 3, 5}},
                    {"_VPointLightColor", {1, 0, 0, 1}}});
    destroy_now(&point->object());
    expect_globals({{"_VPointLightColor", Vector4(0)}});

    place(R"({"position": [4, 5, 6], "components": [{"class": "SceneModelLightK19"}]})");
    expect_globals({{"_Point", {4, 5, 6, 0}},
                    {"_Normal", {0, 1, 0, 0}},
                    {"_ProjDir", {0, -1, 0, 0}},
                    {"_CustomLightDir", {0, 0, 1, 0}}});
}

TEST_F(Lights, ForCharactersCountOnlyWhileTheyAreThere) {
    auto* const old = place<SceneModelLight>();
    place<SceneModelPointLight>();
    // Both kinds of light go into the same count.
    expect_globals({{"VModelLightNum", {2, 0, 0, 0}}});
    destroy_now(&old->object());
    expect_globals({{"VModelLightNum", {1, 0, 0, 0}}});
    Scene::clear();
    // With the last one gone the scene light's colour goes back to white rather than to black.
    expect_globals({{"VModelLightNum", Vector4(0)}, {"_VSceneLightColor", Vector4(1)}});
}

TEST_F(Lights, ProjectedShadowsFallAwayFromTheScenesMainLight) {
    auto* const shadows = place<ProjectionShadowMap>();
    ProjectionShadowMap::SceneShadowWithLight = true;
    place<ShaderGlobalCtrl>(R"("gMainLightDir": [0, 3, 4])");
    shadows->UpdateSceneLightDirection();
    // (0, 3, 4) has length 5, so it is normalized to (0, 0.6, 0.8) and then turned round, since
    // shadows fall away from the light.
    expect_near({shadows->sceneLightDirection(), 0}, {0, -0.6f, -0.8f, 0}, "direction ");
}

// A white plate that faces the eye, wherever that looks.
class Plate : public LightingTest {
public:
    Plate() {
        SceneObject* const island = show_island(64, 36);
        Transform& ground = island->transform().find("Ground")->object().transform();
        surface = ground.object().component<MeshRenderer>()->shared_material();
        surface->set_main_texture(nullptr);
        // The ground leaves the island before the island is switched off, or it would vanish with
        // it. As a child of the eye, 2 units ahead and tipped by -90 degrees, it turns its upper
        // side to the eye, so its normal is opposite to wherever the eye looks: looking down shows
        // a surface that faces up.
        ground.set_parent(&eye->transform(), false);
        ground.set_local_position({0, 0, 2});
        ground.set_local_euler_angles({-90, 0, 0});
        island->set_active(false);
        eye->transform().set_position({0, 0, 0});
    }
    void expect_seen(Vector3 looking, Color32 wanted) {
        eye->transform().set_euler_angles(looking);
        frame();
        // The middle pixel of the 64 x 36 picture. The three channels together may be off by 6.
        const Color32 seen = decode_image(Graphics::capture())->pixels[18 * 64 + 32];
        EXPECT_LE(
            std::abs(seen.r - wanted.r) + std::abs(seen.g - wanted.g) + std::abs(seen.b - wanted.b),
            6)
            << looking.x << ": " << int(seen.r) << ", " << int(seen.g) << ", " << int(seen.b);
    }
    static constexpr Vector3 kDown{90, 0, 0}, kAhead{0, 70, 0}, kUpwards{-90, 0, 0};

    Material* surface;
};

TEST_F(Plate, ShowsEachColourOfTheGradientOnItsSideAlsoInInfiniteFog) {
    place<ShaderGlobalCtrl>(R"("gMainLightIntensity": 0, "gModelSkyColor": [0.2, 0.4, 0.8, 1],
        "gModelEquatorColor": [0.6, 0.6, 0.2, 1], "gModelGroundColor": [0.4, 0, 0, 1])");
    // With the main light at 0 only the gradient is left. Looking down shows the sky colour, 0.2 *
    // 255 = 51 in red, looking level the equator's and looking up the ground's.
    expect_seen(kDown, {51, 102, 204});
    expect_seen(kAhead, {153, 153, 51});
    expect_seen(kUpwards, {102, 0, 0});
}

TEST_F(Plate, HasTheTonesOfTheRampGleamsAndGlowsAtNight) {
    place<ShaderGlobalCtrl>(
        R"("mOpenLinear": false, "gMainLightIntensity": 1, "gMainLightDir": [0, 1, 0],
        "gModelSkyColor": [0, 0, 0, 1], "gModelEquatorColor": [0, 0, 0, 1], "gModelGroundColor": [0, 0, 0, 1],
        "gSceneRampSmooth": 0.1, "gSceneRampThreshold": 0.5,
        "sceneHighLightColor": [0.8, 0, 0, 1], "sceneShadowColor": [0, 0.2, 0, 1],
        "gSpecualrLightIntensity": 1, "gSceneSpecularLightDir": [0, 1, 0], "gSceneSpecularLight2Intensity": 0)");
    // The light comes from above and the gradient is black, so the plate shows the bare ramp: 0.8
    // * 255 = 204 on the lit side and 0.2 * 255 = 51 in the shade.
    expect_seen(kDown, {204, 0, 0});
    expect_seen(kUpwards, {0, 51, 0});

    surface->set("_Shine", 0.4f);
    // The gleam adds 0.4 * 255 = 102 to each channel, and red stops at 255. The shaded side gets
    // none.
    expect_seen(kDown, {255, 102, 102});
    expect_seen(kUpwards, {0, 51, 0});

    surface->set("_NightGlow", Color{0, 0, 0.6f, 1});
    // The material's glow alone changes nothing. It shows only once the global emission is raised,
    // and then adds 0.6 * 255 = 153 of blue.
    expect_seen(kUpwards, {0, 51, 0});
    shader_globals().set("_GlobalSceneEmission", 1.0f);
    expect_seen(kUpwards, {0, 51, 153});
}

TEST_F(Lights, ColouredLampsAndFogInAPicture) {
    show_island();
    place<ShaderGlobalCtrl>(R"("mOpenLinear": false, "gMainLightColor": [0.5, 0.6, 1, 1],
        "gMainLightIntensity": 0.25, "gModelSkyColor": [0.1, 0.12, 0.2, 1],
        "gModelEquatorColor": [0.1, 0.1, 0.15, 1], "gModelGroundColor": [0, 0, 0, 1],
        "gFogColor": [0.1, 0.12, 0.25, 1], "fogStarts": [8, 8, 8], "fogEnds": [15, 15, 15],
        "fogWeights": [1, 1, 1], "fogDistanceWeights": [1, 1, 1])");
    const std::pair<const char*, Vector3> lamps[] = {{"[1, 0.3, 0.15, 1]", {-2.5f, 1.2f, -2}},
                                                     {"[0.3, 0.4, 1, 1]", {2.5f, 1.2f, -2}},
                                                     {"[1, 0.9, 0.5, 1]", {0, 1.5f, 2}}};
    for (const auto& [color, at] : lamps) {
        place<VLight>(R"("lightType": 1, "mRange": 4, "mIntensity": 1.6, "mColor": )" +
                      std::string(color))
            ->transform()
            .set_position(at);
    }
    HardWareQuality::SetPlayerQualityLevel(2);
    HardWareQuality::SetPixelLightCount(3);
    frame();
    EXPECT_TRUE(shows("lamps"));
    // The same scene is drawn again at the lowest level, and the frame after the switch lets the
    // new level take effect before the picture is taken.
    HardWareQuality::SetPlayerQualityLevel(0);
    frame();
    EXPECT_TRUE(shows("lamps_at_level_0"));
    EXPECT_THAT(errors(), testing::IsEmpty());
}

}  // namespace
}  // namespace client
