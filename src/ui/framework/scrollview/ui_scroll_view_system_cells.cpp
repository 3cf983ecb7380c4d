// The cells of a `UIScrollViewSystem`, and the wrap that says which of them have copies.
#include "engine/scene/scene_object.h"
#include "ui/framework/scrollview/ui_scroll_view_system.h"

namespace client {
namespace {

using View = UIScrollViewSystem;

constexpr double kWindowsAway = 4;  // free copies wait so far beside the stage

}  // namespace

// Before any scrolling, the window's middle shows the point `half_view` along the row, so a cell
// is placed by how far its own middle lies from there. In a window 300 long, a cell from 0 to 100
// gets 50 - 150 = -100.
Vector2 View::place_of(int index) const {
    return glm::dvec2(stage_->start()) + axis().point(row().span(index).middle() - half_view());
}

// Free copies are parked across the direction of scrolling, where moving along the row doesn't
// reach them. Without a stage there is no place to reckon from, and they stay put.
void View::released(CellCopy& copy) {
    if (!stage_) return;
    const Vector2 beside = axis().point(0, -kWindowsAway * axis().breadth(stage_->size()));
    copy.obj->transform().set_local_position({stage_->start() + beside, 0});
}

// ---- Changes ----

void View::apply_requested_count() {
    // The exchange puts the present count back as the request first, so the next step doesn't ask
    // for the refused number again.
    if (mCellCountToSet > CellRow::kMostCells) {
        ResetCellNum(std::exchange(mCellCountToSet, CellCount()));  // refused, once
    } else {
        ResetCellNum(mCellCountToSet);
    }
}

void View::ResetCellNum(int cell_count) {
    if (!cells_.can_resize(cell_count)) return;
    cells_.resize(cell_count,
                  cellDefaultSize == Vector2(0) ? cells_.template_size() : cellDefaultSize);
    // Otherwise the next `apply_requested_count` would bring an older request back.
    mCellCountToSet = cell_count;
    dirty = true;
    cells_.release_orphans();
}

void View::DeleteCell(int index) {
    if (!row().has(index)) return;
    // A script that has asked for fewer already has counted this one in.
    if (mCellCountToSet >= CellCount()) --mCellCountToSet;
    // The request must be compared before the cell goes: with 10 cells and a request for 9,
    // comparing afterwards would find 9 >= 9 and lower it to 8.
    cells_.erase(index);
    dirty = needDock = true;
    cells_.release_orphans();
}

void View::set_side(int index, int side, int size) {
    // A script may raise the count and size a new cell straight after, so the cell has to exist
    // first.
    apply_requested_count();
    if (cells_.row.set_side(index, side, float(size))) UpdateCellIndex(index);
}

void View::UpdateAll() {
    cells_.refresh_all();
    dirty = true;
}

void View::UpdateCellIndex(int index) {
    cells_.refresh(index);
    dirty |= row().has(index);
}

// ---- What is in the window ----

int View::first_within() const {
    return row().first_where([edge = scrolled()](CellSpan cell) { return cell.from >= edge; });
}

int View::GetFirstCellIndex() const {
    const int first = stage_ ? first_within() : 0;
    return row().has(first) ? first : 0;
}

CellRange View::cells_in_window() const {
    const double from = scrolled(), to = from + 2 * half_view();
    // Touching doesn't count. With cells of 100 and a window of 300 scrolled to 100, cell 0 ends
    // at 100 and cell 4 begins at 400, which leaves cells 1 to 3.
    return row().range([&](CellSpan cell) { return cell.to > from; },
                       [&](CellSpan cell) { return cell.from >= to; });
}

bool View::overlaps_window(int index) const {
    const glm::dvec2 apart =
        axis().point(row().span(index).middle() - half_view()) - stage_->scrolled();
    const glm::dvec2 reach = glm::dvec2(stage_->size() / 2) + glm::dvec2(row().size(index)) / 2.0;
    return glm::all(glm::lessThan(glm::abs(apart), reach));
}

// Its copy is still where the cell was, before others changed their sizes.
bool View::strays_into_window(int index) const {
    const UIWidget* const widget = cells_.copy_of(index)->widget.get();
    if (!widget || overlaps_window(index)) return false;
    const glm::dvec2 place = Vector2(widget->transform().local_position()) - stage_->start();
    const glm::dvec2 reach = stage_->size() / 2 + glm::ivec2(widget->width(), widget->height()) / 2;
    return glm::all(glm::lessThanEqual(glm::abs(place - stage_->scrolled()), reach));
}

// ---- The wrap ----

void View::WrapContent() {
    if (row().count() == 0) return;
    // `dirty` is over before the camera's rules look at it, and a jump may fill nothing.
    OnChildrenChanged();
    NowPage = float(std::clamp(scrolled(), 0.0, row().last_start()) / view_length());
    if (just_opened() || checkType == CheckType::ByVisible) {
        full_pass();
    } else {
        page_pass();
    }
    firstWrap = false;
    mClipMoveCallBack.call();
}

void View::keep_in_place(int index) {
    if (cells_.needs_showing(index)) return cells_.show(index);
    SceneObject* const object = cells_.copy_of(index)->obj.get();
    if (!object) return;
    const Vector3 place(place_of(index), 0), way = place - object->transform().local_position();
    // The distance is squared: a copy within about 0.03 units of its place is left alone.
    if (glm::dot(way, way) > 0.001f) object->transform().set_local_position(place);
}

void View::full_pass() {
    cells_.walk(
        0, RecycledCells::kForward, [this] { return cells_in_window(); },
        [this](int index, bool) {
            if (cells_.copy_of(index) || overlaps_window(index)) keep_in_place(index);
        });
    checkType = CheckType::ByPage;
}

void View::page_pass() {
    // A cell's page is that of its start. At page 1.5 with ranges 2 and 4, pages 0 to 3 are near
    // and page 6, 4.5 away, gives its copies up. Page 5 keeps what it has, so scrolling to and fro
    // doesn't trade the same copies each time.
    const double now = NowPage, length = view_length(), in = pageInRange, out = pageOutRange;
    const auto page_of = [&](CellSpan cell) { return std::floor(cell.from / length); };
    const auto near = [&] {
        return row().range([&](CellSpan cell) { return page_of(cell) >= now - in; },
                           [&](CellSpan cell) { return page_of(cell) > now + in; });
    };
    const auto visit = [&](int index, bool is_near) {
        if (is_near) {
            cells_.copy_of(index) ? keep_in_place(index) : cells_.want(index);
        } else if (std::abs(page_of(row().span(index)) - now) > out) {
            cells_.give_up(index);
        } else if (strays_into_window(index)) {
            // The repair is left to another wrap: `ByVisible` makes that a full pass, which puts
            // back the copies that stand wrong.
            checkType = CheckType::ByVisible;
            dirty = true;
            return false;
        }
        return true;
    };
    // The walk starts at the end farther from the window. If the last cell begins at 3000 and the
    // window is 300 long, pages below 5 are walked backward.
    if (now < std::floor(row().last_start() / length / 2)) {
        cells_.walk(row().count() - 1, RecycledCells::kBackward, near, visit);
    } else {
        cells_.walk(0, RecycledCells::kForward, near, visit);
    }
    cells_.hand_over([this](int index) { cells_.show(index); });
}

}  // namespace client
