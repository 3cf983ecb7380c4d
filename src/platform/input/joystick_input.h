// `JoystickInput`: tells scripts of the gamepad in every frame, while it is on an object and both
// functions are set.
//
//     JoystickInput.SetJoystickEventCallback(
//         function(button, state) end,                  -- state: 0 pressed, 1 released
//         function(leftX, leftY, rightX, rightY) end)   -- -1 to 1, also while they rest
//     object:AddComponent(JoystickInput)
//
// Buttons 0 to 3 are the cross and 4 to 7 the face, each as up, down, left, right; 8 and 9 are the
// left shoulder and trigger, 10 and 11 the right ones.
#pragma once

#include "engine/lua/values.h"
#include "engine/scene/component.h"

namespace client {

class JoystickInput : public engine::Component {
public:
    static void SetJoystickEventCallback(engine::LuaFunction onButtonClick,
                                         engine::LuaFunction onStickUpdate);

    void update() override;

    static void describe(engine::Describe<JoystickInput>& c);
};

}  // namespace client
