/*
 * Turns SDL's controller events into the engine's gamepad buttons and stick axes, and passes
 * rumble requests the other way. `open_` holds the controllers in use, which `plug_in` and
 * `unplug` maintain and `shake` goes through. Input isn't kept apart by controller, so when one is
 * removed or the window loses focus, `let_go` releases everything at once.
 */
#include "app/desktop/sdl_gamepads.h"

#include <SDL.h>

#include <algorithm>
#include <cmath>

#include "engine/application/input.h"
#include "engine/application/log.h"
#include "engine/application/vibrator.h"

namespace client {
namespace {

using engine::Input, engine::Key;

// SDL's button beside its offset from `kGamepad0`. Buttons that aren't listed, such as start, are
// ignored. 10 and 11 are left to the triggers, which SDL reports as axes.
constexpr std::pair<int, int> kButtons[] = {
    {SDL_CONTROLLER_BUTTON_DPAD_UP, 4},      {SDL_CONTROLLER_BUTTON_DPAD_RIGHT, 5},
    {SDL_CONTROLLER_BUTTON_DPAD_DOWN, 6},    {SDL_CONTROLLER_BUTTON_DPAD_LEFT, 7},
    {SDL_CONTROLLER_BUTTON_LEFTSHOULDER, 8}, {SDL_CONTROLLER_BUTTON_RIGHTSHOULDER, 9},
    {SDL_CONTROLLER_BUTTON_Y, 12},           {SDL_CONTROLLER_BUTTON_B, 13},
    {SDL_CONTROLLER_BUTTON_A, 14},           {SDL_CONTROLLER_BUTTON_X, 15}};

constexpr std::pair<int, int> kTriggers[] = {{SDL_CONTROLLER_AXIS_TRIGGERLEFT, 10},
                                             {SDL_CONTROLLER_AXIS_TRIGGERRIGHT, 11}};

// SDL's vertical axes grow downwards, so their sign is turned to make up positive.
constexpr struct {
    int axis;
    std::string_view name;
    float sign;
} kSticks[] = {{SDL_CONTROLLER_AXIS_LEFTX, "LeftStickX", 1},
               {SDL_CONTROLLER_AXIS_LEFTY, "LeftStickY", -1},
               {SDL_CONTROLLER_AXIS_RIGHTX, "RightStickX", 1},
               {SDL_CONTROLLER_AXIS_RIGHTY, "RightStickY", -1}};

void press(int button, bool down) { Input::press(Key(int(Key::kGamepad0) + button), down); }

// From 0 at the dead zone's edge, so that nothing jumps.
float beyond_dead_zone(float value) {
    constexpr float kDead = SdlGamepads::kDeadZone;
    if (std::abs(value) <= kDead) return 0;
    // What is left beyond the edge is stretched to the full range: 0.575 gives (0.575 - 0.15) /
    // 0.85 = 0.5, and -0.575 gives -0.5.
    return std::copysign(std::min((std::abs(value) - kDead) / (1 - kDead), 1.0f), value);
}

void move(int axis, float value) {
    for (const auto& [trigger, button] : kTriggers) {
        // A trigger counts as a button that is down from just over half its way: a raw 16384 of
        // 32767 presses it, 16383 releases it.
        if (trigger == axis) press(button, value > 0.5f);
    }
    for (const auto& stick : kSticks) {
        if (stick.axis == axis) Input::set_axis(stick.name, beyond_dead_zone(stick.sign * value));
    }
}

void let_go() {
    for (const auto& [known, button] : kButtons) press(button, false);
    // A value of 0 both releases the triggers and centres the sticks.
    for (int axis = 0; axis < SDL_CONTROLLER_AXIS_MAX; ++axis) move(axis, 0);
}

}  // namespace

SdlGamepads::SdlGamepads() {
    // Without the subsystem the object still works: nothing gets opened, and `shake` answers
    // false.
    if (SDL_InitSubSystem(SDL_INIT_GAMECONTROLLER) != 0) {
        engine::log_info(std::string("no gamepads: ") + SDL_GetError());
    }
    engine::Vibrator::shake = [this](int milliseconds) { return shake(milliseconds); };
}

SdlGamepads::~SdlGamepads() {
    // The function holds `this`, so it has to go before the object does.
    engine::Vibrator::shake = nullptr;
    SDL_QuitSubSystem(SDL_INIT_GAMECONTROLLER);  // closes them
}

void SdlGamepads::tell(const SDL_Event& event) {
    switch (event.type) {
        case SDL_CONTROLLERDEVICEADDED:  // also for those that were there at the start
            return plug_in(event.cdevice.which);
        case SDL_CONTROLLERDEVICEREMOVED:
            return unplug(event.cdevice.which);
        case SDL_CONTROLLERBUTTONDOWN:
        case SDL_CONTROLLERBUTTONUP:
            for (const auto& [known, button] : kButtons) {
                if (known == event.cbutton.button)
                    press(button, event.cbutton.state == SDL_PRESSED);
            }
            return;
        case SDL_CONTROLLERAXISMOTION:
            // The raw range is -32768 to 32767, so one end comes out slightly below -1;
            // `beyond_dead_zone` cuts that off.
            return move(event.caxis.axis, float(event.caxis.value) / SDL_JOYSTICK_AXIS_MAX);
        case SDL_WINDOWEVENT:
            if (event.window.event == SDL_WINDOWEVENT_FOCUS_LOST) let_go();
            return;
        default:
            return;
    }
}

void SdlGamepads::plug_in(int device) {
    // Only the event for a new device carries an index, which shifts as devices come and go. The
    // other events carry the lasting instance id, so that is what is stored.
    const SDL_JoystickID id = SDL_JoystickGetDeviceInstanceID(device);
    if (std::ranges::count(open_, id) == 0 && SDL_GameControllerOpen(device)) open_.push_back(id);
}

void SdlGamepads::unplug(std::int32_t id) {
    // Controllers that were never opened here have nothing to close or release.
    if (std::erase(open_, id) == 0) return;
    SDL_GameControllerClose(SDL_GameControllerFromInstanceID(id));
    // A button held while the controller vanished would otherwise stay down, as no release
    // follows.
    let_go();
}

bool SdlGamepads::shake(int milliseconds) const {
    // Three quarters of the full 0xffff, for both motors.
    constexpr Uint16 kStrength = 0xc000;
    bool any = false;
    for (const std::int32_t id : open_) {
        // `|=` doesn't stop at the first success, so every open controller gets the request; one
        // that accepts it is enough for true.
        any |= SDL_GameControllerRumble(SDL_GameControllerFromInstanceID(id), kStrength, kStrength,
                                        Uint32(milliseconds)) == 0;
    }
    return any;
}

}  // namespace client
