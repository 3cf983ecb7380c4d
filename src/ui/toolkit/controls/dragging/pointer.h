// What the drag controls ask about the pointer at hand.
#pragma once

#include "ui/toolkit/input/ui_camera.h"

namespace client {

// The right or the middle one, which drag nothing.
inline bool by_other_mouse_button() {
    return UICamera::currentTouchID == -2 || UICamera::currentTouchID == -3;
}

}  // namespace client
