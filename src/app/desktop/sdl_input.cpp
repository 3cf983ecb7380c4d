/*
 * Translates SDL's events into calls on the engine's `Input` and `Application`. `tell` sorts them
 * by type and turns positions around, since SDL counts from the top and the engine from the
 * bottom. `to_key` and `to_button` map the codes, and window events go on to `tell_of_window`. The
 * state kept between events is the fingers that are down and whether the window is minimised.
 */
#include "app/desktop/sdl_input.h"

#include <SDL.h>

#include <algorithm>
#include <utility>

#include "engine/application/application.h"

namespace client {
namespace {

using engine::Application;
using engine::Input;
using engine::Key;
using engine::TouchPhase;

// Keys whose SDL codes lie outside ASCII and form no run that could be computed.
constexpr std::pair<SDL_Keycode, Key> kKeys[] = {
    {SDLK_UP, Key::kUp},
    {SDLK_DOWN, Key::kDown},
    {SDLK_RIGHT, Key::kRight},
    {SDLK_LEFT, Key::kLeft},
    {SDLK_INSERT, Key::kInsert},
    {SDLK_HOME, Key::kHome},
    {SDLK_END, Key::kEnd},
    {SDLK_PAGEUP, Key::kPageUp},
    {SDLK_PAGEDOWN, Key::kPageDown},
    {SDLK_RSHIFT, Key::kRightShift},
    {SDLK_LSHIFT, Key::kLeftShift},
    {SDLK_RCTRL, Key::kRightControl},
    {SDLK_LCTRL, Key::kLeftControl},
    {SDLK_RALT, Key::kRightAlt},
    {SDLK_LALT, Key::kLeftAlt},
    {SDLK_CAPSLOCK, Key::kCapsLock},
    {SDLK_NUMLOCKCLEAR, Key::kNumLock},
    {SDLK_SCROLLLOCK, Key::kScrollLock},
    {SDLK_PAUSE, Key::kPause},
    {SDLK_CLEAR, Key::kClear},
    {SDLK_AC_BACK, Key::kEscape},  // a phone's way back
};

// In the order of the engine's codes.
constexpr SDL_Keycode kKeypad[] = {
    SDLK_KP_0,        SDLK_KP_1,     SDLK_KP_2,    SDLK_KP_3,     SDLK_KP_4,      SDLK_KP_5,
    SDLK_KP_6,        SDLK_KP_7,     SDLK_KP_8,    SDLK_KP_9,     SDLK_KP_PERIOD, SDLK_KP_DIVIDE,
    SDLK_KP_MULTIPLY, SDLK_KP_MINUS, SDLK_KP_PLUS, SDLK_KP_ENTER, SDLK_KP_EQUALS};

Key to_key(SDL_Keycode code) {
    // SDL gives keys that produce a character its ASCII code: A is 97, return 13, escape 27. Other
    // keys have a high bit set and so lie far above 127.
    if (code > 0 && code < 128) return Key(code);  // the same numbers
    if (code >= SDLK_F1 && code <= SDLK_F12) return Key(int(Key::kF1) + code - SDLK_F1);
    // SDL's codes for F13 and up don't follow on from F12, so they need a step of their own: F14
    // gives 12 + 1 = 13 places after `kF1`.
    if (code >= SDLK_F13 && code <= SDLK_F15) return Key(int(Key::kF1) + 12 + code - SDLK_F13);
    if (const auto* found = std::ranges::find(kKeypad, code); found != std::end(kKeypad)) {
        // The place in the table is the offset: enter stands at 15 and becomes `kKeypad0` + 15. A
        // change of order in `kKeypad` changes the keys.
        return Key(int(Key::kKeypad0) + int(found - kKeypad));
    }
    for (const auto& [known, key] : kKeys) {
        if (known == code) return key;
    }
    return Key::kNone;
}

// The arrow keys stand in for a controller's stick.
constexpr struct {
    Key key;
    std::string_view axis;
    float value;
} kArrows[] = {{Key::kRight, "Horizontal", 1},
               {Key::kLeft, "Horizontal", -1},
               {Key::kUp, "Vertical", 1},
               {Key::kDown, "Vertical", -1}};

void press(Key key, bool down) {
    Input::press(key, down);
    for (const auto& arrow : kArrows) {
        // The axis jumps to its end and back to 0, with nothing in between.
        if (arrow.key == key) Input::set_axis(arrow.axis, down ? arrow.value : 0);
    }
}

int to_button(int button) {
    // SDL numbers left, middle, right as 1, 2, 3, while the engine has right before middle.
    // Further buttons just move down by one: 4 becomes 3.
    return button == SDL_BUTTON_LEFT     ? 0
           : button == SDL_BUTTON_RIGHT  ? 1
           : button == SDL_BUTTON_MIDDLE ? 2
                                         : button - 1;
}

}  // namespace

void SdlInput::tell_of_window(int event) {
    switch (event) {
        case SDL_WINDOWEVENT_FOCUS_GAINED:
            return Application::focused(true);
        case SDL_WINDOWEVENT_FOCUS_LOST:
            // Releases that happen while another window has the focus may never arrive here. So
            // fingers, arrow axes and keys are all let go before the engine hears of the loss.
            fingers_.forget();
            for (const auto& arrow : kArrows) Input::set_axis(arrow.axis, 0);
            Input::let_go();
            return Application::focused(false);
        case SDL_WINDOWEVENT_MINIMIZED:
            minimised_ = true;
            return Application::pause(true);
        case SDL_WINDOWEVENT_RESTORED:  // also after it was maximised
        case SDL_WINDOWEVENT_MAXIMIZED:
            // Resumes only what minimising has paused. Maximising a visible window does nothing,
            // and if both events follow one minimising, only the first resumes.
            if (std::exchange(minimised_, false)) Application::pause(false);
            return;
        default:
            return;
    }
}

void SdlInput::tell(const SDL_Event& event, engine::Vector2 size) {
    // In a window 720 high, SDL's y of 100 becomes 620.
    const auto place = [&](float x, float y) { return engine::Vector2(x, size.y - y); };
    switch (event.type) {
        case SDL_QUIT:
            return Application::quit();
        case SDL_APP_LOWMEMORY:
            return Application::low_memory();
        case SDL_APP_WILLENTERBACKGROUND:
            return Application::pause(true);
        case SDL_APP_DIDENTERFOREGROUND:
            return Application::pause(false);
        case SDL_WINDOWEVENT:
            return tell_of_window(event.window.event);
        case SDL_KEYDOWN:
        case SDL_KEYUP:
            return press(to_key(event.key.keysym.sym), event.type == SDL_KEYDOWN);
        case SDL_TEXTINPUT:
            return Input::type(event.text.text);
        case SDL_TEXTEDITING:
            return Input::compose(event.edit.text);
        case SDL_TEXTEDITING_EXT:
            // The text may be null, which stands for an empty composition.
            Input::compose(event.editExt.text ? event.editExt.text : "");
            // SDL leaves this text to the receiver. It is freed only after `compose` has returned,
            // and nobody may read it from the event after that.
            return SDL_free(event.editExt.text);
        case SDL_MOUSEMOTION:
            return Input::move_pointer(place(float(event.motion.x), float(event.motion.y)));
        case SDL_MOUSEBUTTONDOWN:
        case SDL_MOUSEBUTTONUP:
            // The pointer moves first, so that the click counts where it happened and not where
            // the last motion ended.
            Input::move_pointer(place(float(event.button.x), float(event.button.y)));
            return Input::press_mouse(to_button(event.button.button),
                                      event.type == SDL_MOUSEBUTTONDOWN);
        case SDL_MOUSEWHEEL:
            // One notch of an ordinary wheel is 1 for SDL and 0.1 for the engine.
            return Input::turn_wheel("Mouse ScrollWheel", event.wheel.preciseY / 10);
        case SDL_FINGERDOWN:
        case SDL_FINGERMOTION:
        case SDL_FINGERUP: {
            const TouchPhase phase = event.type == SDL_FINGERDOWN ? TouchPhase::kBegan
                                     : event.type == SDL_FINGERUP ? TouchPhase::kEnded
                                                                  : TouchPhase::kMoved;
            const SDL_TouchFingerEvent& finger = event.tfinger;
            // SDL gives a finger's place as a share of the window: 0.25 of a width of 1280 is 320.
            // Its milliseconds become seconds, 1500 to 1.5.
            return fingers_.touch(finger.fingerId, phase,
                                  place(finger.x * size.x, finger.y * size.y), finger.pressure,
                                  finger.timestamp / 1000.0);
        }
        case SDL_SENSORUPDATE: {  // of the force that holds it up, against gravity
            const float* const force = event.sensor.data;
            // A device at rest reports about 9.8 upwards. Dividing by the negative constant gives
            // 1 g downwards: (0, 9.80665, 0) becomes (0, -1, 0).
            return Input::set_acceleration(engine::Vector3(force[0], force[1], force[2]) /
                                           -SDL_STANDARD_GRAVITY);
        }
        default:
            return;
    }
}

}  // namespace client
