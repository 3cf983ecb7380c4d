/*
 * Keeps a few children in step with a scrolling panel by moving them a whole round at a time and
 * having them filled again. A sort finds the scroll view, takes a snapshot of the children and
 * sets them in a row; passes then work on that snapshot, so a child added later takes no part
 * until the next sort. After the first pass in start, each move of the panel's clip brings
 * another.
 */
#include "ui/toolkit/controls/scrolling/ui_wrap_content.h"

#include "engine/object/describe.h"
#include "ui/toolkit/controls/layout/child_layout.h"
#include "ui/toolkit/controls/scrolling/ui_scroll_view.h"
#include "ui/toolkit/input/ui_camera.h"
#include "ui/toolkit/script_members.h"
#include "ui/toolkit/tools/local_space.h"
#include "ui/toolkit/tools/wdgt_math.h"
#include "ui/toolkit/tools/wdgt_tools.h"
#include "ui/toolkit/ui_panel.h"

namespace client {

// The order matters: the sort finds the view and the items that the pass needs, and mFirstTime is
// cleared last so that the first pass fills even the items that stay put.
void UIWrapContent::start() {
    SortBasedOnScrollMovement();
    WrapContent();
    if (mScroll && mScroll->panel()) {
        mScroll->panel()->onClipMove = [self = Ref(this)](UIPanel*) {
            if (self) self->WrapContent();
        };
    }
    mFirstTime = false;
}

bool UIWrapContent::find_scroll_view() {
    const UIPanel* const panel = UIPanel::Find(&transform());
    mScroll = panel ? panel->object().component<UIScrollView>() : nullptr;
    if (!mScroll) return false;
    axis_ = mScroll->movement == UIScrollView::Movement::Vertical ? 1 : 0;
    // Only a purely horizontal or vertical view will do; for another movement the view is dropped,
    // which also turns later passes into no-ops.
    if (axis_ == 0 && mScroll->movement != UIScrollView::Movement::Horizontal) mScroll = nullptr;
    return bool(mScroll);
}

void UIWrapContent::SortBasedOnScrollMovement() {
    if (!find_scroll_view()) return;
    line_up(axis_ == 0 ? ChildLayout::SortHorizontal : ChildLayout::SortVertical);
}

void UIWrapContent::SortAlphabetically() {
    if (find_scroll_view()) line_up(ChildLayout::SortByName);
}

void UIWrapContent::line_up(int (*compare)(const Transform&, const Transform&)) {
    if (filling_) return;
    mChildren.assign(transform().children().begin(), transform().children().end());
    ChildLayout::sort(mChildren, compare);
    mScroll->InvalidateBounds();
    // A vertical list runs downwards: with an itemSize of 100 the fourth item lands at y = -300,
    // whose real index is -3.
    const Vector3 step = (axis_ == 0 ? engine::kRight : -engine::kUp) * float(itemSize);
    for (std::size_t i = 0; i < mChildren.size(); ++i) {
        // The callback run for an earlier item may have destroyed this one.
        if (!mChildren[i]) continue;
        mChildren[i]->set_local_position(step * float(i));
        UpdateItem(*mChildren[i], i);
    }
}

int UIWrapContent::real_index(float position) const {
    return itemSize == 0 ? 0 : WDGTMath::RoundToInt(position / float(itemSize));
}

void UIWrapContent::UpdateItem(Transform& item, std::size_t index) {
    filling_ = true;
    onInitializeItem(&item.object(), int(index), real_index(item.local_position()[axis_]));
    filling_ = false;
}

void UIWrapContent::WrapContent() {
    UIPanel* const panel = mScroll ? mScroll->panel() : nullptr;
    if (!panel || filling_) return;
    const Ref<UIWrapContent> self = this;
    // Brings the panel's corners into this object's space, where they can be compared with the
    // items' local positions.
    const Corners window =
        transformed(space_between(&panel->transform(), &transform()), panel->localCorners());
    const float center = (window[0][axis_] + window[2][axis_]) / 2;
    // One item more than half the window, so that an item is switched on before its edge comes
    // into view.
    const float sight = std::abs(window[2][axis_] - center) + float(itemSize);
    const float round_trip = float(itemSize) * float(mChildren.size());

    bool at_an_end = false, changed = false;
    for (std::size_t i = 0; self && i < mChildren.size(); ++i) {
        const Ref<Transform> item = mChildren[i];
        if (!item) continue;
        Vector3 place = item->local_position();
        const float distance = place[axis_] - center;
        bool moved = false;
        if (itemSize > 0 && std::abs(distance) > round_trip / 2) {
            // With five items of 100 a round is 500. If the centre is at 60, the item at -200 is
            // 260 behind, more than 250, and goes to 300, real index 3.
            place[axis_] -= std::copysign(round_trip, distance);
            const int index = real_index(place[axis_]);
            moved = minIndex == maxIndex || (minIndex <= index && index <= maxIndex);
            if (moved) item->set_local_position(place);
            at_an_end |= !moved;
            changed |= moved;
        }
        if (moved || mFirstTime) UpdateItem(*item, i);

        // A pressed item keeps its state, so that culling can't switch it off in the middle of a
        // press. The item is tested again because UpdateItem may have destroyed it.
        if (!cullContent || !item || UICamera::IsPressed(&item->object())) continue;
        const bool seen = std::abs(item->local_position()[axis_] - center) < sight;
        if (seen == item->object().active_self()) continue;
        WDGTTools::SetActive(&item->object(), seen, false);
        changed = true;
    }
    if (!mScroll) return;
    // The view holds its content within the panel only while some item was refused a place beyond
    // minIndex or maxIndex; otherwise the list must be free to run on.
    mScroll->restrictWithinPanel = at_an_end;
    if (changed) mScroll->InvalidateBounds();
}

void UIWrapContent::describe(engine::Describe<UIWrapContent>& c) {
    using W = UIWrapContent;
    c.base<Component>()
        .property<get_callback<&W::onInitializeItem>, set_callback<&W::onInitializeItem>>(
            "onInitializeItem", "item, wrapIndex, realIndex")
        .operation<&W::SortBasedOnScrollMovement>("SortBasedOnScrollMovement")
        .operation<&W::SortAlphabetically>("SortAlphabetically")
        .operation<&W::WrapContent>("WrapContent")
        .setting<&W::itemSize>("itemSize")
        .setting<&W::cullContent>("cullContent")
        .setting<&W::minIndex>("minIndex")
        .setting<&W::maxIndex>("maxIndex");
}

}  // namespace client
