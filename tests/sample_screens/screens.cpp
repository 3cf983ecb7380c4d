/*
 * Brings the sample to a known state and then plays it as a player would. The constructor starts
 * the game, swaps a few Lua functions, and lets frames pass until everything has loaded. Finding
 * turns a label, an object or a point of the world into units from the middle of the screen;
 * finger turns those back into pixels, and taps, drags and opened windows are built on it. Input
 * takes effect through the frames that follow it. Pictures all go through draw, which starts the
 * drawing if need be.
 */
#include "tests/sample_screens/screens.h"

#include "core/main_camera.h"
#include "engine/application/device.h"
#include "engine/graphics/cameras/camera.h"
#include "engine/scene/scene.h"
#include "engine/scene/scene_object.h"
#include "resources/update/ui_load_panel.h"
#include "tests/support/picture.h"
#include "ui/framework/windows/game_ui_manager.h"
#include "ui/toolkit/input/ui_button.h"
#include "ui/toolkit/text/ui_label.h"
#include "ui/toolkit/tools/wdgt_tools.h"

namespace client {
namespace {

using engine::Input;
using engine::TouchPhase;

// The smaller ratio wins, so that all of the 1600 x 900 fits: 960 x 540 gives 0.6, and so does
// 1920 x 540, where the width alone would give 1.2.
float pixels_per_unit() {
    const Vector2 each = WDGTTools::screenSize() / Vector2(1600, 900);
    return std::min(each.x, each.y);
}

Vector2 place_seen_by(const Camera& camera, Vector3 point) {
    return (Vector2(camera.world_to_screen(point)) - WDGTTools::screenSize() / 2.0f) /
           pixels_per_unit();
}

}  // namespace

Screens::Screens() {
    start_game();
    // From their first frame on: loading takes longer at times, and clips would stop elsewhere.
    lua(R"(figures = require 'game/figures'
           figures.still = true
           require('game/day').passes = false
           login, studio = require 'game/login', require 'game/studio'
           show_login = login.enter
           function login.enter() studio.join('Noor') end)");
    frames_until([] { return !UILoadPanel::is_open(); });
    // From here on the old world.show gets 2, whatever the game passes. OnWindowDisplay notes the
    // window's index before the old function runs, and open() waits for that note.
    lua(R"(world = require 'game/world'
           local show, display = world.show, OnWindowDisplay
           function world.show() show(2) end
           function OnWindowDisplay(index) displayed = index display(index) end)");
    wait_until(
        "not figures.are_loading() and require('game/ring').ready and "
        "not require('game/maps').is_filling and "
        "Engine.SceneObject.Find('Grass'):GetComponent(GrassGPUManager).mGrassData ~= nil");
    engine::Screen::set_size(kWidth, kHeight);
    frames(8, 0.25);  // the last of the loading screen
}

// Runs after the test's body, so a test that provokes errors on purpose has to forget the log
// before it ends.
Screens::~Screens() { EXPECT_THAT(errors(), testing::IsEmpty()); }

Screens::Lines Screens::texts() {
    Lines all;
    for (UILabel* label : engine::Scene::components<UILabel>(false)) all.push_back(label->text());
    return all;
}

Vector2 Screens::place_of(std::string_view what) {
    const GameUIManager& ui = *GameUIManager::instance;
    for (UILabel* label : engine::Scene::components<UILabel>(false)) {
        if (label->text() != what) continue;
        // A button's caption may stand beside it.
        const UIButton* const button = label->object().component_in_parents<UIButton>();
        return place_seen_by(*ui.camera,
                             (button ? button->transform() : label->transform()).position());
    }
    for (Transform* other : ui.uiRoot->components_in_children<Transform>()) {
        if (other->name() == what) return place_seen_by(*ui.camera, other->position());
    }
    throw std::runtime_error("nothing on the screen is called " + std::string(what));
}

Vector2 Screens::place_in_world(Vector3 point) {
    return place_seen_by(*MainCamera::GetMainCamera(), point);
}

// The reverse of place_seen_by: at 960 x 540, (150, -92) becomes the pixel (570, 214.8). Each
// phase has a frame to itself, so that none hides another.
void Screens::finger(TouchPhase phase, Vector2 at) {
    Input::touch(0, phase, at * pixels_per_unit() + WDGTTools::screenSize() / 2.0f, 1, 1);
    frame();
}

void Screens::drag(Vector2 from, Vector2 to) {
    finger(TouchPhase::kBegan, from);
    // Equal ends skip the moves, which makes a tap. Otherwise the eighth step, 8/8, reaches the
    // end itself before the finger lifts.
    for (int step = 1; from != to && step <= 8; ++step) {
        finger(TouchPhase::kMoved, mix(from, to, float(step) / 8));
    }
    finger(TouchPhase::kEnded, to);
    frames(8, 0.125);
}

void Screens::open(const char* button) {
    // An index left by an earlier window would end the wait at once.
    lua("displayed = nil");
    tap(button);
    wait_until("displayed ~= nil");
    frames(4, 0.125);
}

void Screens::type(std::string_view text) {
    Input::type(text);
    frame();
}

void Screens::strike(engine::Key key) {
    Input::press(key, true);
    frame();
    Input::press(key, false);
    frames(2);
}

void Screens::start_drawing() {
    if (!std::exchange(drawing_, true)) {
        draw_off_screen(engine::Screen::width(), engine::Screen::height());
    }
}

std::vector<std::uint8_t> Screens::draw() {
    start_drawing();
    frames(2);
    return engine::Graphics::capture();
}

testing::AssertionResult Screens::shows(const std::string& name) {
    Camera& ui = *GameUIManager::instance->camera;
    const Ref<Camera> world = MainCamera::GetMainCamera();
    const engine::ClearMode mode = ui.clear_mode();
    const auto show_the_rest = [&](bool shown) {
        world->set_enabled(shown);
        ui.set_clear_mode(shown ? mode : engine::ClearMode::kColor);
        lua("require('ui/hud').object:GetComponent(UIPanel).alpha = " + std::to_string(int(shown)));
    };
    ui.set_background({0.62f, 0.75f, 0.86f, 1});
    show_the_rest(false);
    // Taken while the rest is hidden, but compared after all is back, so a mismatch doesn't leave
    // the world switched off.
    const auto picture = draw();
    show_the_rest(true);
    return engine::looks_like(picture, name, kPictures);
}

void Screens::photograph(const std::string& name) {
    const auto picture = draw();
    make_file(testing::TempDir() + name + ".png", std::string(picture.begin(), picture.end()));
}

}  // namespace client
