/*
 * Checks the realtime shadow through Lua and its camera: the size and place the camera takes, and
 * the picture with the shadow open and shut. The fixture builds a light, a role and the shadow
 * object, hands the last two to Lua and opens the shadow before a test body starts. The tests then
 * move the eye or the role, run a frame and read the result.
 */
#include "engine/graphics/lights/light.h"
#include "scene/scene_realtime_shadow.h"
#include "tests/lighting/lighting_fixture.h"

namespace client {
namespace {

class RealtimeShadow : public LightingTest {
public:
    RealtimeShadow() {
        light->set_name("Directional light");
        light->transform().set_euler_angles({35, 60, 0});
        expose("shadow", shadow);
        expose("role", role);
        // The space that ends the first literal keeps the two Lua statements apart once the
        // literals are joined.
        lua("shadow.mainRoleTrans, shadow.MainCameraTrans = role, eye.transform "
            "shadow.sceneLightDirection = Vector3.zero  shadow:OpenShadowmaskDistance()");
    }
    Light* light = place<Light>();
    Transform* role = &SceneObject::create()->transform();
    SceneRealtimeShadow* shadow = place<SceneRealtimeShadow>(R"("mShadowResolution": 512)");
};

TEST_F(RealtimeShadow, FollowsTheRoleAndThePlayersCameraInSteps) {
    const struct {
        Vector3 eye;
        float size;
    } cases[] = {{{0, 10, 0}, 35.231f},
                 {{0, 10.3f, 0}, 35.231f},
                 {{10, 0, 0}, 50},
                 {{0, 3, 0}, 7},
                 {{0, 14, 0}, 50}};
    for (const auto& c : cases) {
        eye->transform().set_position(c.eye);
        frame();
        EXPECT_NEAR(shadow->object().component<Camera>()->orthographic_size(), c.size, 0.001);
    }
    const Vector3 above = light->transform().forward() * -85.0f;
    // A step of 0.5 is ignored, one of 0.6 is followed in full. The camera stays 85 units from the
    // followed point, against the light's direction.
    for (const auto& [x, followed] : {std::pair{0.5f, 0.0f}, {0.6f, 0.6f}}) {
        role->set_position({x, 0, 0});
        frame();
        expect_near({shadow->transform().position(), 0}, {above + kRight * followed, 0}, "place ");
    }

    // The light is found by its name: under another one, opening again logs one message and adds
    // no second camera.
    light->set_name("Lamp");
    lua("shadow.sceneLightDirection = Vector3.zero  shadow:OpenShadowmaskDistance()");
    EXPECT_EQ(logged("No Directional light Object in Scene."), 1);
    EXPECT_EQ(shadow->object().components<Camera>().size(), 1u);
}

TEST_F(RealtimeShadow, FallsOnTheGroundUntilItIsShut) {
    show_island();
    RenderSettings::ambient_sky_color = {0.4f, 0.45f, 0.55f, 1};
    lua("shadow.maxShadowRange = 8  shadow:OpenSceneShadow(false)");
    frame();
    const auto without = Graphics::capture();
    lua("shadow:OpenSceneShadow(true)");
    frame();
    EXPECT_TRUE(shows("realtime_shadow"));
    lua("shadow:OpenSceneShadow(false)");
    frame();
    // Shutting has to restore the earlier picture exactly, not just nearly.
    EXPECT_EQ(Graphics::capture(), without);
    EXPECT_THAT(errors(), testing::IsEmpty());
}

}  // namespace
}  // namespace client
