/*
 * Computes a size from the rectangle that `container_frame` gives and writes it to the first
 * target found: widget, panel or scale. `start`, `update` and `ScreenSizeChanged` all go through
 * `stretch`, which takes the numbers from `size_within` and then decides which axes to write. With
 * `runOnlyOnce` the component disables itself after an update, and later changes of the screen
 * reach it by message.
 */
#include "ui/toolkit/controls/layout/ui_stretch.h"

#include "engine/graphics/cameras/camera.h"
#include "engine/object/describe.h"
#include "ui/toolkit/controls/layout/container_frame.h"
#include "ui/toolkit/tools/wdgt_math.h"
#include "ui/toolkit/tools/wdgt_tools.h"
#include "ui/toolkit/ui_panel.h"

namespace client {

void UIStretch::start() {
    mStarted = true;
    stretch();
}

void UIStretch::update() {
    stretch();
    if (runOnlyOnce) set_enabled(false);
}

void UIStretch::ScreenSizeChanged() {
    if (mStarted && runOnlyOnce) stretch();
}

Vector2 UIStretch::size_within(Vector2 room) const {
    // Both axes use the height: (1.5, 1) in a room of 1920 by 1080 gives 1620 by 1080.
    if (style == Style::BasedOnHeight) return relativeSize * room.y;
    // `times` is how often `initialSize` goes into the wanted size on each axis. For 100 by 100 in
    // 800 by 600 it is (8, 6): the larger fills with 800 by 800, the smaller fits with 600 by 600.
    const Vector2 size = relativeSize * room, times = size / initialSize;
    if (style == Style::FillKeepingRatio) return initialSize * std::max(times.x, times.y);
    if (style == Style::FitInternalKeepingRatio) return initialSize * std::min(times.x, times.y);
    return size;
}

void UIStretch::stretch() {
    if (style == Style::None) return;
    if (!uiCamera) uiCamera = WDGTTools::FindCameraForLayer(object().layer());
    const std::optional<Corners> frame =
        container_frame(container.get(), uiCamera.get(), transform());
    if (!frame) return;
    const Corners& c = *frame;
    // Distances between neighbouring corners stay right when the container is turned against the
    // parent.
    const Vector2 size =
        size_within({glm::distance(c[0], c[3]), glm::distance(c[0], c[1])}) - borderPadding;
    // A zero in `initialSize` can make the size infinite or NaN. The sum shows either, and the
    // target then keeps its old size.
    if (!std::isfinite(size.x + size.y)) return;
    // `Horizontal` takes only x and `Vertical` only y; the other styles take both.
    const glm::bvec2 taken(style != Style::Vertical, style != Style::Horizontal);

    if (auto* const widget = object().component<UIWidget>()) {
        if (taken.x) widget->set_width(WDGTMath::RoundToInt(size.x));
        if (taken.y) widget->set_height(WDGTMath::RoundToInt(size.y));
    } else if (auto* const panel = object().component<UIPanel>()) {
        const Vector4 region = panel->baseClipRegion();
        // The first two numbers of the region stay; the size replaces the last two, on the taken
        // axes only.
        panel->set_baseClipRegion(
            {Vector2(region), glm::mix(Vector2(region.z, region.w), size, taken)});
    } else {
        const Vector3 before = transform().local_scale();
        const Vector3 after(glm::mix(Vector2(before), size, taken), before.z);
        if (after != before) transform().set_local_scale(after);
    }
}

void UIStretch::describe(engine::Describe<UIStretch>& c) {
    using S = UIStretch;
    c.base<Component>()
        .enumeration<Style>("Style", {{"None", Style::None},
                                      {"Horizontal", Style::Horizontal},
                                      {"Vertical", Style::Vertical},
                                      {"Both", Style::Both},
                                      {"BasedOnHeight", Style::BasedOnHeight},
                                      {"FillKeepingRatio", Style::FillKeepingRatio},
                                      {"FitInternalKeepingRatio", Style::FitInternalKeepingRatio}})
        .handler<&S::ScreenSizeChanged>("ScreenSizeChanged")
        .setting<&S::uiCamera>("uiCamera")
        .setting<&S::container>("container")
        .setting<&S::style>("style")
        .setting<&S::runOnlyOnce>("runOnlyOnce")
        .setting<&S::relativeSize>("relativeSize")
        .setting<&S::initialSize>("initialSize")
        .setting<&S::borderPadding>("borderPadding");
}

}  // namespace client
