/*
 * Draws the foreground as a handle that slides along the track, with the thumb at its middle. The
 * value comes through the slider's code and the length through `set_barSize`; both end in
 * `ForceUpdate`.
 */
#include "ui/toolkit/controls/bars/ui_scroll_bar.h"

#include "engine/finite.h"
#include "engine/object/describe.h"
#include "ui/toolkit/ui_widget.h"

namespace client {

float UIScrollBar::half_size() const { return engine::clamp01(mSize) / 2; }

void UIScrollBar::set_barSize(float size) {
    if (std::isnan(size)) return;
    size = engine::clamp01(size);
    if (std::exchange(mSize, size) == size) return;
    mIsDirty = true;
    // An inactive bar stays marked dirty, and a later `update` draws it.
    if (!active()) return;
    if (!current) tell_of_change();
    ForceUpdate();
}

void UIScrollBar::Upgrade() {
    using enum FillDirection;
    // Old fields are taken over once; the marker keeps them from overwriting the value again.
    if (mDir == Direction::Upgraded) return;
    mValue = mScroll;
    if (std::exchange(mDir, Direction::Upgraded) == Direction::Horizontal) {
        mFill = mInverted ? RightToLeft : LeftToRight;
    } else {
        mFill = mInverted ? BottomToTop : TopToBottom;
    }
}

void UIScrollBar::OnStart() {
    UISlider::OnStart();
    if (!collider_of(mFG.get()) || &mFG->object() == &object()) return;
    listen_to(mFG->object(), Part::Foreground);
    mFG->autoResizeBoxCollider = true;
}

void UIScrollBar::ForceUpdate() {
    if (!mFG) return UISlider::ForceUpdate();
    mIsDirty = false;
    // The middle stays half a handle from either end. Size 0.2 and value 0.25 give a middle of
    // 0.3, drawn from 0.2 to 0.4.
    const float half = half_size(), middle = std::lerp(half, 1 - half, value());
    mFG->set_drawRegion(region_between(middle - half, middle + half));
    if (!thumb) return;
    const Vector4 drawn = mFG->drawingDimensions();
    SetThumbPosition(mFG->transform(), {(drawn.x + drawn.z) / 2, (drawn.y + drawn.w) / 2, 0});
}

void UIScrollBar::describe(engine::Describe<UIScrollBar>& c) {
    c.base<UISlider>()
        .stored<&UIScrollBar::mSize>("mSize")
        .stored<&UIScrollBar::mScroll>("mScroll")
        .stored<&UIScrollBar::mDir>("mDir")
        .property<&UIScrollBar::barSize, &UIScrollBar::set_barSize>("barSize");
}

}  // namespace client
