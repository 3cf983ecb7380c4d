/*
 * Resizes a widget by following the pointer on the plane the widget lies in. The drag's start
 * records that plane, the point and the widget's place and size; each step then applies the whole
 * way since the start.
 */
#include "ui/toolkit/controls/dragging/ui_drag_resize.h"

#include "engine/object/describe.h"
#include "engine/scene/scene_object.h"
#include "ui/toolkit/input/ui_camera.h"
#include "ui/toolkit/tools/wdgt_math.h"

namespace client {

void UIDragResize::OnDragStart() {
    if (!target || !enabled()) return;
    const Transform& place = target->transform();
    const DragPlane plane(place.position(), place.rotation());
    // Only a ray that meets the plane stores a grab, and OnDrag does nothing without one.
    if (const std::optional<Vector3> point = plane.hit(UICamera::currentRay())) {
        grabbed_ = {plane, *point, place.local_position(), target->width(), target->height()};
    }
}

void UIDragResize::OnDrag() {
    if (!grabbed_ || !target) return;
    const std::optional<Vector3> point = grabbed_->plane.hit(UICamera::currentRay());
    if (!point) return;
    Transform& place = target->transform();
    Vector3 way = *point - grabbed_->point;
    // The widget's position is local to its parent, so the way must be too.
    if (place.parent()) way = place.parent()->vector_to_local(way);

    // Back to the start first, because `way` is the total: after steps reaching 5 and then 8, the
    // widget has changed by 8, not 13.
    place.set_local_position(grabbed_->position);
    target->SetDimensions(grabbed_->width, grabbed_->height);
    WDGTMath::ResizeWidget(target.get(), pivot, way.x, way.y, minWidth, minHeight, maxWidth,
                           maxHeight);
    if (updateAnchors && target) target->object().broadcast_message("UpdateAnchors");
}

void UIDragResize::describe(engine::Describe<UIDragResize>& c) {
    using D = UIDragResize;
    c.base<Component>()
        .handler<&D::OnDragStart>("OnDragStart")
        .handler<&D::OnDrag>("OnDrag")
        .handler<&D::OnDragEnd>("OnDragEnd")
        .setting<&D::target>("target")
        .setting<&D::pivot>("pivot")
        .setting<&D::minWidth>("minWidth")
        .setting<&D::minHeight>("minHeight")
        .setting<&D::maxWidth>("maxWidth")
        .setting<&D::maxHeight>("maxHeight")
        .setting<&D::updateAnchors>("updateAnchors");
}

}  // namespace client
