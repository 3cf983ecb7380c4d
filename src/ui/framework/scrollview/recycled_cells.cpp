/*
 * Lends copies of a template to the cells that are shown and takes them back for reuse. `show`
 * gets a copy from `take`, enters it with `attach` and calls the update script; `hide` goes back
 * by way of `detach`, `leave` and `release`. `shown_` stays sorted by index without duplicates,
 * which the lookups rely on. `resize` and `erase` set copies aside in `orphans_` until
 * `release_orphans` runs. Scripts called on the way can change the list or destroy objects, so
 * lookups are repeated after them.
 */
#include "ui/framework/scrollview/recycled_cells.h"

#include <algorithm>

#include "core/log/vlog.h"
#include "core/util/util.h"
#include "engine/application/time.h"
#include "engine/scene/scene_object.h"
#include "ui/framework/scrollview/ui_scroll_view_content.h"
#include "ui/framework/scrollview/ui_scroll_view_system.h"
#include "ui/toolkit/controls/scrolling/ui_drag_scroll_view.h"
#include "ui/toolkit/tools/wdgt_tools.h"

namespace client {
namespace {

// Takes what stands before the mark off the text, with the mark.
std::string_view cut(std::string_view& text, char mark) {
    // From `a|B:c|D`, the mark `:` takes `a|B` and leaves `c|D`. Without the mark the whole text
    // is the piece and nothing is left, so a loop over the text ends.
    const std::string_view piece = text.substr(0, text.find(mark));
    text.remove_prefix(std::min(text.size(), piece.size() + 1));
    return piece;
}

}  // namespace

// Null for any other object.
RecycledCells* RecycledCells::of(const SceneObject& list) {
    if (auto* const content = list.component<UIScrollViewContent>()) return &content->cells_;
    auto* const system = list.component<UIScrollViewSystem>();
    return system ? &system->cells_ : nullptr;
}

// ---- The template ----

bool RecycledCells::set_templateObj(SceneObject* object) {
    if (!object || !object->component<UIWidget>()) return false;
    // A template above the copies' parent would contain the list's own copies, and couldn't be put
    // under that parent.
    if (rules_.copies_parent().is_child_of(&object->transform())) return false;
    if (object != template_.get()) stand_in_ = nullptr;
    template_ = object;
    return true;
}

bool RecycledCells::begin_with(SceneObject* templateObj, Vector2 viewSize) {
    if (!set_templateObj(templateObj)) {
        VLog::LogError("A list needs a template with a widget at its root");
    }
    put_template_away();
    if (!has_area(viewSize)) {
        VLog::LogError("A list can't have a view of {0} x {1}", viewSize.x, viewSize.y);
        template_ = nullptr;
    }
    return bool(template_);
}

bool RecycledCells::has_area(Vector2 viewSize) {
    // NaN fails both comparisons, so it is refused as well.
    const auto fits = [](float side) { return side >= 1 && side <= CellRow::kLargestCell; };
    return fits(viewSize.x) && fits(viewSize.y);
}

Vector2 RecycledCells::template_size() const {
    const UIWidget* const widget = template_ ? template_->component<UIWidget>() : nullptr;
    return widget ? Vector2(widget->width(), widget->height()) : Vector2(0);
}

void RecycledCells::put_template_away() {
    if (!template_) return;
    Transform& home = rules_.copies_parent();
    Transform* const holder = template_->transform().parent();
    RecycledCells* const other = holder && holder != &home ? of(holder->object()) : nullptr;
    if (other && other->template_ == template_) {
        other->template_ = engine::copy(template_.get(), holder);
        // The first list that has made do with a copy gets it back.
        stand_in_ = std::exchange(other->stand_in_, nullptr);
        if (!stand_in_) stand_in_ = other->template_;
    }
    if (template_) template_->set_active(false);
    if (template_) template_->transform().set_parent(&home, false);
}

void RecycledCells::give_template_back() {
    const Ref<SceneObject> stand_in = std::exchange(stand_in_, nullptr);
    Transform* const holder = stand_in ? stand_in->transform().parent() : nullptr;
    if (!holder || !template_) return;
    template_->transform().set_parent(holder, false);
    template_->transform().set_local_position(stand_in->transform().local_position());
    RecycledCells* const other = of(holder->object());
    if (other && other->template_ == stand_in) other->template_ = template_;
    engine::destroy(stand_in.get());
}

void RecycledCells::add_lookups(std::string_view dic) {
    while (!dic.empty()) {
        std::string_view entry = cut(dic, ':');
        if (entry.find('|') == std::string_view::npos) continue;
        const std::string_view child = cut(entry, '|');
        Dic.push_back({std::string(child), engine::Classes::find(cut(entry, '|'))});
    }
}

// ---- Changes ----

bool RecycledCells::can_resize(int count) const {
    if (count < 0 || count == row.count() || !template_) return false;
    if (count <= CellRow::kMostCells) return true;
    VLog::LogError("A list can't have {0} cells: {1} at most", count, CellRow::kMostCells);
    return false;
}

void RecycledCells::resize(int count, Vector2 sizeOfNew) {
    const int before = row.count();
    row.resize(count, sizeOfNew);
    // When 20 cells are cut to 12, the copies from cell 12 on become orphans, marked with their
    // cell, the old count and the frame for `free_copy_for`. When the list grows, there are none.
    const auto first_gone = shown_from(count);
    for (auto gone = first_gone; gone != shown_.cend(); ++gone) {
        gone->copy->cutFrom = gone->index;
        gone->copy->cutOf = before;
        gone->copy->cutIn = engine::Time::frame();
    }
    orphans_.insert(orphans_.end(), first_gone, shown_.cend());
    shown_.erase(first_gone, shown_.cend());
}

void RecycledCells::erase(int index) {
    row.erase(index);
    // The copy leaves under its old index, before those behind it move up: erasing 4 from 3, 4, 5
    // leaves 3, 4. The moved cells have new places and names, hence the refresh.
    if (Copy copy = detach(index)) orphans_.push_back({index, std::move(copy)});
    for (Shown& shown : shown_) shown.index -= shown.index > index;
    refresh_all();
}

void RecycledCells::release_orphans() {
    while (!orphans_.empty()) {
        const Shown orphan = std::move(orphans_.back());
        // Taken out before the script runs, since that may add orphans; the loop then handles
        // these too.
        orphans_.pop_back();
        leave(*orphan.copy, orphan.index);
        release(orphan.copy);
    }
}

void RecycledCells::refresh(int index) {
    if (CellCopy* const copy = copy_of(index)) copy->forceUpdate = true;
}

void RecycledCells::refresh_all() {
    for (const Shown& shown : shown_) shown.copy->forceUpdate = true;
}

bool RecycledCells::has_got_shorter() {
    // Asking also stores the length: after a change from 500 to 420, the first call is true and
    // the next false. Without cells the old length is kept, so a list emptied at 500 and refilled
    // to 300 counts as shorter.
    return row.count() > 0 && row.length() < std::exchange(known_length_, row.length());
}

void RecycledCells::close() {
    // First, so that nothing below is reported to these scripts. The template has to go back
    // before the reference to it is dropped.
    onUPdateItem = mOnCellInvisible = nullptr;
    give_template_back();
    template_ = nullptr;
    row.resize(0, {});
    shown_.clear();
    orphans_.clear();
    mFreeCellItemList.clear();
    readyToHide.clear();
}

// ---- Who has a copy ----

auto RecycledCells::shown_from(int index) const -> std::vector<Shown>::const_iterator {
    return std::ranges::lower_bound(shown_, index, {}, &Shown::index);
}

CellCopy* RecycledCells::copy_of(int index) const {
    const auto found = shown_from(index);
    return found != shown_.end() && found->index == index ? found->copy.get() : nullptr;
}

RecycledCells::Copy RecycledCells::detach(int index) {
    if (!copy_of(index)) return nullptr;
    const auto found = shown_from(index);
    Copy copy = found->copy;
    shown_.erase(found);
    return copy;
}

void RecycledCells::attach(int index, Copy copy) {
    // Waking a copy may have run a script.
    if (!row.has(index) || copy_of(index)) return release(std::move(copy));
    shown_.insert(shown_from(index), {index, std::move(copy)});
}

// The next cell in the given direction that is in the range or has a copy, else -1. With a range
// from 10 up to, but not including, 15 and copies at 3 and 12, going forward from 0 gives 3, from
// 4 gives 10 and from 15 gives -1; going backward from 20 gives 14, and from 9 gives 3.
int RecycledCells::next_to_visit(int from, Way way, CellRange range) const {
    if (range.holds(from)) return from;
    const bool any = range.first < range.end;
    if (way == kForward) {
        const auto shown = shown_from(from);
        const int with_copy = shown == shown_.end() ? -1 : shown->index;
        if (!any || from >= range.end) return with_copy;
        return with_copy < 0 ? range.first : std::min(with_copy, range.first);
    }
    const auto behind = shown_from(from + 1);
    const int with_copy = behind == shown_.begin() ? -1 : std::prev(behind)->index;
    return any && from >= range.end ? std::max(with_copy, range.end - 1) : with_copy;
}

CellRange RecycledCells::limited(CellRange range) {
    if (range.end - range.first <= kMostInRange) return range;
    if (!std::exchange(warned_, true)) {
        VLog::LogWarning("A list shows {0} cells at a time at most", kMostInRange);
    }
    return {range.first, range.first + kMostInRange};
}

// ---- Copies ----

RecycledCells::Copy RecycledCells::make() {
    if (!template_) return nullptr;
    const Ref<SceneObject> object = engine::copy(template_.get(), &rules_.copies_parent());
    if (object) WDGTTools::AddMissingComponent<UIDragScrollView>(*object);
    if (object) object->set_active(true);
    UIWidget* const widget = object ? object->component<UIWidget>() : nullptr;
    if (!widget) {
        engine::destroy(object.get());
        return nullptr;
    }
    WDGTTools::AddWidgetCollider(object.get());

    const Copy copy = std::make_shared<CellCopy>();
    copy->obj = object;
    copy->widget = widget;
    copy->createIndex = CellCreateCount++;
    object->set_name("FreeCell");
    // The table follows the order of `Dic`. A child without the component adds null, and a child
    // that isn't found adds no entry.
    for (const auto& [name, type] : Dic) {
        const SceneObject* const child = Util::GetChild(object.get(), name, true);
        if (child) copy->table.emplace_back(type ? child->component(*type) : nullptr);
    }
    rules_.made(*copy);
    return copy;
}

RecycledCells::Copy RecycledCells::take(int index) {
    // Copies whose widget has been destroyed go first, so that the test for an empty list counts
    // usable ones.
    std::erase_if(mFreeCellItemList, [](const Copy& copy) { return !copy->widget; });
    Copy copy = mFreeCellItemList.empty() ? make() : free_copy_for(index);
    if (copy) rules_.taken(*copy);
    return copy;
}

// The oldest, unless the cell has just lost one.
RecycledCells::Copy RecycledCells::free_copy_for(int index) {
    auto& free = mFreeCellItemList;
    const auto was_here = [index, now = engine::Time::frame()](const Copy& copy) {
        return copy->cutFrom == index && now - copy->cutIn <= 1;
    };
    auto found = std::ranges::find_if(free, was_here);
    // A list of 20 that is emptied and refilled to 20 within a frame gives cell 7 its old copy
    // again. Refilled to 12, it gives cell 7 a different one if it can.
    if (found == free.end() || (*found)->cutOf != row.count()) {
        found = std::ranges::find_if_not(free, was_here);
    }
    if (found == free.end()) found = free.begin();
    Copy copy = std::move(*found);
    free.erase(found);
    return copy;
}

void RecycledCells::release(Copy copy) {
    if (!copy->widget) return;
    copy->obj->set_name("FreeCell");
    rules_.released(*copy);
    mFreeCellItemList.push_back(std::move(copy));
}

void RecycledCells::leave(const CellCopy& copy, int index) const {
    if (copy.obj) copy.obj->broadcast_message("OnReuse");  // a tap on it was meant for that cell
    tell(mOnCellInvisible, copy, index);
}

void RecycledCells::tell(const engine::LuaFunction& script, const CellCopy& copy, int index) const {
    if (!script || !copy.obj) return;
    using engine::lua::Convert;
    // The object, its creation index if wanted, the cell's index, then the table: with that
    // creation index and 3 entries, 6. The pushes below have to match this count.
    const int arguments = 2 + useCreateIndex + int(copy.table.size());
    engine::lua::Call call(*engine::lua::State::live(), arguments);
    script.push(call.L);
    Convert<SceneObject*>::push(call.L, copy.obj.get());
    if (useCreateIndex) Convert<int>::push(call.L, copy.createIndex);
    Convert<int>::push(call.L, index);
    for (const auto& found : copy.table) Convert<engine::Component*>::push(call.L, found.get());
    call.run(arguments);
}

// ---- Wrapping ----

bool RecycledCells::needs_showing(int index) const {
    const CellCopy* const copy = copy_of(index);
    return !copy || copy->forceUpdate;
}

void RecycledCells::show(int index) {
    if (!row.has(index)) return;
    // Scripts may have destroyed the one that it has.
    if (const CellCopy* const own = copy_of(index); own && !own->widget) detach(index);
    if (!copy_of(index)) {
        if (Copy free = take(index)) attach(index, std::move(free));
    }
    if (!copy_of(index)) return;

    // This shared reference keeps the copy alive if the script detaches it during `tell`.
    const Copy copy = shown_from(index)->copy;
    if (!copy->widget) return;
    const Vector2 size = row.size(index);
    // Cleared before the script runs, so that a refresh it asks for is still pending afterwards.
    copy->forceUpdate = false;
    copy->obj->transform().set_local_position({rules_.place_of(index), 0});
    copy->obj->set_name(std::to_string(index));
    copy->widget->set_width(int(size.x));
    if (copy->widget) copy->widget->set_height(int(size.y));
    tell(onUPdateItem, *copy, index);
}

void RecycledCells::hide(int index) {
    // Detached first, so the script finds the cell already without a copy.
    if (const Copy copy = detach(index)) {
        leave(*copy, index);
        release(copy);
    }
}

void RecycledCells::give_up(int index) {
    if (const Copy copy = detach(index)) {
        // Kept apart from the free copies, so `take` doesn't lend it before it has been fetched
        // with `last_given_up` and released.
        readyToHide.push_back(copy);
        leave(*copy, index);
    }
}

RecycledCells::Copy RecycledCells::last_given_up() {
    // Needs at least one copy given up before, as `back` of an empty vector is undefined.
    Copy copy = std::move(readyToHide.back());
    readyToHide.pop_back();
    return copy;
}

}  // namespace client
