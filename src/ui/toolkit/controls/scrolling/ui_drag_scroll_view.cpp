/*
 * Passes an object's input on to a scroll view, and presses and drags to a `DragReceiver` too
 * where one is set. `FindScrollView` chooses the targets at the start, on later enabling and after
 * a release; `mAutoFind` and `system_was_found_` remember which were found rather than given, as
 * those may be replaced.
 */
#include "ui/toolkit/controls/scrolling/ui_drag_scroll_view.h"

#include "engine/object/describe.h"
#include "ui/toolkit/controls/scrolling/ui_scroll_view.h"
#include "ui/toolkit/tools/wdgt_tools.h"

namespace client {

void DragReceiver::describe(engine::Describe<DragReceiver>& c) { c.base<Component>(); }

void UIDragScrollView::enable() {
    if (!scrollView) scrollView = std::exchange(draggablePanel, nullptr);
    // The first enabling comes before `start`, which does the search itself.
    if (mStarted && (mAutoFind || !mScroll)) FindScrollView();
}

void UIDragScrollView::start() {
    mStarted = true;
    FindScrollView();
}

void UIDragScrollView::FindScrollView() {
    auto* const nearest = WDGTTools::FindInParents<UIScrollView>(&object());
    // A given view that differs from the nearest is kept. One that equals it counts as found, and
    // later searches may replace it.
    if (!scrollView || mAutoFind || scrollView.get() == nearest) {
        scrollView = nearest;
        mAutoFind = true;
    }
    mScroll = scrollView;
    if (scrollView) return;

    auto* const system = WDGTTools::FindInParents<DragReceiver>(&object());
    if (!scrollSystem || system_was_found_ || scrollSystem.get() == system) {
        scrollSystem = system;
        system_was_found_ = true;
    }
}

void UIDragScrollView::OnPress(bool pressed) {
    if (mAutoFind && mScroll.get() != scrollView.get()) {
        // Someone has assigned another view since the last search, so from now on it is kept as
        // given.
        mScroll = scrollView;
        mAutoFind = false;
    }
    if (forwards()) {
        scrollView->Press(pressed);
        // Searched after the release, not before, so that the view that got the press gets its end
        // too. `active` is asked again because `Press` runs callbacks.
        if (!pressed && mAutoFind && active()) FindScrollView();
    }
    if (forwards_to_system()) scrollSystem->Press(pressed);
}

void UIDragScrollView::OnDragStart() {
    if (forwards_to_system()) scrollSystem->OnDragStart();
}

void UIDragScrollView::OnDrag() {
    if (forwards()) scrollView->Drag();
    if (forwards_to_system()) scrollSystem->Drag();
}

void UIDragScrollView::OnDragEnd() {
    if (forwards_to_system()) scrollSystem->OnDragEnd();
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
        .operation<&D::OnPan>("OnPan", "delta")
        .handler<&D::OnPress>("OnPress")
        .handler<&D::OnDragStart>("OnDragStart")
        .handler<&D::OnDrag>("OnDrag")
        .handler<&D::OnDragEnd>("OnDragEnd")
        .handler<&D::OnScroll>("OnScroll")
        .setting<&D::scrollView>("scrollView")
        .setting<&D::scrollSystem>("scrollSystem");
}

}  // namespace client
