// `RecycledCells`: what both lists are made of: a row of cells, the copies of a template that show
// a few of them, and the script that fills those copies. The list says which cells are to show:
//
//     cells.walk(0, kForward, near_the_window, [&](int index, bool near) {
//         near ? cells.show(index) : cells.hide(index);
//     });
//
// Nothing here costs by the number of cells, only by those in range and those with a copy.
//
// Scripts are called in the middle of all this, and may change, delete or close their list. So
// everything is in order before each call, cells are named by index only, and an index that has
// lost its cell meanwhile is passed over. After `close` nothing is made or called any more.
#pragma once

#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "engine/lua/values.h"
#include "engine/scene/scene_object.h"
#include "ui/framework/scrollview/cell_row.h"
#include "ui/toolkit/ui_widget.h"

namespace client {

// Its object ends with it, so a list takes all of its copies along.
struct CellCopy {
    CellCopy() = default;
    CellCopy(const CellCopy&) = delete;
    ~CellCopy() { engine::destroy(obj.get()); }

    Ref<SceneObject> obj;
    Ref<UIWidget> widget;                       // at its root
    std::vector<Ref<engine::Component>> table;  // what the lookup string names
    int createIndex = 0;
    bool forceUpdate = false;  // it is to be filled anew

    // The cell that it lost to a lower count, of how many, and when: a script that refreshes its
    // list so, by 0 and the old count, finds each cell on its copy again, with the finger that is
    // on it. With another count, rows have come or gone: then the cell gets any other copy, since
    // it may be another item's, and the finger would buy that.
    int cutFrom = -1, cutOf = 0;
    std::uint32_t cutIn = 0;
};

// What each kind of list does in its own way. None of these may call a script.
class CellRules {
public:
    virtual Transform& copies_parent() = 0;
    virtual Vector2 place_of(int index) const = 0;  // the cell's middle, in that parent's space
    virtual void made(CellCopy&) {}
    virtual void taken(CellCopy& copy) = 0;  // from among the free ones
    virtual void released(CellCopy& copy) = 0;

protected:
    ~CellRules() = default;
};

class RecycledCells {
public:
    // Cells without a size would all be in view: no range has more than so many.
    static constexpr int kMostInRange = 2000;
    enum Way { kBackward = -1, kForward = 1 };

    explicit RecycledCells(CellRules& rules) : rules_(rules) {}

    CellRow row;

    // Both get the copy, its number with `useCreateIndex`, the cell's index, and its `table`.
    engine::LuaFunction onUPdateItem, mOnCellInvisible;
    bool useCreateIndex = false;

    SceneObject* templateObj() const { return template_.get(); }
    // False, and nothing changes, for none, one without a root widget, and one that holds the list.
    bool set_templateObj(SceneObject* object);
    // Takes it and puts it away. When that fails or the view has no area, an error line says so,
    // and there is no template.
    bool begin_with(SceneObject* templateObj, Vector2 viewSize);
    static bool has_area(Vector2 viewSize);  // one that can be had
    Vector2 template_size() const;
    // Under the list, and inactive. Another list that has it makes do with a copy, and gets it back
    // at this one's end: scripts make the next list with the template of one that is about to end,
    // and that of a pop-up, again and again, with the template of one that stays.
    void put_template_away();
    // "Icon|UISprite:Name|UILabel": more components to hand to scripts, for copies made afterwards.
    void add_lookups(std::string_view dic);

    // ---- Changes. Each is complete before scripts hear of the copies that lost their cells ----

    // Not the count that it has, below 0, without a template or, with an error, beyond the limit.
    bool can_resize(int count) const;
    void resize(int count, Vector2 sizeOfNew);
    void erase(int index);
    void release_orphans();  // after those two, once the list has done its own part
    void refresh(int index);
    void refresh_all();
    // Since the last call, which an empty row doesn't count as: it may be filled again at once.
    bool has_got_shorter();
    void close();

    // ---- Wrapping ----

    CellCopy* copy_of(int index) const;
    bool needs_showing(int index) const;  // it has no copy, or one that is to be filled anew
    void show(int index);                 // places, names, sizes and fills its copy, or a free one
    void hide(int index);                 // frees its copy, if it has one

    // For a pass in which copies go straight from cell to cell: these two, then `hand_over`.
    void want(int index) { readyToShow.push_back(index); }
    void give_up(int index);
    template <typename Show>
    void hand_over(Show show);

    template <typename Visit>
    void each_free(Visit visit) {
        for (const Copy& copy : mFreeCellItemList) {
            if (copy->obj) visit(*copy);
        }
    }

    // Visits the cells from `start` on that are in range or have a copy, and tells which of the
    // two. The range is asked for again whenever the row has changed. A visitor that returns a flag
    // ends the walk with false.
    template <typename Range, typename Visit>
    void walk(int start, Way way, Range range, Visit visit);

private:
    using Copy = std::shared_ptr<CellCopy>;
    struct Shown {
        int index;
        Copy copy;
    };
    struct Lookup {
        std::string child;
        const engine::ClassInfo* type;
    };

    static RecycledCells* of(const SceneObject& list);
    void give_template_back();
    std::vector<Shown>::const_iterator shown_from(int index) const;
    int next_to_visit(int from, Way way, CellRange range) const;  // -1: none
    CellRange limited(CellRange range);
    Copy make();
    Copy take(int index);
    Copy free_copy_for(int index);
    Copy last_given_up();
    Copy detach(int index);
    void attach(int index, Copy copy);
    void release(Copy copy);
    void leave(const CellCopy& copy, int index) const;
    void tell(const engine::LuaFunction& script, const CellCopy& copy, int index) const;

    CellRules& rules_;
    Ref<SceneObject> template_;
    Ref<SceneObject> stand_in_;  // the copy that is in its place, with the list that had it before
    std::vector<Lookup> Dic;
    std::vector<Shown> shown_;  // by index
    std::vector<Shown> orphans_;
    std::vector<Copy> mFreeCellItemList;  // oldest first
    std::vector<Copy> readyToHide;
    std::vector<int> readyToShow;
    double known_length_ = 0;
    int CellCreateCount = 0;
    bool warned_ = false;
};

template <typename Show>
void RecycledCells::hand_over(Show show) {
    for (const int index : readyToShow) {
        if (!row.has(index) || copy_of(index)) continue;
        if (!readyToHide.empty()) attach(index, last_given_up());
        show(index);
    }
    readyToShow.clear();
    while (!readyToHide.empty()) release(last_given_up());
}

template <typename Range, typename Visit>
void RecycledCells::walk(int start, Way way, Range range, Visit visit) {
    std::uint32_t revision = row.revision();
    CellRange wanted = limited(range());
    for (int index = start; (index = next_to_visit(index, way, wanted)) >= 0; index += way) {
        if constexpr (std::is_void_v<decltype(visit(0, true))>) {
            visit(index, wanted.holds(index));
        } else if (!visit(index, wanted.holds(index))) {
            return;
        }
        if (row.count() == 0) return;
        if (std::exchange(revision, row.revision()) != row.revision()) wanted = limited(range());
    }
}

}  // namespace client
