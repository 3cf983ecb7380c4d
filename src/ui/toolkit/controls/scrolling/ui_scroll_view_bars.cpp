// How a scroll view and its bars follow each other. Axis 0 is the horizontal one.
#include "engine/finite.h"
#include "engine/scene/scene_object.h"
#include "ui/toolkit/controls/bars/ui_scroll_bar.h"
#include "ui/toolkit/controls/scrolling/ui_scroll_view.h"
#include "ui/toolkit/tools/real_time.h"
#include "ui/toolkit/tools/wdgt_math.h"
#include "ui/toolkit/ui_panel.h"

namespace client {

using engine::clamp01;

// Null when no bar is set for that axis, so callers test the result before using it.
UIProgressBar* UIScrollView::bar(int axis) const {
    return (axis == 0 ? horizontalScrollBar : verticalScrollBar).get();
}

Vector2 UIScrollView::bar_values(Vector2 without) const {
    return {bar(0) ? bar(0)->value() : without.x, bar(1) ? bar(1)->value() : without.y};
}

// Where the content lies by its pivot when no bar says otherwise. A drag amount counts y from the
// top, hence the flip: a pivot offset of (0, 1) gives the amount (0, 0).
Vector2 UIScrollView::resting_amount() const {
    const Vector2 pivot = WDGTMath::GetPivotOffset(contentPivot);
    return {pivot.x, 1 - pivot.y};
}

void UIScrollView::CheckScrollbars() {
    for (const int axis : {0, 1}) {
        if (!bar(axis)) continue;
        EventDelegate::Add(bar(axis)->onChange, {this, "OnScrollBar"});
        bar(axis)->object().broadcast_message("CacheDefaultColor");
        const bool shown = showScrollBars == ShowCondition::Always ||
                           (axis == 0 ? shouldMoveHorizontally() : shouldMoveVertically());
        // Looked up again because the broadcast runs other components' code, which may have taken
        // the bar away.
        if (bar(axis)) bar(axis)->set_alpha(shown ? 1 : 0);
    }
}

void UIScrollView::OnScrollBar() {
    // Moving the view can set the bars, whose onChange leads back here; the flag breaks that
    // circle. A nested call leaves it set, for the outer one to clear.
    if (std::exchange(mIgnoreCallbacks, true)) return;
    const Vector2 amount = bar_values(Vector2(0));
    SetDragAmount(amount.x, amount.y, false);
    mIgnoreCallbacks = false;
}

void UIScrollView::UpdatePosition() {
    // The flag is taken last: with no bars the test stops before the exchange, so the flag can't
    // stay set after this return.
    if ((!bar(0) && !bar(1)) || std::exchange(mIgnoreCallbacks, true)) return;
    InvalidateBounds();
    const Vector2 amount = bar_values(resting_amount());
    SetDragAmount(amount.x, amount.y, false);
    UpdateScrollbars(true);
    mIgnoreCallbacks = false;
}

void UIScrollView::UpdateScrollbars(bool recalculateBounds) {
    if (!panel()) return;
    if (recalculateBounds) InvalidateBounds();
    if (!bar(0) && !bar(1)) return;
    if (recalculateBounds) mShouldMove = shouldMove();
    update_bar(0);
    update_bar(1);
}

void UIScrollView::update_bar(int axis) {
    const Ref<UIProgressBar> shown = bar(axis);
    if (!shown || !panel()) return;
    const Bounds content = bounds();
    const float half = content.extents[axis], size = 2 * half;
    // Written as a negation so that a NaN size is turned away along with zero, before it is
    // divided by.
    if (!(size > 0)) return;

    const Vector4 clip = mPanel->finalClipRegion();
    const float extent = float(WDGTMath::RoundToInt(clip[axis + 2]) / 2) - softness()[axis];
    const float ahead = clip[axis] - content.center[axis];

    // The shares of the content that are hidden at its low and high end; or, when it fits, the room
    // that is left there.
    const bool fits = extent >= half;
    const float unit = fits ? -size : size;
    // With content from -200 to 200, a view extent of 100 and a clip centre 50 ahead, low is 150 /
    // 400 = 0.375 and high is 50 / 400 = 0.125. That makes from_low 0.75 and the bar's size 0.5.
    const float low = clamp01((half - extent + ahead) / unit);
    const float high = clamp01((half - extent - ahead) / unit);
    const float from_low = low + high > 0.001f ? low / (low + high) : 1;
    const float padding = fits ? clamp01(low / size) + clamp01(high / size) : low + high;

    // The flag may already be set by UpdatePosition, so its former value is put back rather than
    // false.
    const bool outer = std::exchange(mIgnoreCallbacks, true);
    shown->set_value(axis == 0 ? from_low : 1 - from_low);
    if (auto* const sized = engine::as<UIScrollBar>(shown.get())) sized->set_barSize(1 - padding);
    mIgnoreCallbacks = outer;
}

void UIScrollView::fade_bars() {
    if (showScrollBars == ShowCondition::Always) return;
    const bool wanted = showScrollBars != ShowCondition::WhenDragging || mDragID != kNoDrag ||
                        glm::length(mMomentum.velocity) > 0.01f;
    for (const int axis : {0, 1}) {
        if (!bar(axis)) continue;
        const bool shown =
            wanted && (axis == 0 ? shouldMoveHorizontally() : shouldMoveVertically());
        const float before = bar(axis)->alpha();
        // A bar takes a sixth of a second to appear and a third to vanish.
        const float after = clamp01(before + RealTime::deltaTime() * (shown ? 6 : -3));
        if (after != before) bar(axis)->set_alpha(after);
    }
}

}  // namespace client
