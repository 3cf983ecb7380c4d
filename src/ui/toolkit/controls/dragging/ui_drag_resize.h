// `UIDragResize`: a handle: dragging its object moves one corner or edge of the target widget,
// while the opposite one stays.
#pragma once

#include <optional>

#include "ui/toolkit/controls/motion/drag_plane.h"
#include "ui/toolkit/ui_widget.h"

namespace client {

class UIDragResize : public engine::Component {
public:
    Ref<UIWidget> target;
    UIWidget::Pivot pivot = UIWidget::Pivot::BottomRight;  // the one that moves
    int minWidth = 100, minHeight = 100, maxWidth = 100000, maxHeight = 100000;
    bool updateAnchors = false;  // of the target and all below it, with each step

    static void describe(engine::Describe<UIDragResize>& c);

private:
    void OnDragStart();
    void OnDrag();
    void OnDragEnd() { grabbed_.reset(); }

    // As the drag began. Each step starts from here, so neither rounding nor limits add up.
    struct Grabbed {
        DragPlane plane;
        Vector3 point, position;
        int width, height;
    };
    std::optional<Grabbed> grabbed_;
};

}  // namespace client
