// The list's life, its cells and the wrap. Its moves: `ui_scroll_view_content_docking.cpp`.
#include "ui/framework/scrollview/ui_scroll_view_content.h"

#include "core/log/vlog.h"
#include "engine/object/describe.h"
#include "ui/toolkit/bridge/ui_helper.h"
#include "ui/toolkit/controls/motion/spring_panel.h"
#include "ui/toolkit/tools/wdgt_tools.h"
#include "ui/toolkit/ui_panel.h"

namespace client {
namespace {

using Content = UIScrollViewContent;

// Returns a null pointer of every type, so a factory can log and give up in one `return`. The Lua
// stack goes to the log with the reason, since the wrong argument came from a script.
std::nullptr_t refuse(std::string_view why) {
    VLog::Log(why);
    UIHelper::PrintLuaStack();
    return nullptr;
}

}  // namespace

// Nothing is filled in here: `ResetCellNum` only marks the list dirty, and the first `update`
// makes the wrap that calls `updateFunc`.
Content* Content::CreateScrollView(SceneObject* parent, Vector2 v_size, Vector2 c_size, int c_num,
                                   UIScrollView::Movement s_type, SceneObject* templateObj,
                                   engine::LuaFunction updateFunc, std::string_view dic, bool,
                                   bool useCIndex) {
    if (!WDGTTools::GetActive(parent)) {
        return refuse("parent is null or parent.active = false, while create ScrollView");
    }
    auto* const view = engine::as<UIScrollView>(WDGTTools::AddChildComp("UIScrollView", parent));
    if (!view || !view->panel()) return refuse("err while create ScrollView");
    view->movement = s_type;
    view->dragEffect = DragEffect::MomentumAndSpring;
    view->panel()->set_clipping(UIPanel::Clipping::SoftClip);
    view->panel()->SetRect(0, 0, v_size.x, v_size.y);
    view->panel()->set_clipSoftness({0, 0});

    // Held by `Ref`, because the list may be gone by the time the template has been taken in. The
    // test before `ResetCellNum` relies on that, and the caller then gets null.
    const Ref<Content> list = view->object().add_component<Content>();
    RecycledCells& cells = list->cells_;
    list->cellDefaultSize = c_size;
    cells.onUPdateItem = std::move(updateFunc);
    cells.useCreateIndex = useCIndex;
    cells.add_lookups(dic);
    // It has to run before `ResetCellNum`: without the panel `view_length` is 1, and both the
    // row's start and `maxPage` would be computed from that. It also reads `view.movement`, which
    // is why that is set further up.
    list->Init(*view);
    if (cells.begin_with(templateObj, v_size)) cells.templateObj()->set_name("Template");
    if (list) list->ResetCellNum(c_num);
    return list.get();
}

void Content::Init(UIScrollView& view) {
    mScrollView = &view;
    mPanel = view.panel();
    mPanel->alwaysOnScreen = true;
    // This one captures the bare `this`, so `end` must remove it by `clip_listener_`. The
    // callbacks on the view below hold a `Ref` instead and are left in place.
    clip_listener_ = mPanel->onClipMove.add([this](UIPanel*) { dirty = true; });
    cells_.row.set_axis({view.movement == UIScrollView::Movement::Vertical});
    // The start comes first, since `measure_window` expresses the window as distances from it.
    place_first_cell();
    measure_window();

    springPanel = object().add_component<SpringPanel>();
    springPanel->set_enabled(false);

    // The view may outlive the list.
    const Ref<Content> self = this;
    view.restrictWithinPanel = true;
    view.momentumAmount = 90;
    view.onPressCallback.add([self](bool pressed) {
        if (self) self->OnPressScrollView(pressed);
    });
    view.onStoppedMoving.add([self] {
        if (self) self->mMoveStopCallBack.call();
    });
    // The view can't measure the content by its widgets, as cells out of range may have no copy.
    // It gets the bounds from the row's lengths instead.
    view.simpleBounds = [self](Vector3& min, Vector3& max) {
        if (self) self->take_content_bounds(min, max);
    };
}

// The callbacks are dropped before anything is taken apart, so no script hears from a list that is
// half closed. The panel may have ended first, hence the test.
void Content::end() {
    mClipMoveCallBack = mMoveStopCallBack = nullptr;
    cells_.close();
    mVisibleCellList.clear();
    if (mPanel) mPanel->onClipMove.remove(clip_listener_);
}

// It docks by the cells that the last wrap has seen, and wraps by page don't look.
void Content::set_mAutoDock(bool on) {
    mAutoDock = on;
    dirty = true;
}

void Content::set_autoDock(bool on) {
    set_mAutoDock(on);
    if (mScrollView)
        mScrollView->dragEffect = on ? DragEffect::None : DragEffect::MomentumAndSpring;
}

// ---- Where cells and copies are ----

double Content::view_length() const {
    // At least 1, because `cells_changed` and `page_pass` divide by it.
    return mPanel ? std::max(1.0, axis().length(mPanel->GetViewSize())) : 1;
}

// With a view 300 long the row starts at -150. Cell 2 of cells 60 long spans 120 to 180, so its
// middle is at 150 and it lies at 0, the centre of the unscrolled view.
Vector2 Content::place_of(int index) const {
    return axis().point(start_ + row().span(index).middle());
}

// An empty row leaves both as the caller passed them. Along the axis, ten cells of 60 in a view of
// 300 reach from -150 to 450; two cells reach only to 150, the window's end. In a vertical list
// the signs turn, as the row runs downwards: y goes from -450 to 150.
void Content::take_content_bounds(Vector3& min, Vector3& max) const {
    if (row().count() == 0) return;
    const Vector2 first = row().size(0) / 2.0f, last = row().size(row().count() - 1) / 2.0f;
    // Cells that all fit lie at the window's beginning, not anywhere within it.
    const float from = float(start_), to = float(start_ + std::max(row().length(), view_length()));
    min = axis().vertical ? Vector3(-last.x, -to, 0) : Vector3(from, -first.y, 0);
    max = axis().vertical ? Vector3(-first.x, -from, 0) : Vector3(to, last.y, 0);
}

// The panel tests only the copy's root, which answers for the widgets within.
void Content::made(CellCopy& copy) {
    std::vector<Ref<UIWidget>> within;
    for (UIWidget* widget : copy.obj->components_in_children<UIWidget>(true)) {
        // The root is the one that the panel tests itself, so it must not be exempted.
        if (widget == copy.widget.get()) continue;
        widget->ignorCaculateVisible = true;
        within.emplace_back(widget);
    }
    // The widgets are collected once, when the copy is made, and held by `Ref`: a script may
    // destroy some of them later. What it adds to the copy afterwards isn't in here.
    copy.widget->onVisibleChange.add([within = std::move(within)](bool visible) {
        for (const Ref<UIWidget>& widget : within) {
            if (widget) widget->SetVisibleByPanel(visible);
        }
    });
}

// Alpha 0 hides the copy, and `taken` sets it back to 1.
void Content::released(CellCopy& copy) {
    copy.widget->set_alpha(0);
    put_aside(copy);  // at once: a finger may be on it
}

// Free copies wait beside the window, wherever that has been scrolled to.
void Content::put_aside(CellCopy& copy) {
    // Copies are children of the list and move with it, so its own position is subtracted. With
    // the list at (0, 500), a free copy gets (960, -500) and so stays at (960, 0) in the parent's
    // space.
    const Vector3 beside = axis().vertical ? Vector3(960, 0, 0) : Vector3(0, 640, 0);
    copy.obj->transform().set_local_position(beside - transform().local_position());
}

// ---- Changes ----

void Content::ResetCellNum(int cell_count) {
    if (!cells_.can_resize(cell_count)) return;
    if (row().count() == 0) place_first_cell();
    cells_.resize(cell_count, cellDefaultSize);
    // The old indices may lie beyond the new count. The next pass that looks collects them again.
    mVisibleCellList.clear();
    cells_changed();
    // Last, because it calls scripts, which may change or destroy the list. The row, the visible
    // cells and the marks must all agree by then.
    cells_.release_orphans();
}

void Content::DeleteCell(int index) {
    if (!row().has(index)) return;
    cells_.erase(index);
    if (index == 0) place_first_cell();
    // Deleting 3 while 2, 3, 4 and 5 are visible leaves 2, 4 and 5 here; the next line moves those
    // behind it down by one, to 2, 3 and 4. Without that they would name their neighbours.
    std::erase(mVisibleCellList, index);
    for (int& visible : mVisibleCellList) visible -= visible > index;
    cells_changed();
    cells_.release_orphans();
}

void Content::set_side(int index, int side, int size) {
    if (!cells_.row.set_side(index, side, float(size))) return;
    if (index == 0) place_first_cell();
    cells_changed();
}

void Content::SetOffset(float offset) {
    // A value that isn't finite would get into the transform and from there into every later
    // measurement.
    if (!mScrollView || !std::isfinite(offset)) return;
    const Vector3 place = axis().vertical ? Vector3(0, offset, 0) : Vector3(offset, 0, 0);
    transform().set_local_position(place);
    if (mPanel) mPanel->set_clipOffset({0, 0});  // what was scrolled is taken back
    if (springPanel) springPanel->offset = place;
    cells_changed();
}

void Content::cells_changed() {
    // The page in which the last cell begins: ten cells of 60 in a view of 300 have their last
    // start at 540, and 540 / 300 gives page 1. `page_pass` goes no further than this, however far
    // the view is pulled.
    maxPage = std::max(maxPage, std::trunc(row().last_start() / view_length()));
    UpdateAll();
}

// Only marks the copies. The fills come with the next wrap, so several calls within a frame cost
// one pass.
void Content::UpdateAll() {
    cells_.refresh_all();
    dirty = true;
}

void Content::UpdateCellIndex(int index) {
    cells_.refresh(index);
    dirty |= row().has(index);
}

// ---- The wrap ----

void Content::update() {
    if (cells_.has_got_shorter() && mScrollView && !mScrollView->isPressed()) return_to_cells();
    // The mark is cleared before the wrap, not after it: a script that changes the list while its
    // cells are filled sets it again, and the next step deals with that.
    if (std::exchange(dirty, false) && row().count() > 0) WrapContent();
}

void Content::WrapContent() {
    measure_window();
    // The first wrap looks at the window even in a list that doesn't dock. Otherwise only docking
    // lists, and the scroll calls, keep `mVisibleCellList` up to date. The pass appends new cells
    // at the end, so the list is sorted afterwards.
    if (std::exchange(firstWrap, false) || mAutoDock) {
        bounds_pass(mVisibleCellList.empty() ? 0 : mVisibleCellList.front());
        std::ranges::sort(mVisibleCellList);
    } else {
        page_pass();
    }
    // The list may have moved since these were freed, and they have moved with it.
    cells_.each_free([this](CellCopy& copy) { put_aside(copy); });
    // The script may destroy the list, so this stays the last step.
    mClipMoveCallBack.call();
}

// Turns the panel's clip region, a centre and a size, into distances from the row's start. A view
// of 300 that isn't scrolled has its middle at 0 - (-150) = 150 and the window 0 to 300; scrolled
// by 120 along the row, it is 120 to 420.
void Content::measure_window() {
    if (!mPanel) return;
    const Vector4 region = mPanel->baseClipRegion();
    const double middle = axis().along(Vector2(region) + mPanel->clipOffset()) - start_;
    const double half = axis().length({region.z, region.w}) / 2;
    window_ = {middle - half, middle + half};
}

// A cell that only touches the window isn't in it, unless it has no length.
CellRange Content::cells_in_window() const {
    // With cells of 60 and the window 120 to 420, cell 1 ends at 120 and stays out, and cell 7
    // begins at 420 and ends the range. Cells 2 to 6 are in.
    return row().range(
        [&](CellSpan cell) { return cell.to > window_.from || cell.from >= window_.from; },
        [&](CellSpan cell) { return cell.from >= window_.to && cell.to > window_.to; });
}

// Walks forward from `start` and then backward from the cell before it, so the two walks together
// reach each cell in the window and each with a copy. Cells that have left are struck off first;
// new ones are appended in the order of the walks.
void Content::bounds_pass(int start) {
    const auto range = [this] { return cells_in_window(); };
    const auto visit = [this](int index, bool overlaps) {
        if (overlaps) {
            // Entered once only, and before the fill, whose script may already ask for the first
            // cell.
            if (!std::ranges::count(mVisibleCellList, index)) mVisibleCellList.push_back(index);
            if (cells_.needs_showing(index)) show(index);
        } else if (isGiveBack) {
            cells_.hide(index);
        }
    };
    std::erase_if(mVisibleCellList, [seen = range()](int index) { return !seen.holds(index); });
    cells_.walk(start, RecycledCells::kForward, range, visit);
    cells_.walk(start - 1, RecycledCells::kBackward, range, visit);
}

// Keeps copies by where cells begin: from one page before the current one to the end of the page
// after it. Scrolled by 650 in a view of 300, the page is 2, and cells that begin from 300 up to,
// but not at, 1200 are wanted: with cells of 60, 5 to 19. Pulled a little before the start,
// `trunc` still gives page 0.
void Content::page_pass() {
    const double length = view_length();
    const double scrolled =
        start_ + length / 2 - axis().along(Vector2(transform().local_position()));
    const double page = std::min(std::trunc(scrolled / length), maxPage);
    const auto range = [&] {
        return row().range([&](CellSpan cell) { return cell.from >= (page - 1) * length; },
                           [&](CellSpan cell) { return cell.from >= (page + 2) * length; });
    };
    // Cells to leave and cells to come are only noted during the walk; `hand_over` then moves
    // copies straight from the former to the latter. A cell that keeps its copy but needs a new
    // fill is shown at once.
    cells_.walk(0, RecycledCells::kForward, range, [this](int index, bool wanted) {
        if (!wanted) {
            if (isGiveBack) cells_.give_up(index);
        } else if (!cells_.copy_of(index)) {
            cells_.want(index);
        } else if (cells_.needs_showing(index)) {
            show(index);
        }
    });
    cells_.hand_over([this](int index) { show(index); });
}

// What a fill asks for its own cell is done by that fill, unless it has moved or resized cells.
void Content::show(int index) {
    // A script that refreshes its own cell during the fill marks the copy again, and without the
    // reset below each wrap would cause another. If the row's revision has changed, the mark
    // stays, as the fill may be out of date. The copy is looked up after the call because the
    // script may have taken it away.
    const std::uint32_t revision = row().revision();
    cells_.show(index);
    CellCopy* const copy = cells_.copy_of(index);
    if (copy && revision == row().revision()) copy->forceUpdate = false;
}

// `mAutoDock` and `autoDock` read the same flag and differ in their setters: only the second
// changes the view's drag effect.
void Content::describe(engine::Describe<Content>& c) {
    c.base<Component>()
        .function<[](SceneObject* parent, Vector2 v_size, Vector2 c_size, int c_num,
                     UIScrollView::Movement s_type, SceneObject* templateObj,
                     engine::LuaFunction updateFunc, std::optional<std::string> dic, bool isCycle,
                     bool useCIndex) {
            return CreateScrollView(parent, v_size, c_size, c_num, s_type, templateObj,
                                    std::move(updateFunc), dic.value_or(""), isCycle, useCIndex);
        }>("CreateScrollView",
           "parent, vSize, cSize, cNum, sType, templateObj, updateFunc(cell: Engine.SceneObject, "
           "index: integer, ...), dic, isCycle, useCIndex")
        .property<&Content::speed>("speed")
        .property<&Content::autoDock, &Content::set_mAutoDock>("mAutoDock")
        .property<&Content::isGiveBack>("isGiveBack")
        .property<&Content::autoDock, &Content::set_autoDock>("autoDock")
        .property<[](Content& self) { return self.cells_.useCreateIndex; },
                  [](Content& self, bool on) { self.cells_.useCreateIndex = on; }>("useCreateIndex")
        .property<[](Content& self) { return &self.transform(); }>("cacheTrans")
        .function<&Content::ResetCellNum>("ResetCellNum", "cellCount")
        .function<&Content::DeleteCell>("DeleteCell", "index")
        .function<&Content::SetCellWidth>("SetCellWidth", "index, width")
        .function<&Content::SetCellHeight>("SetCellHeight", "index, height")
        .function<&Content::UpdateAll>("UpdateAll")
        .function<&Content::UpdateCellIndex>("UpdateCellIndex", "index")
        .function<&Content::SetOffset>("SetOffset", "offset")
        .function<&Content::SetClipMoveCallBack>("SetClipMoveCallBack", "callback()")
        .function<&Content::SetCellInvisibleCallBack>(
            "SetCellInvisibleCallBack", "callback(cell: Engine.SceneObject, index: integer, ...)")
        .function<&Content::SetMoveStopCallBack>("SetMoveStopCallBack", "callback()")
        .function<&Content::MoveTo>("MoveTo", "index, isSlip")
        .function<&Content::MoveToMin>("MoveToMin", "force")
        .function<&Content::MoveToMax>("MoveToMax", "force")
        .function<&Content::ScrollNext>("ScrollNext")
        .function<&Content::ScrollPrevious>("ScrollPrevious")
        .function<&Content::GetFirstCellIndex>("GetFirstCellIndex");
}

}  // namespace client
