/*
 * Keeps who holds a thing: a weak reference to one touch, or a flag for a script's press.
 */
#include "ui/toolkit/controls/scrolling/grip.h"

#include "ui/toolkit/input/ui_camera.h"

namespace client {

bool Grip::holds() const { return holder_.lock() == UICamera::currentTouch; }

bool Grip::is_held() const { return by_script_ || is_in_a_finger(); }

bool Grip::is_in_a_finger() const {
    const auto holder = std::static_pointer_cast<UICamera::MouseOrTouch>(holder_.lock());
    return !by_script_ && holder && holder->pressed;
}

bool Grip::press(bool pressed) {
    const UICamera::Pointer touch = UICamera::currentTouch;
    // With no touch and no holder both sides are null, so `holds` is true and a script's press
    // passes.
    if (!holds() && (pressed ? is_in_a_finger() : !by_script_)) return false;
    holder_ = pressed ? touch : nullptr;
    by_script_ = pressed && !(touch && touch->pressStarted);
    return true;
}

}  // namespace client
