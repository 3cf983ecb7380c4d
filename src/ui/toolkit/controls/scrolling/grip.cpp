#include "ui/toolkit/controls/scrolling/grip.h"

#include "ui/toolkit/input/ui_camera.h"

namespace client {

bool Grip::holds() const { return holder_.lock() == UICamera::currentTouch; }

bool Grip::press(bool pressed) {
    if (!holds()) {
        const auto holder = std::static_pointer_cast<UICamera::MouseOrTouch>(holder_.lock());
        if (!pressed || (holder && holder->pressed)) return false;
    }
    holder_ = pressed ? UICamera::currentTouch : nullptr;
    return true;
}

}  // namespace client
