// `UIDragScrollView`: hands its object's presses, drags, wheel turns and pans to a scroll view: the
// one that it is given, or else the nearest above it. That one is looked for anew after each
// release and whenever it is enabled, since content may move from list to list. Where there is no
// scroll view, the nearest `DragReceiver` above gets the presses and drags.
#pragma once

#include "ui/toolkit/controls/scrolling/drag_receiver.h"
#include "ui/toolkit/ui_types.h"

namespace client {

class UIScrollView;

class UIDragScrollView : public engine::Component {
public:
    Ref<UIScrollView> scrollView;
    Ref<DragReceiver> scrollSystem;  // hears after it

    void OnPan(Vector2 delta);

    void enable() override;
    void start() override;

    static void describe(engine::Describe<UIDragScrollView>& c);

private:
    void FindScrollView();
    bool forwards() const { return scrollView && active(); }
    bool forwards_to_system() const { return scrollSystem && active(); }

    void OnPress(bool pressed);
    void OnDragStart();
    void OnDrag();
    void OnDragEnd();
    void OnScroll(float delta);

    Ref<UIScrollView> draggablePanel;  // what older layouts call `scrollView`
    Ref<UIScrollView> mScroll;         // as it was last seen, to notice when another is given
    bool mAutoFind = false, system_was_found_ = false, mStarted = false;
};

}  // namespace client
