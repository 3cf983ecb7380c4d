/*
 * Finds the rectangle that `UIAnchor` and `UIStretch` measure against. The sources are tried from
 * the most exact to the most general, and the result is empty only when there is neither container
 * nor camera.
 */
#include "ui/toolkit/controls/layout/container_frame.h"

#include "engine/scene/scene_object.h"
#include "ui/toolkit/controls/camera_view.h"
#include "ui/toolkit/tools/local_space.h"
#include "ui/toolkit/tools/wdgt_math.h"
#include "ui/toolkit/ui_panel.h"

namespace client {

std::optional<Corners> container_frame(SceneObject* container, Camera* camera,
                                       const Transform& framed) {
    Transform* const parent = framed.parent();
    if (!container) {
        if (!camera) return std::nullopt;
        return view_around(*camera, framed, parent);
    }
    Transform& around = container->transform();
    UIRect* rect = container->component<UIWidget>();
    if (!rect) rect = container->component<UIPanel>();
    if (rect) return transformed(space_between(&around, parent), rect->localCorners());
    const Bounds bounds = WDGTMath::CalculateRelativeWidgetBounds(&around);
    // The box is flattened to its lowest z. Its corners go bottom left, top left, top right,
    // bottom right; `UIStretch` reads width and height by that order.
    const Vector3 low = bounds.center - bounds.extents, high = bounds.center + bounds.extents;
    return transformed(
        space_between(&around, parent),
        {low, {low.x, high.y, low.z}, {high.x, high.y, low.z}, {high.x, low.y, low.z}});
}

}  // namespace client
