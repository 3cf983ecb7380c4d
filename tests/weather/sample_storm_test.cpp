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
    home->keep_across_scenes();
    auto* const proxy = home->add_component<WeatherControllerProxy>();
    proxy->LoadLightningConfigPreset(0);
    // The wait comes before the log is forgotten, so what is logged while the bolts are prepared
    // doesn't count at the end.
    frames(100);  // until three bolts are ready
    ASSERT_TRUE(proxy->isMainStartRunning);
    forget_log();

    // Counts anew at each call, from the renderers the scene holds at that moment.
    const auto bolts = [] {
        return std::ranges::count_if(Scene::components<MeshRenderer>(), [](const auto* bolt) {
            return bolt->name() == "Lightning Instance";
        });
    };
    for (const char* const storm : {"the first", "the next"}) {
        home->send_message("BeginStrikeTest");
        frames_until([&] { return bolts() > 0; });
        // The bolts start one after another, so a single count could give 1 or 2; the peak over
        // twelve frames has to be three.
        long most = 0;
        for (int i = 0; i < 12; ++i) {  // the others are 0.1 and 0.15 seconds late
            most = std::max<long>(most, bolts());
            frame();
        }
        EXPECT_EQ(most, 3) << storm;
        // Prepares three bolts again, with as many frames as at the start, so that the second
        // storm begins under the same conditions.
        lua("local weather = require('scene.weather_ctrl').GetInstance()"
            "weather:stop_lightning() weather:prepare_lightning(3)");
        frames(100);
    }

    Color& sky = RenderSettings::ambient_sky_color;
    // With a green of 0 the faintest light would pass below, since twice 0 is 0. From 0.3 the
    // flash has to exceed 0.6.
    if (sky.g == 0) sky = {0.3f, 0.3f, 0.4f, 1};  // no map has brought its light
    const float before = sky.g;
    home->send_message("BeginFlashTest");
    float brightest = 0;
    for (int i = 0; i < 60; ++i) {
        frame();
        brightest = std::max(brightest, sky.g);
    }
    EXPECT_GT(brightest, 2 * before);
    // After sixty frames the flash must have faded again.
    EXPECT_NEAR(sky.g, before, 0.1f);
    EXPECT_THAT(errors(), testing::IsEmpty());
}

}  // namespace
}  // namespace client
