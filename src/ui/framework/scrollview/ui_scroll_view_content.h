// `UIScrollViewContent`: makes a `UIScrollView` a list of any length for scripts. Only the cells
// near the window have a copy of the template, which a script fills whenever it gets another cell.
//
//     bag = UIScrollViewContent.CreateScrollView(parent, Vector2(400, 300), Vector2(400, 60), 500,
//         UIScrollView.Movement.Vertical, template, function(copy, index, name) ... end,
//         "Name|UILabel", false, false)
//
// The copies are ordinary widgets of the view's panel, which clips them; the view drags them, and a
// spring brings them to a cell. Changes show with the next frame step, the wrap. Cells keep their
// copies while they begin within a page, one window's length, of the current one; in a list that
// docks, while they are in the window. Any callback may change or destroy the list.
//
// `UIScrollViewSystem` is the other list: dearer to make, and cheaper at rest.
#pragma once

#include <optional>

#include "ui/framework/scrollview/recycled_cells.h"
#include "ui/toolkit/controls/scrolling/ui_scroll_view.h"

namespace client {

class UIScrollViewContent : public engine::Component, private CellRules {
public:
    // Under an active parent, else none. It takes the template in. A view without a size or a
    // usable template is an error line, and a list that stays empty. `isCycle` has no effect.
    static UIScrollViewContent* CreateScrollView(
        SceneObject* parent, Vector2 v_size, Vector2 c_size, int c_num,
        UIScrollView::Movement s_type, SceneObject* templateObj, engine::LuaFunction updateFunc,
        std::string_view dic, bool isCycle, bool useCIndex);

    bool isGiveBack = true;  // cells that leave give their copies up
    float speed = 300;       // only kept for scripts

    // Whether it goes to a cell when the finger is lifted. The second also takes the momentum away.
    bool autoDock() const { return mAutoDock; }
    void set_mAutoDock(bool on);
    void set_autoDock(bool on);

    // Counts below 0 and indices without a cell are ignored.
    void ResetCellNum(int cell_count);
    void DeleteCell(int index);
    void SetCellWidth(int index, int width) { set_side(index, 0, width); }
    void SetCellHeight(int index, int height) { set_side(index, 1, height); }
    void UpdateAll();
    void UpdateCellIndex(int index);
    // Moves the whole view along its axis, for good, and scrolls it back to the start.
    void SetOffset(float offset);

    void SetClipMoveCallBack(engine::LuaFunction f) { mClipMoveCallBack = std::move(f); }
    void SetCellInvisibleCallBack(engine::LuaFunction f) { cells_.mOnCellInvisible = std::move(f); }
    void SetMoveStopCallBack(engine::LuaFunction f) { mMoveStopCallBack = std::move(f); }

    // ---- Moves that end on a cell, in `ui_scroll_view_content_docking.cpp` ----

    void MoveTo(int index, bool isSlip);  // slides there, or else jumps
    void MoveToMin(std::optional<bool> force = {});
    void MoveToMax(std::optional<bool> force = {});
    void ScrollNext();
    void ScrollPrevious();
    int GetFirstCellIndex() const;  // as of the last wrap; -1 when none is in the window

    void update() override;
    void end() override;

    static void describe(engine::Describe<UIScrollViewContent>& c);

private:
    friend class RecycledCells;

    Transform& copies_parent() override { return transform(); }
    Vector2 place_of(int index) const override;
    void made(CellCopy& copy) override;
    void taken(CellCopy& copy) override { copy.widget->set_alpha(1); }
    void released(CellCopy& copy) override;

    const CellRow& row() const { return cells_.row; }
    ListAxis axis() const { return row().axis(); }
    double view_length() const;

    void Init(UIScrollView& view);
    void take_content_bounds(Vector3& min, Vector3& max) const;
    void set_side(int index, int side, int size);
    void place_first_cell() { start_ = -view_length() / 2; }
    void cells_changed();

    void WrapContent();
    void measure_window();
    void put_aside(CellCopy& copy);
    CellRange cells_in_window() const;
    void bounds_pass(int start);
    void page_pass();
    void show(int index);

    void OnPressScrollView(bool pressed);
    void DockPanel();
    void DockPanelIndex(int index, float strength);
    void spring_to(double offset, float strength);
    void return_to_cells();
    bool is_cut_off(int index) const { return row().span(index).middle() < window_.from; }
    bool look_again();

    RecycledCells cells_{*this};
    Vector2 cellDefaultSize{100, 100};
    double start_ = 0;   // the first cell's leading edge, along the panel's space
    double maxPage = 0;  // never falls

    // Both as of the last pass that looked; the window in the row's distances.
    CellSpan window_;
    std::vector<int> mVisibleCellList;

    Ref<UIScrollView> mScrollView;
    Ref<UIPanel> mPanel;
    Ref<SpringPanel> springPanel;
    int clip_listener_ = 0;
    engine::LuaFunction mClipMoveCallBack, mMoveStopCallBack;
    bool dirty = true, firstWrap = true, mAutoDock = false;
};

}  // namespace client
