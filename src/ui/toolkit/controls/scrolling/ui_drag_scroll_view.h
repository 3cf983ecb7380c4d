// `UIDragScrollView`: hands its object's presses, drags, wheel turns and pans to a scroll view: the
// one that it is given, or else the nearest above it. That one is looked for anew after each
// release and whenever it is enabled, since content may move from list to list.
#pragma once

#include "engine/scene/component.h"
#include "ui/toolkit/ui_types.h"

namespace client {

class UIScrollView;

class UIDragScrollView : public engine::Component {
public:
    Ref<UIScrollView> scrollView;

    void OnPan(Vector2 delta);

    void enable() override;
    void start() override;

    static void describe(engine::Describe<UIDragScrollView>& c);

private:
    void FindScrollView();
    bool forwards() const { return scrollView && active(); }

    void OnPress(bool pressed);
    void OnDrag();
    void OnScroll(float delta);

    Ref<UIScrollView> draggablePanel;  // what older layouts call `scrollView`
    Ref<UIScrollView> mScroll;         // as it was last seen, to notice when another is given
    bool mAutoFind = false, mStarted = false;
};

}  // namespace client
