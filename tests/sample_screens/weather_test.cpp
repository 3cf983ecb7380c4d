// The island's weather, as the player chooses it in the settings.

#include "core/main_camera.h"
#include "engine/application/device.h"
#include "engine/graphics/cameras/camera.h"
#include "tests/sample_screens/screens.h"
#include "tests/support/picture.h"
#include "ui/framework/windows/game_ui_manager.h"

namespace client {
namespace {

using Picture = std::vector<std::uint8_t>;

class SkyScreen : public Screens {
public:
    // The script replaces the game's own camera placing, so the view stays above the plaza. The
    // target lies 0.01 off the vertical, because a direction straight down would be parallel to
    // the up axis and leave the turn of the picture undefined.
    SkyScreen() {
        lua(R"(weather = require 'game/weather'
               local camera = require 'game/camera'
               function camera.place()
                   camera.main.transform.position = Vector3.New(0, 3.5, 0)
                   camera.main.transform:LookAt(Vector3.New(0, 0, 0.01))
               end)");
    }

    // The plaza from above, where nothing else moves. The world is drawn only for this.
    Picture plaza() {
        // The interface is off while the picture is taken, so a changed button cannot pass for
        // weather. Both frames have a step of 0.
        engine::Camera& ui = *GameUIManager::instance->camera;
        world->set_enabled(true);
        ui.set_enabled(false);
        frames(2, 0);
        Picture picture = engine::Graphics::capture();
        world->set_enabled(false);
        ui.set_enabled(true);
        return picture;
    }

    const Ref<engine::Camera> world = MainCamera::GetMainCamera();
};

TEST_F(SkyScreen, EachWeatherBeginsAndEndsAndLeavesNoTrace) {
    open("Settings");
    engine::Screen::set_size(256, 144);
    start_drawing();
    const auto choose = [this](const char* weather) {
        tap(weather);
        frames(2, 1);
        wait_until("weather.falling == '" + std::string(weather) + "'");
        frames(4, 1);
    };
    // Taken before the first weather. Pictures are compared byte for byte, so one pixel left
    // different after Clear fails the test.
    const Picture fine = plaza();
    for (const char* weather : {"Rain", "Storm", "Snow"}) {
        choose(weather);
        EXPECT_TRUE(plaza() != fine) << weather;
        // Tapped while the storm is falling, so Clear has to end it after this change as well.
        if (weather == std::string("Storm")) tap("Low");
        choose("Clear");
        EXPECT_TRUE(plaza() == fine) << weather;
    }
}

}  // namespace
}  // namespace client
