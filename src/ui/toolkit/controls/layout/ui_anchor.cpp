/*
 * Moves an object to a point of the rectangle that `container_frame` gives. `start`, `update` and
 * `ScreenSizeChanged` share `place`, which does nothing while there is no rectangle. With
 * `runOnlyOnce` the first update that no animation holds back also disables the component, and
 * from then on the screen message does the placing.
 */
#include "ui/toolkit/controls/layout/ui_anchor.h"

#include "engine/animation/animation.h"
#include "engine/graphics/cameras/camera.h"
#include "engine/object/describe.h"
#include "ui/toolkit/controls/camera_view.h"
#include "ui/toolkit/controls/layout/container_frame.h"
#include "ui/toolkit/tools/wdgt_tools.h"

namespace client {
namespace {

// From (0, 0) at the bottom left to (1, 1).
Vector2 place_of(UIAnchor::Side side) {
    // In the order of `Side`. `Center` is 8, one past the last entry, and so takes the fallback
    // (0.5, 0.5).
    constexpr Vector2 kAround[] = {{0, 0}, {0, 0.5f}, {0, 1}, {0.5f, 1},
                                   {1, 1}, {1, 0.5f}, {1, 0}, {0.5f, 0}};
    return std::size_t(side) < std::size(kAround) ? kAround[std::size_t(side)] : Vector2(0.5f);
}

}  // namespace

void UIAnchor::start() {
    mStarted = true;
    place();
}

void UIAnchor::update() {
    const auto* const animation = object().component<engine::Animation>();
    // Returns before the disabling below, so a `runOnlyOnce` anchor still gets its update after
    // the animation ends.
    if (animation && animation->playing()) return;
    place();
    if (runOnlyOnce) set_enabled(false);
}

void UIAnchor::ScreenSizeChanged() {
    // Without `runOnlyOnce` the next update places it anyway.
    if (mStarted && runOnlyOnce) place();
}

void UIAnchor::place() {
    if (!uiCamera) uiCamera = WDGTTools::FindCameraForLayer(object().layer());
    const std::optional<Corners> corners =
        container_frame(container.get(), uiCamera.get(), transform());
    if (!corners) return;
    // `Right` with a `relativeOffset` of (-0.1, 0) gives (0.9, 0.5): nine tenths across, half way
    // up. `pixelOffset` is then added in the parent's units.
    Vector3 to = point_within(*corners, place_of(side) + relativeOffset) + Vector3(pixelOffset, 0);
    if (transform().parent() && (!uiCamera || uiCamera->orthographic())) to = WDGTTools::Round(to);
    // Comes after the rounding, so that the object's own z isn't rounded.
    to.z = transform().local_position().z;
    if (to != transform().local_position()) transform().set_local_position(to);
}

void UIAnchor::describe(engine::Describe<UIAnchor>& c) {
    using enum Side;
    c.base<Component>()
        .handler<&UIAnchor::ScreenSizeChanged>("ScreenSizeChanged")
        .enumeration<Side>("Side", {{"BottomLeft", BottomLeft},
                                    {"Left", Left},
                                    {"TopLeft", TopLeft},
                                    {"Top", Top},
                                    {"TopRight", TopRight},
                                    {"Right", Right},
                                    {"BottomRight", BottomRight},
                                    {"Bottom", Bottom},
                                    {"Center", Center}})
        .setting<&UIAnchor::uiCamera>("uiCamera")
        .setting<&UIAnchor::container>("container")
        .setting<&UIAnchor::side>("side")
        .setting<&UIAnchor::runOnlyOnce>("runOnlyOnce")
        .setting<&UIAnchor::relativeOffset>("relativeOffset")
        .setting<&UIAnchor::pixelOffset>("pixelOffset");
}

}  // namespace client
