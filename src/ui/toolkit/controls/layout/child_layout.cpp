/*
 * Collects a transform's children, orders them and hands the list to the subclass's `place`.
 * `start` and `update` both disable the component and then call `Reposition`, so being enabled is
 * itself the request for another pass. A pass runs in a fixed order: list, place, constrain to the
 * panel if asked, then `onReposition`. `sorting_in_use` lets a subclass replace the chosen
 * sorting.
 */
#include "ui/toolkit/controls/layout/child_layout.h"

#include <algorithm>
#include <span>

#include "engine/object/describe.h"
#include "engine/scene/scene_object.h"
#include "ui/toolkit/controls/scrolling/ui_scroll_view.h"
#include "ui/toolkit/script_members.h"
#include "ui/toolkit/ui_panel.h"

namespace client {
namespace {

// The library's sorts run off the list when a comparison contradicts itself. Merging doesn't.
template <typename Before>
void merge_sort(std::span<Ref<Transform>> list, const Before& before) {
    if (list.size() < 2) return;
    const std::size_t half = list.size() / 2;
    merge_sort(list.first(half), before);
    merge_sort(list.subspan(half), before);
    std::inplace_merge(list.begin(), list.begin() + std::ptrdiff_t(half), list.end(), before);
}

// NaN gives 0, since both tests are false.
int compare(float a, float b) { return (a > b) - (a < b); }

}  // namespace

int ChildLayout::SortByName(const Transform& a, const Transform& b) {
    return std::clamp(a.name().compare(b.name()), -1, 1);
}

int ChildLayout::SortHorizontal(const Transform& a, const Transform& b) {
    return compare(a.local_position().x, b.local_position().x);
}

int ChildLayout::SortVertical(const Transform& a, const Transform& b) {
    // The arguments are swapped so that the higher one leads: y 10 against y -5 gives compare(-5,
    // 10), which is -1.
    return compare(b.local_position().y, a.local_position().y);
}

void ChildLayout::sort(Children& children,
                       const std::function<int(Transform&, Transform&)>& comparison) {
    merge_sort(children, [&](const Ref<Transform>& a, const Ref<Transform>& b) {
        // A comparison may empty a reference, so both are tested before each call. An empty one
        // counts as equal to everything and stays until the merging is over, because erasing
        // earlier would shift the list under it.
        return a && b && comparison(*a, *b) < 0;
    });
    std::erase(children, nullptr);
}

ChildLayout::Children ChildLayout::GetChildList() {
    Children children;
    for (Transform* child : transform().children()) {
        if (!hideInactive || child->object().active_self()) children.emplace_back(child);
    }
    switch (sorting_in_use()) {
        case Sorting::Alphabetic:
            sort(children, SortByName);
            break;
        case Sorting::Horizontal:
            sort(children, SortHorizontal);
            break;
        case Sorting::Vertical:
            sort(children, SortVertical);
            break;
        case Sorting::Custom:
            // Works on a copy, so the callback may replace or clear `onCustomSort` while the sort
            // still calls it. Without one the children keep the transform's order.
            if (const Comparison custom = onCustomSort) {
                sort(children, [&](Transform& a, Transform& b) { return custom(&a, &b); });
            }
            break;
        default:
            break;
    }
    return children;
}

void ChildLayout::Reposition() {
    // The layout may be destroyed during its own pass; this reference then tests false, and the
    // later steps are skipped.
    const Ref<ChildLayout> self = this;
    place(GetChildList());
    if (self && keepWithinPanel) ConstrainWithinPanel();
    if (self) onReposition();
}

void ChildLayout::set_repositionNow(bool now) {
    // False is ignored: it doesn't call off a pass that is already waiting.
    if (now) set_enabled(true);
}

void ChildLayout::update() {
    set_enabled(false);  // first, so that `onReposition` can ask for another round
    Reposition();
}

void ChildLayout::ConstrainWithinPanel() {
    UIPanel* const panel = UIPanel::Find(&transform());
    if (!panel) return;
    panel->ConstrainTargetToBounds(&transform(), true);
    if (auto* const view = panel->object().component<UIScrollView>()) view->UpdateScrollbars(true);
}

void ChildLayout::describe(engine::Describe<ChildLayout>& c) {
    using L = ChildLayout;
    // `repositionNow` reads back as `enabled()`, so it is true while a pass is waiting.
    c.base<UIWidgetContainer>()
        .property<&L::onCustomSort>("onCustomSort")
        .property<get_callback<&L::onReposition>, set_callback<&L::onReposition>>("onReposition")
        .property<[](L& layout) { return layout.enabled(); }, &L::set_repositionNow>(
            "repositionNow")
        .operation<&L::Reposition>("Reposition")
        .function<&L::GetChildList>("GetChildList")
        .function<&L::ConstrainWithinPanel>("ConstrainWithinPanel")
        .setting<&L::sorting>("sorting")
        .setting<&L::pivot>("pivot")
        .setting<&L::hideInactive>("hideInactive")
        .setting<&L::keepWithinPanel>("keepWithinPanel");
}

}  // namespace client
