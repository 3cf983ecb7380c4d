#include "ui/toolkit/controls/scrolling/grip.h"

#include "ui/toolkit/input/ui_camera.h"

namespace client {

bool Grip::holds() const { return holder_.lock() == UICamera::currentTouch; }

bool Grip::is_held() const {
    const auto holder = std::static_pointer_cast<UICamera::MouseOrTouch>(holder_.lock());
    return holder && holder->pressed;
}

bool Grip::press(bool pressed) {
    if (!holds() && (!pressed || is_held())) return false;
    holder_ = pressed ? UICamera::currentTouch : nullptr;
    return true;
}

}  // namespace client
