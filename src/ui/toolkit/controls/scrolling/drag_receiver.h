// `DragReceiver`: a scrolling thing that the toolkit doesn't know, as `UIDragScrollView` sees it:
// the framework's `UIScrollViewSystem`. Each call is for `UICamera::currentTouch`.
#pragma once

#include "engine/scene/component.h"

namespace client {

class DragReceiver : public engine::Component {
public:
    virtual void Press(bool pressed) = 0;
    virtual void OnDragStart() = 0;
    virtual void Drag() = 0;
    virtual void OnDragEnd() = 0;

    static void describe(engine::Describe<DragReceiver>& c);
};

}  // namespace client
