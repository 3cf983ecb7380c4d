/*
 * Polls the gamepad in each frame and passes it to two script functions: first the buttons that
 * changed, then the four stick axes. The functions are shared by all components of this type and
 * are set together.
 */
#include "platform/input/joystick_input.h"

#include "engine/application/input.h"
#include "engine/object/describe.h"
#include "engine/reset.h"

namespace client {
namespace {

using engine::Input, engine::Key, engine::LuaFunction;

// The position is the button number that scripts hear: key 336 stands second and goes out as
// button 1. Reordering the table renumbers the buttons.
constexpr int joystickKey[] = {334, 336, 337, 335, 342, 344, 345, 343, 338, 340, 339, 341};
constexpr int kPressed = 0, kReleased = 1;

// Called as copies, since each may replace itself.
LuaFunction OnJoystickButton, OnStickUpdate;
const engine::Reset reset{OnJoystickButton, OnStickUpdate};

}  // namespace

void JoystickInput::SetJoystickEventCallback(LuaFunction onButtonClick, LuaFunction onStickUpdate) {
    // An empty function in either place silences both, as `update` needs the two.
    OnJoystickButton = std::move(onButtonClick);
    OnStickUpdate = std::move(onStickUpdate);
}

void JoystickInput::update() {
    if (!OnJoystickButton || !OnStickUpdate) return;
    for (int index = 0; index < std::ssize(joystickKey); ++index) {
        const Key key{joystickKey[index]};
        if (Input::key_down(key)) LuaFunction(OnJoystickButton).call(index, kPressed);
        // Not an `else`: a button pressed and released within one frame gives both calls, the
        // press first.
        if (Input::key_up(key)) LuaFunction(OnJoystickButton).call(index, kReleased);
    }
    LuaFunction(OnStickUpdate)
        .call(Input::axis("LeftStickX"), Input::axis("LeftStickY"), Input::axis("RightStickX"),
              Input::axis("RightStickY"));
}

void JoystickInput::describe(engine::Describe<JoystickInput>& c) {
    c.base<Component>().function<&SetJoystickEventCallback>(
        "SetJoystickEventCallback",
        "onButtonClick(index: integer, state: integer), "
        "onStickUpdate(leftX: number, leftY: number, rightX: number, rightY: number)");
}

}  // namespace client
