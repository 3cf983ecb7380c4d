/*
 * Gives each child a cell by its index in the list and moves it there, at once or by a spring.
 * `Reposition`, `AddChild` and `RemoveChild` all end in `place`, but the last two call it
 * directly, so they neither constrain to the panel nor call `onReposition`. `GetChild` and
 * `GetIndex` build the list anew, so their indices follow the present names, positions and
 * sorting, not the last placing.
 */
#include "ui/toolkit/controls/layout/ui_grid.h"

#include "engine/object/describe.h"
#include "engine/scene/scene_object.h"
#include "ui/toolkit/controls/motion/spring_position.h"
#include "ui/toolkit/tools/wdgt_math.h"

namespace client {
namespace {

// Rounds to the nearest multiple of the cell: 290 with cells of 200 is 1.45 cells, so it becomes
// 200. A cell of 0 or less leaves the position alone and avoids the division.
float snapped(float position, float cell) {
    return cell > 0 ? std::nearbyint(position / cell) * cell : position;
}

void move(Transform& child, Vector2 to, bool smoothly) {
    const Vector3 place(to, child.local_position().z);
    if (!smoothly) return child.set_local_position(place);
    if (SpringPosition* const spring = SpringPosition::Begin(&child.object(), place, 15)) {
        spring->updateScrollView = spring->ignoreTimeScale = true;
    }
}

}  // namespace

void UIGrid::start() {
    // The base class places the children within this call, so the flag makes just that first
    // placing immediate, even with `animateSmoothly`.
    starting_ = true;
    ChildLayout::start();
    starting_ = false;
}

UIGrid::Sorting UIGrid::sorting_in_use() {
    // The old flag is used up on the first call. It turns `None` into `Alphabetic` for good, but
    // doesn't override another sorting.
    if (std::exchange(sorted, false) && sorting == Sorting::None) sorting = Sorting::Alphabetic;
    // Snapping goes by each child's own position, so the order has no effect on the cells.
    return arrangement == Arrangement::CellSnap ? Sorting::None : sorting;
}

void UIGrid::place(const Children& children) {
    const int count = int(children.size());
    if (count == 0) return;
    // Capped at the count, so that a short single line is aligned by the cells it fills, not by
    // those it could hold.
    const int per_line = maxPerLine > 0 ? std::min(maxPerLine, count) : count;
    const auto cell = [&](int along, int line) {
        return (arrangement == Arrangement::Vertical ? Vector2(line, along)
                                                     : Vector2(along, line)) *
               Vector2(cellWidth, -cellHeight);
    };
    const Vector2 share = WDGTMath::GetPivotOffset(pivot);
    // The pivot's share of the span between the first and last cell origins. 7 children, 3 per
    // line, cells of 200: the far cell is (400, -400), and a share of (0.5, 0.5) gives (200,
    // -200).
    const Vector2 origin =
        cell(per_line - 1, (count - 1) / per_line) * Vector2(share.x, 1 - share.y);

    for (int i = 0; i < count; ++i) {
        Transform& child = *children[i];
        const Vector3 now = child.local_position();
        const Vector2 place = arrangement == Arrangement::CellSnap
                                  ? Vector2(snapped(now.x, cellWidth), snapped(now.y, cellHeight))
                                  : cell(i % per_line, i / per_line);
        move(child, place - origin, animateSmoothly && !starting_);
    }
}

Transform* UIGrid::GetChild(int index) {
    const Children children = GetChildList();
    return index >= 0 && index < std::ssize(children) ? children[index].get() : nullptr;
}

int UIGrid::GetIndex(Transform* child) {
    const Children children = GetChildList();
    const auto found = std::ranges::find(children, child, &Ref<Transform>::get);
    return found == children.end() ? -1 : int(found - children.begin());
}

void UIGrid::AddChild(Transform* child, bool sort) {
    if (!child) return;
    child->set_parent(&transform());
    Children children = GetChildList();
    // Appended only if it was in the list: a child that `hideInactive` leaves out must stay out.
    if (!sort && std::erase(children, Ref(child)) > 0) children.emplace_back(child);
    place(children);
}

bool UIGrid::RemoveChild(Transform* child) {
    Children children = GetChildList();
    if (std::erase(children, Ref(child)) == 0) return false;
    place(children);
    return true;
}

void UIGrid::describe(engine::Describe<UIGrid>& c) {
    using G = UIGrid;
    c.base<ChildLayout>()
        .enumeration<Arrangement>("Arrangement", {{"Horizontal", Arrangement::Horizontal},
                                                  {"Vertical", Arrangement::Vertical},
                                                  {"CellSnap", Arrangement::CellSnap}})
        .enumeration<Sorting>("Sorting", {{"None", Sorting::None},
                                          {"Alphabetic", Sorting::Alphabetic},
                                          {"Horizontal", Sorting::Horizontal},
                                          {"Vertical", Sorting::Vertical},
                                          {"Custom", Sorting::Custom}})
        .stored<&G::sorted>("sorted")
        .function<[](G& grid, Transform* child, std::optional<bool> sort) {
            grid.AddChild(child, sort.value_or(true));
        }>("AddChild", "child, sort")
        .function<&G::RemoveChild>("RemoveChild", "child")
        .function<&G::GetChild>("GetChild", "index")
        .function<&G::GetIndex>("GetIndex", "child")
        .function<&G::SortByName>("SortByName", "a, b")
        .function<&G::SortHorizontal>("SortHorizontal", "a, b")
        .function<&G::SortVertical>("SortVertical", "a, b")
        .setting<&G::arrangement>("arrangement")
        .setting<&G::maxPerLine>("maxPerLine")
        .setting<&G::cellWidth>("cellWidth")
        .setting<&G::cellHeight>("cellHeight")
        .setting<&G::animateSmoothly>("animateSmoothly");
}

}  // namespace client
