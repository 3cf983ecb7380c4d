/*
 * Lays out children, widgets and camera views for given settings and compares the results with
 * places worked out by hand, in a view of 1280 x 720. Layout components do their work in a frame,
 * so settings come before it and checks after; grids and stretches then turn themselves off. The
 * last test loads older field names and checks what they become.
 */
#include "engine/graphics/cameras/camera.h"
#include "tests/ui_controls/controls_fixture.h"
#include "ui/toolkit/controls/bars/ui_scroll_bar.h"
#include "ui/toolkit/controls/layout/camera_layouts.h"
#include "ui/toolkit/controls/layout/ui_grid.h"
#include "ui/toolkit/controls/layout/ui_stretch.h"
#include "ui/toolkit/controls/layout/ui_table.h"
#include "ui/toolkit/controls/scrolling/ui_drag_scroll_view.h"
#include "ui/toolkit/controls/scrolling/ui_scroll_view.h"
#include "ui/toolkit/controls/tweens/tween_size.h"
#include "ui/toolkit/text/ui_label.h"
#include "ui/toolkit/ui_root.h"

namespace client {
namespace {

using Layouts = ControlsTest;
using Pivot = UIWidget::Pivot;
using Places = std::vector<Vector2>;

Places places(const engine::Component* parent) {
    Places all;
    for (Transform* child : parent->transform().children()) all.push_back(child->local_position());
    return all;
}

TEST_F(Layouts, GridsFillLinesAroundTheirPivot) {
    using enum UIGrid::Arrangement;
    // Cells are 100 x 50, two to a line. The pivot shifts the whole block: three rows span 100 in
    // height and two columns 100 in width, so Center moves the first child to (-50, 50). CellSnap
    // rounds each child's own place, with halves to the even cell: (50, 30) goes to (0, 50) and
    // (150, 90) to (200, 100).
    const std::tuple<UIGrid::Arrangement, Pivot, Places> cases[]{
        {Horizontal, Pivot::TopLeft, {{0, 0}, {100, 0}, {0, -50}, {100, -50}, {0, -100}}},
        {Horizontal, Pivot::Center, {{-50, 50}, {50, 50}, {-50, 0}, {50, 0}, {-50, -50}}},
        {Vertical, Pivot::BottomRight, {{-200, 50}, {-200, 0}, {-100, 50}, {-100, 0}, {0, 50}}},
        {CellSnap, Pivot::TopLeft, {{0, 0}, {0, 50}, {100, 50}, {200, 100}, {200, 100}}}};
    for (const auto& [arrangement, pivot, expected] : cases) {
        for (const bool smoothly : {false, true}) {
            auto* const grid = add<UIGrid>();
            frame();
            grid->arrangement = arrangement, grid->pivot = pivot, grid->animateSmoothly = smoothly;
            grid->maxPerLine = 2, grid->cellWidth = 100, grid->cellHeight = 50;
            for (int i = 0; i < 5; ++i) add<UIWidget>(grid, {50 * i, 30 * i});
            grid->set_repositionNow(true);
            frame();
            EXPECT_EQ(places(grid) == expected, !smoothly);
            frames(2, 1);
            EXPECT_EQ(places(grid), expected);
            EXPECT_FALSE(grid->enabled());
        }
    }
}

TEST_F(Layouts, GridsTakeAnyOrderFromScripts) {
    auto* const grid = add<UIGrid>();
    for (int i = 0; i < 40; ++i) add<UIWidget>(grid)->set_name(std::to_string(i));
    expose("grid", grid);
    forget_log();
    // RemoveChild lays out the rest without 39 but leaves it under the grid: 38 is still at index
    // 1, while 37 at index 2 takes the second cell, 200 across. Index 40 is past the end and gives
    // nil.
    EXPECT_EQ(lua(R"(grid.sorting = UIGrid.Sorting.Custom
        grid.onCustomSort = function(a, b) return b.name - a.name end
        grid:RemoveChild(grid:GetChild(0))
        return grid:GetChild(1).name, grid:GetChild(2).localPosition.x, grid:GetChild(40))"),
              "38, 200, nil");
    // A comparison that contradicts itself must still return all 40 children.
    EXPECT_EQ(lua("grid.onCustomSort = function() return -1 end return #grid:GetChildList()"),
              "40");
    lua("grid.onCustomSort = function(a) WDGTTools.DestroyImmediate(a) return 1 end "
        "grid:Reposition()");
    EXPECT_THAT(errors(), IsEmpty());
}

TEST_F(Layouts, TablesFitTheirLargestChildrenAndFollowTweens) {
    auto* const table = add<UITable>();
    table->columns = 2, table->padding = {5, 0};
    UIWidget* const first = add<UIWidget>(table);
    add<UIWidget>(table)->SetDimensions(40, 20);
    add<UIWidget>(table)->transform().set_local_scale({0.5f, 0.5f, 1});
    frame();
    // Columns are as wide as their widest child plus 5 on each side: 110 and 50. The second child
    // is at 110 + 5 + 20 = 135, and the third, 50 tall by its scale, is at -(100 + 25) in the next
    // row.
    EXPECT_EQ(places(table), (Places{{55, -50}, {135, -10}, {30, -125}}));

    table->direction = UITable::Direction::Up;
    table->cellAlignment = table->pivot = Pivot::Center;
    TweenWidth::Begin(first, 0.1f, 200)->updateTable = true;
    frames(3, 0.25);
    // With the first child 200 wide the table is 260 x 150 around its pivot: -130 + 105 = -25
    // across, and rows now rise from -75, with centres at -25 and 50.
    EXPECT_EQ(places(table), (Places{{-25, -25}, {105, -25}, {-25, 50}}));
}

TEST_F(Layouts, StretchesTakeTheSizeOfTheView) {
    using enum UIStretch::Style;
    // Half of the view, less 10 in width. FillKeepingRatio grows 1:2 until it covers the view,
    // 1280 x 2560, and FitInternalKeepingRatio until it touches, 360 x 720, before halving.
    const std::pair<UIStretch::Style, Vector2> cases[]{{None, {100, 100}},
                                                       {Horizontal, {630, 100}},
                                                       {Vertical, {100, 360}},
                                                       {Both, {630, 360}},
                                                       {BasedOnHeight, {350, 360}},
                                                       {FillKeepingRatio, {630, 1280}},
                                                       {FitInternalKeepingRatio, {170, 360}}};
    for (const auto& [style, size] : cases) {
        auto* const stretch = control<UIStretch>();
        stretch->style = style, stretch->relativeSize = Vector2(0.5f);
        stretch->initialSize = {1, 2}, stretch->borderPadding = {10, 0};
        frame();
        EXPECT_EQ(stretch->object().component<UIWidget>()->localSize(), size);
        EXPECT_FALSE(stretch->enabled());
    }
}

TEST_F(Layouts, CamerasKeepTheirShape) {
    auto* const port = add<UIViewport>();
    port->sourceCamera = camera;
    port->topLeft = &add<UIWidget>(nullptr, {-320, 360})->transform();
    port->bottomRight = &add<UIWidget>(nullptr, {640, 180})->transform();
    auto* const ortho = SceneObject::create()->add_component<UIOrthoCamera>();
    frame();
    // From -320 to 640 is the right three quarters of the width; from 180 to 360 is the top
    // quarter of the height.
    const Rect part = port->object().component<Camera>()->viewport();
    EXPECT_LT(glm::distance(Vector4(part.x, part.y, part.width, part.height),
                            Vector4(0.25f, 0.75f, 0.75f, 0.25f)),
              0.001f);
    EXPECT_EQ(ortho->object().component<Camera>()->orthographic_size(), 360);

    ortho->object().add_component<UIRoot>();
    frame();
    EXPECT_EQ(ortho->object().component<Camera>()->orthographic_size(), 1);
}

TEST_F(Layouts, OlderFieldsAreTakenOver) {
    SceneObject* const made = layout(R"({"id": "top", "components": [
        {"class": "UIPanel"},
        {"class": "UIScrollView", "scale": [0, 1, 0], "relativePositionOnReset": [1, 1]},
        {"class": "UIDragScrollView", "draggablePanel": {"object": "top"}},
        {"class": "UIScrollBar", "mDir": 1, "mScroll": 0.25, "onChange": [
            {"mTarget": {"object": "b", "component": 1}, "mMethodName": "SetCurrentPercent"}]},
        {"class": "UIGrid", "sorted": true}],
        "children": [{"name": "b", "id": "b", "components": [{"class": "UILabel"}]},
                     {"name": "a", "components": [
                         {"class": "UISlider", "direction": 1, "rawValue": 0.5}]}]})");
    frame();
    auto* const view = made->component<UIScrollView>();
    EXPECT_EQ(view->movement, UIScrollView::Movement::Vertical);
    // The old reset place counts from the top left, so (1, 1) is the bottom right.
    EXPECT_EQ(view->contentPivot, Pivot::BottomRight);
    EXPECT_EQ(made->component<UIDragScrollView>()->scrollView.get(), view);
    EXPECT_EQ(made->component<UIScrollBar>()->fillDirection(),
              UISlider::FillDirection::TopToBottom);
    EXPECT_EQ(child(made, "b").component<UILabel>()->text(), "25%");
    EXPECT_EQ(child(made, "a").component<UISlider>()->value(), 0.5f);
    // sorted means by name, so b, the first child, goes to the second cell.
    EXPECT_EQ(places(view), (Places{{200, 0}, {0, 0}}));
}

}  // namespace
}  // namespace client
