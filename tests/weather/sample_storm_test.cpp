// The sample's own scripts, when the client's weather tests call them.

#include "engine/graphics/lights/light.h"
#include "engine/graphics/meshes/renderer.h"
#include "engine/scene/scene.h"
#include "scene/weather/weather_controller_proxy.h"
#include "tests/support/client_fixture.h"

namespace client {
namespace {

using namespace engine;
using SampleStorm = ClientTest;

TEST_F(SampleStorm, StrikesThreeTimesAndLightsUpTheSky) {
    start_game();
    SceneObject* const home = SceneObject::create("proxy");
    auto* const proxy = home->add_component<WeatherControllerProxy>();
    proxy->LoadLightningConfigPreset(0);
    frames(70);
    ASSERT_TRUE(proxy->isMainStartRunning);
    forget_log();

    const auto bolts = [] {
        return std::ranges::count_if(Scene::components<MeshRenderer>(), [](const auto* bolt) {
            return bolt->name() == "Lightning Instance";
        });
    };
    home->send_message("BeginStrikeTest");
    frames(3);
    EXPECT_EQ(bolts(), 1);
    frames(9);  // the others are 0.1 and 0.15 seconds late
    EXPECT_EQ(bolts(), 3);

    const float before = RenderSettings::ambient_sky_color.g;
    home->send_message("BeginFlashTest");
    float brightest = 0;
    for (int i = 0; i < 60; ++i) {
        frame();
        brightest = std::max(brightest, RenderSettings::ambient_sky_color.g);
    }
    EXPECT_GT(brightest, 2 * before);
    EXPECT_EQ(RenderSettings::ambient_sky_color.g, before);
    EXPECT_THAT(errors(), testing::IsEmpty());
}

}  // namespace
}  // namespace client
