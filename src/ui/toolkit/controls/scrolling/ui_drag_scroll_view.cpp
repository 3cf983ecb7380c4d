#include "ui/toolkit/controls/scrolling/ui_drag_scroll_view.h"

#include "engine/object/describe.h"
#include "ui/toolkit/controls/scrolling/ui_scroll_view.h"
#include "ui/toolkit/setting.h"
#include "ui/toolkit/wdgt_tools.h"

namespace client {

void UIDragScrollView::enable() {
    if (!scrollView) scrollView = std::exchange(draggablePanel, nullptr);
    if (mStarted && (mAutoFind || !mScroll)) FindScrollView();
}

void UIDragScrollView::start() {
    mStarted = true;
    FindScrollView();
}

void UIDragScrollView::FindScrollView() {
    auto* const nearest = WDGTTools::FindInParents<UIScrollView>(&object());
    if (!scrollView || mAutoFind || scrollView.get() == nearest) {
        scrollView = nearest;
        mAutoFind = true;
    }
    mScroll = scrollView;
}

void UIDragScrollView::OnPress(bool pressed) {
    if (mAutoFind && mScroll.get() != scrollView.get()) {
        mScroll = scrollView;
        mAutoFind = false;
    }
    if (!forwards()) return;
    scrollView->Press(pressed);
    if (!pressed && mAutoFind && active()) FindScrollView();
}

void UIDragScrollView::OnDrag() {
    if (forwards()) scrollView->Drag();
}

void UIDragScrollView::OnScroll(float delta) {
    if (forwards()) scrollView->Scroll(delta);
}

void UIDragScrollView::OnPan(Vector2 delta) {
    if (forwards()) scrollView->OnPan(delta);
}

void UIDragScrollView::describe(engine::Describe<UIDragScrollView>& c) {
    using D = UIDragScrollView;
    c.base<Component>()
        .stored<&D::draggablePanel>("draggablePanel")
        .function<&D::OnPan>("OnPan")
        .handler<&D::OnPan>("OnPan")
        .handler<&D::OnPress>("OnPress")
        .handler<&D::OnDrag>("OnDrag")
        .handler<&D::OnScroll>("OnScroll");
    setting<&D::scrollView>(c, "scrollView");
}

}  // namespace client
