// `ChildLayout`: what grids and tables share: which children are placed, in which order, and when.
//
// A layout places them at its start, and then rests, disabled. `Reposition` places them again at
// once; `set_repositionNow(true)` in the next frame step, once however often it was said.
#pragma once

#include <vector>

#include "ui/toolkit/input/ui_widget_container.h"
#include "ui/toolkit/ui_widget.h"

namespace client {

class ChildLayout : public UIWidgetContainer {
public:
    enum class Sorting { None, Alphabetic, Horizontal, Vertical, Custom };
    using Children = std::vector<Ref<Transform>>;
    // Below 0 when the first comes first.
    using Comparison = std::function<int(Transform*, Transform*)>;

    Sorting sorting = Sorting::None;
    UIWidget::Pivot pivot = UIWidget::Pivot::TopLeft;  // the point of the block at the origin
    bool hideInactive;                                 // children that are off get no place
    bool keepWithinPanel = false;
    Comparison onCustomSort;
    CallbackField<> onReposition;

    Children GetChildList();
    void Reposition();
    void set_repositionNow(bool now);
    void ConstrainWithinPanel();  // at once; the bars of the panel's scroll view follow

    static int SortByName(const Transform& a, const Transform& b);
    static int SortHorizontal(const Transform& a, const Transform& b);  // from the left
    static int SortVertical(const Transform& a, const Transform& b);    // from the top
    // Stable. The comparison may contradict itself, or destroy children: those leave the list.
    static void sort(Children& children,
                     const std::function<int(Transform&, Transform&)>& comparison);

    void start() override { update(); }
    void update() override;

    static void describe(engine::Describe<ChildLayout>& c);

protected:
    explicit ChildLayout(bool hide_inactive) : hideInactive(hide_inactive) {}

    virtual void place(const Children& children) = 0;
    virtual Sorting sorting_in_use() { return sorting; }
};

}  // namespace client
