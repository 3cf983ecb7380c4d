// `InputCtrl`: which of a free camera's controls are held. It goes by presses and releases, so a
// key that was down before the component was there counts only from its next press.
//
//     if (InputCtrl::GetInstance()->KeyPress_W) move_forward();
#pragma once

#include "engine/scene/component.h"

namespace client {

class InputCtrl : public engine::Component {
public:
    // The one that started last; without one, it is made, and kept across scenes.
    static InputCtrl* GetInstance();

    bool mouse_button_down1 = false;  // the right one
    bool KeyPress_W = false, KeyPress_S = false, KeyPress_A = false, KeyPress_D = false;
    bool KeyPress_Q = false, KeyPress_E = false;

    void start() override;
    void update() override;  // whoever can't wait for it may call it too

    static void describe(engine::Describe<InputCtrl>& c);
};

}  // namespace client
