// `UIWrapContent`: on the parent of a few items in a horizontal or vertical scroll view; makes a
// long or endless list of them. An item that falls behind goes round to the other end, and
// `onInitializeItem` fills it anew.
//
// An item's real index is its position by `itemSize`: so it runs negative down a vertical list.
// The component takes over the panel's `onClipMove` and the view's `restrictWithinPanel`.
#pragma once

#include <vector>

#include "engine/scene/component.h"
#include "ui/toolkit/callback_field.h"
#include "ui/toolkit/ui_types.h"

namespace client {

class UIScrollView;

class UIWrapContent : public engine::Component {
public:
    int itemSize = 100;              // nothing wraps unless it is above 0
    bool cullContent = true;         // items out of sight are switched off
    int minIndex = 0, maxIndex = 0;  // of real indices; equal ones: no end

    // The item, its place among the items, its real index. It can't start a sort or a pass.
    CallbackField<SceneObject*, int, int> onInitializeItem;

    // Take the children anew, and line them up from index 0.
    void SortBasedOnScrollMovement();
    void SortAlphabetically();
    void WrapContent();

    void start() override;

    static void describe(engine::Describe<UIWrapContent>& c);

private:
    bool find_scroll_view();  // false without one that it can serve
    void line_up(int (*compare)(const Transform&, const Transform&));
    int real_index(float position) const;
    void UpdateItem(Transform& item, std::size_t index);

    Ref<UIScrollView> mScroll;
    std::vector<Ref<Transform>> mChildren;
    int axis_ = 0;
    bool mFirstTime = true;
    bool filling_ = false;  // `onInitializeItem` runs
};

}  // namespace client
