// `UIGrid`: puts its children's origins into cells of one size, line by line. `child_layout.h` says
// when, and in which order.
#pragma once

#include "ui/toolkit/controls/layout/child_layout.h"

namespace client {

class UIGrid : public ChildLayout {
public:
    // Lines run to the right, or down; or each child goes to the cell that is nearest to it.
    enum class Arrangement { Horizontal, Vertical, CellSnap };

    UIGrid() : ChildLayout(false) {}

    Arrangement arrangement = Arrangement::Horizontal;
    int maxPerLine = 0;  // 0: one line
    float cellWidth = 200, cellHeight = 200;
    bool animateSmoothly = false;  // by springs, except at its start

    // By the list of children. Null, and -1, for what isn't in it.
    Transform* GetChild(int index);
    int GetIndex(Transform* child);
    // Makes it a child, and places all. Without `sort` it comes last.
    void AddChild(Transform* child, bool sort = true);
    // Places the others as if it were gone. It stays a child, for the caller to move or destroy.
    bool RemoveChild(Transform* child);

    void start() override;

    static void describe(engine::Describe<UIGrid>& c);

private:
    void place(const Children& children) override;
    Sorting sorting_in_use() override;

    bool sorted = false;  // of older layouts: by name
    bool starting_ = false;
};

}  // namespace client
