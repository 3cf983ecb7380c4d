/*
 * Sizes columns and rows by the widgets in them, then walks the cells in list order and puts each
 * child into its own. `place` makes two passes, because no cell's position is known until every
 * child has been measured. Whoever changes a child's size can call `reposition_above`, which only
 * enables the table, so many calls before its next update cost one pass.
 */
#include "ui/toolkit/controls/layout/ui_table.h"

#include "engine/object/describe.h"
#include "ui/toolkit/tools/wdgt_math.h"
#include "ui/toolkit/tools/wdgt_tools.h"

namespace client {

bool UITable::reposition_above(Component& part, Ref<UITable>& kept) {
    if (!kept) kept = WDGTTools::FindInParents<UITable>(&part.object());
    if (kept) kept->set_repositionNow(true);
    return bool(kept);
}

UITable::Sorting UITable::sorting_in_use() {
    return sorting == Sorting::Custom && !onCustomSort ? Sorting::Alphabetic : sorting;
}

void UITable::place(const Children& children) {
    const std::size_t count = children.size();
    if (count == 0) return;
    const std::size_t across = columns > 0 ? std::min(std::size_t(columns), count) : count;

    std::vector<Bounds> boxes;  // from each child's origin, in the table's units
    // The number of rows is rounded up: 7 children in 3 columns give (7 + 2) / 3 = 3.
    std::vector<float> widths(across), heights((count + across - 1) / across);
    for (std::size_t i = 0; i < count; ++i) {
        const Vector3 scale = children[i]->local_scale();
        const Bounds own =
            WDGTMath::CalculateRelativeWidgetBounds(children[i].get(), !hideInactive);
        // A mirrored child has a negative scale. Its centre must flip with it, but its extents
        // must stay positive to count as a size.
        const Bounds& box =
            boxes.emplace_back(Bounds{own.center * scale, own.extents * glm::abs(scale)});
        widths[i % across] = std::max(widths[i % across], 2 * box.extents.x);
        heights[i / across] = std::max(heights[i / across], 2 * box.extents.y);
    }

    Vector2 block(0);
    for (const float width : widths) block.x += width + 2 * padding.x;
    for (const float height : heights) block.y += height + 2 * padding.y;
    const bool down = direction == Direction::Down;
    const bool grows_up = !down && pivot == UIWidget::Pivot::TopLeft;
    const Vector2 origin = grows_up ? Vector2(0) : block * WDGTMath::GetPivotOffset(pivot);
    const Vector2 alignment = WDGTMath::GetPivotOffset(cellAlignment);

    Vector2 passed(0);  // by the columns and rows before this cell
    for (std::size_t i = 0; i < count; ++i) {
        const Vector2 room(widths[i % across], heights[i / across]), cell = room + 2.0f * padding;
        // The cell's lower left corner, measured from the block's. Going down, a first row of 40
        // in a block of 100 starts at 60.
        const Vector2 corner(passed.x, down ? block.y - passed.y - cell.y : passed.y);
        const Vector2 half = boxes[i].extents;
        // The alignment shares out the spare room: a child 40 wide in a column of 100 leaves 60,
        // so 0.5 puts 30 before it.
        const Vector2 middle = corner + padding + (room - 2.0f * half) * alignment + half - origin;
        // The child's origin needn't be the middle of its widgets, so the offset between them is
        // taken off.
        children[i]->set_local_position(
            {middle - Vector2(boxes[i].center), children[i]->local_position().z});
        passed.x += cell.x;
        if ((i + 1) % across == 0) passed = {0, passed.y + cell.y};
    }
}

void UITable::describe(engine::Describe<UITable>& c) {
    c.base<ChildLayout>()
        .stored<&UITable::columns>("columns")
        .stored<&UITable::direction>("direction")
        .stored<&UITable::cellAlignment>("cellAlignment")
        .stored<&UITable::padding>("padding");
}

}  // namespace client
