// `UITable`: lines up children of different sizes. Each column is as wide and each row as tall as
// the widgets of its largest child. `child_layout.h` says when, and in which order; `Custom`
// sorting without a comparison goes by name.
#pragma once

#include "ui/toolkit/controls/layout/child_layout.h"

namespace client {

class UITable : public ChildLayout {
public:
    // With the pivot at the top left, rows go this way from the origin.
    enum class Direction { Down, Up };

    UITable() : ChildLayout(true) {}

    int columns = 0;  // 0: one row
    Direction direction = Direction::Down;
    UIWidget::Pivot cellAlignment = UIWidget::Pivot::TopLeft;
    Vector2 padding{0};  // on each side of each cell

    // For a tween that sizes something in a table: has the nearest one above it reposition. That
    // is searched once, and kept; false when there is none.
    static bool reposition_above(engine::Component& part, Ref<UITable>& kept);

    static void describe(engine::Describe<UITable>& c);

private:
    void place(const Children& children) override;
    Sorting sorting_in_use() override;
};

}  // namespace client
