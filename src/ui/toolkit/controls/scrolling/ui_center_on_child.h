// `UICenterOnChild`: on the parent of a scroll view's items; springs the view so that one of them
// is in its middle. It does so after each drag of the view or its bars, with the item that a fling
// would end nearest to; and when it starts or is enabled again, with the one that the view was on
// its way to, or that a script has chosen meanwhile.
#pragma once

#include <vector>

#include "engine/scene/component.h"
#include "ui/toolkit/callback_field.h"
#include "ui/toolkit/ui_types.h"

namespace client {

class UIScrollView;

class UICenterOnChild : public engine::Component {
public:
    float springStrength = 8;
    // A drag of more pixels than this goes on to the neighbour: to the previous item when it went
    // right or down. 0: no paging.
    float nextPageThreshold = 0;

    CallbackField<SceneObject*> onCenter;  // when the spring sets out
    voidDelegate onFinished;               // when it has arrived

    SceneObject* centeredObject() const;
    void Recenter();
    void CenterOnNearest();            // whatever was dragged
    void KeepCentered();               // likewise, but `onCenter` hears only of another item
    void CenterOn(Transform* target);  // waits for it to start

    void enable() override;
    void start() override;
    void disable() override;

    static void describe(engine::Describe<UICenterOnChild>& c);

private:
    bool join_scroll_view();
    void go_on();
    bool has(const SceneObject* item) const;
    bool spring_after(Vector3 drag);
    bool spring_to(Transform* target);
    std::vector<Ref<Transform>> candidates();
    int nearest_of(const std::vector<Ref<Transform>>& items);
    Vector3 drag() const;  // of the current touch
    int page_turn(Vector3 drag) const;
    int neighbour_of(int item, int turn, const std::vector<Ref<Transform>>& items);

    Ref<UIScrollView> mScrollView;
    Ref<SceneObject> mCenteredObject;
};

// `UICenterOnClick`: brings its object into the middle of its scroll view when it is clicked,
// through the `UICenterOnChild` above it if there is one.
class UICenterOnClick : public engine::Component {
public:
    static void describe(engine::Describe<UICenterOnClick>& c);

private:
    void OnClick();
};

}  // namespace client
