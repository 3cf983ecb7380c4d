// The moves of a `UIScrollViewContent` that end on a cell. Its spring makes them all.
#include "engine/scene/transform.h"
#include "ui/framework/scrollview/ui_scroll_view_content.h"
#include "ui/toolkit/controls/motion/spring_panel.h"

namespace client {
namespace {

using Content = UIScrollViewContent;

constexpr float kSlide = 13, kJump = 10000;  // strengths of the spring

}  // namespace

// Brings that distance of the row to the window's leading edge.
void Content::spring_to(double offset, float strength) {
    if (!springPanel) return;
    springPanel->set_target({axis().point(-(start_ + offset + view_length() / 2)), 0});
    springPanel->strength = strength;
    springPanel->set_enabled(true);
    springPanel->onFinished = [self = Ref(this)] {
        if (self) self->mMoveStopCallBack.call();
    };
}

// The list may have got shorter than it is scrolled, or than a move is to take it.
void Content::return_to_cells() {
    measure_window();
    double end = window_.to;
    const bool moves = springPanel && springPanel->enabled();
    if (moves) {
        const Vector2 way = springPanel->offset - springPanel->target();
        end = axis().along(way) - start_ + view_length() / 2;
    }
    if (end <= std::max(row().length(), view_length())) return;
    MoveToMax(moves && springPanel->strength == kJump);
}

void Content::DockPanelIndex(int index, float strength) {
    if (!row().has(index) || row().length() < view_length()) return;
    spring_to(row().span(index).from, strength);
}

void Content::MoveTo(int index, bool isSlip) { DockPanelIndex(index, isSlip ? kSlide : kJump); }

void Content::MoveToMin(std::optional<bool> force) {
    if (row().count() > 0) spring_to(0, force.value_or(false) ? kJump : kSlide);
}

void Content::MoveToMax(std::optional<bool> force) {
    if (row().length() < view_length()) return MoveToMin();
    spring_to(row().length() - view_length(), force.value_or(false) ? kJump : kSlide);
}

void Content::OnPressScrollView(bool pressed) {
    if (pressed && springPanel) springPanel->set_enabled(false);
    if (pressed || !mAutoDock) return;
    update();  // with few frames a second, it has moved since the last one
    DockPanel();
}

void Content::DockPanel() {
    if (row().length() < view_length()) return MoveToMin();
    if (mVisibleCellList.empty()) {
        if (row().span(0).middle() > window_.from) MoveToMin();
        if (row().span(row().count() - 1).middle() < window_.to) MoveToMax();
        return;
    }
    int index = mVisibleCellList.front();
    if (is_cut_off(index) && row().has(index + 1)) ++index;
    const double offset = row().span(index).from;
    if (row().length() - offset < view_length()) return MoveToMax();
    spring_to(offset, kSlide);
}

// Whether any cell is in the window now. Those that are new there stand last in the list.
bool Content::look_again() {
    measure_window();
    bounds_pass(0);
    return !mVisibleCellList.empty();
}

void Content::ScrollNext() {
    if (row().count() < 2 || row().length() <= view_length() || !look_again()) return;
    if (mVisibleCellList.back() == row().count() - 1 || mVisibleCellList.size() < 2) return;
    std::ranges::sort(mVisibleCellList);
    const int first = mVisibleCellList.front();
    DockPanelIndex(first + (is_cut_off(first) ? 2 : 1), kSlide);
}

void Content::ScrollPrevious() {
    if (row().count() < 2 || !look_again()) return;
    if (mVisibleCellList.front() == 0 || row().length() <= view_length()) return;
    std::ranges::sort(mVisibleCellList);
    const int first = mVisibleCellList.front();
    DockPanelIndex(is_cut_off(first) ? first : first - 1, kSlide);
}

int Content::GetFirstCellIndex() const {
    if (!mAutoDock) {
        const CellRange seen = cells_in_window();
        return seen.first < seen.end ? seen.first : -1;
    }
    if (mVisibleCellList.empty()) return -1;
    if (!is_cut_off(mVisibleCellList[0])) return mVisibleCellList[0];
    return mVisibleCellList.size() > 1 ? mVisibleCellList[1] : -1;
}

}  // namespace client
