// Both lists look only at a few cells. Here the same rules walk over all of them.
#include <deque>
#include <random>

#include "tests/ui_lists/list_fixture.h"

namespace client {
namespace {

constexpr double kView = 300;

// A model of what a list must tell its script. Orders change the cells at once, and one of the two
// wraps then deals out copies for a given scroll. The order of the walks matters as much as their
// result, since it decides which copy goes to which cell.
struct PlainList {
    struct Cell {
        // A copy of -1 means that the cell has none; `stale` means that it must be filled again
        // even if it has one.
        int length = 50, copy = -1;
        bool stale = true;
        double from = 0;
        double to() const { return from + length; }
        // The page on which the cell begins: one that starts at 350 is on page 1, however long it
        // is.
        int page() const { return int(from / kView); }
    };
    // Where a copy was last put. It can lag behind its cell, because a new layout moves cells and
    // not copies.
    struct Placed {
        double middle;
        int length;
    };

    explicit PlainList(bool filmed) : filmed(filmed) {}

    const bool filmed;
    std::vector<Cell> cells;
    // Taken from the front and given back at the end, so the copy that has waited longest goes
    // first.
    std::deque<int> free;
    std::vector<Placed> copies;
    std::vector<int> leaving, coming;
    std::string told;
    int most_pages = 0, first_visible = 0;
    bool docks = false, gives_back = true, by_sight = true;

    int count() const { return int(cells.size()); }
    Cell& at(int i) { return cells[std::size_t(i)]; }
    void tell(char sign, int i) {
        told += sign + std::to_string(i) + "@" + std::to_string(at(i).copy) + " ";
    }
    void place(int i) { copies[std::size_t(at(i).copy)].middle = at(i).from + at(i).length / 2.0; }
    // Keeps the cell's copy, else takes a free one, else makes one. New copies are numbered in the
    // order of their first fill, as the fixture numbers the real ones; with three made, the next
    // is 3.
    void show(int i) {
        if (at(i).copy < 0) {
            if (free.empty()) free.push_back(int(copies.size())), copies.emplace_back();
            at(i).copy = free.front(), free.pop_front();
        }
        place(i);
        copies[std::size_t(at(i).copy)].length = at(i).length;
        at(i).stale = false;
        tell('+', i);
    }
    template <typename Copies>
    void leave(int i, Copies& into) {
        if (at(i).copy < 0) return;
        // Told before the copy is taken away, as the message needs its number.
        tell('-', i);
        into.push_back(std::exchange(at(i).copy, -1));
    }
    // Passes copies straight from cells that leave to cells that come, last one first. With copies
    // 2 and 5 leaving and cells 7, 8 and 9 coming, 7 gets 5, 8 gets 2, and 9 takes a free or new
    // one. Copies left over become free.
    void hand_over() {
        for (const int i : std::exchange(coming, {})) {
            if (!leaving.empty()) at(i).copy = leaving.back(), leaving.pop_back();
            show(i);
        }
        for (; !leaving.empty(); leaving.pop_back()) free.push_back(leaving.back());
    }
    void refresh() {
        for (Cell& cell : cells) cell.stale = true;
    }
    void lay_out() {
        double edge = 0;
        for (Cell& cell : cells) {
            // `exchange` yields the old edge and moves it on: lengths 50, 120 and 50 begin at 0,
            // 50 and 170.
            cell.from = std::exchange(edge, edge + cell.length);
            // Grows with the list but does not shrink with it.
            most_pages = std::max(most_pages, cell.page());
        }
        // In a panel a new layout means that all cells are filled again; on a stage a copy can
        // simply be moved.
        if (!filmed) refresh();
    }

    void resize(int to) {
        if (to == count()) return;
        // Taken from the end, so the leaving cells are told in falling order.
        for (; count() > to; cells.pop_back()) leave(count() - 1, free);
        cells.resize(std::size_t(to));
        first_visible = 0;
        lay_out();
    }
    void erase(int i) {
        if (i >= count()) return;
        leave(i, free);
        cells.erase(cells.begin() + i);
        // One less if a cell before it has gone, so it still means the same cell.
        first_visible -= first_visible > i;
        // Cells behind the gap have new numbers, so a filmed list must fill again too.
        refresh(), lay_out();
    }
    void set_length(int i, int length) {
        // The range is tested first, so `at` is not reached for an index past the end. An
        // unchanged length leaves the cell as it is.
        if (i >= count() || std::exchange(at(i).length, length) == length) return;
        at(i).stale = true;
        lay_out();
    }

    static bool seen(const Cell& cell, double top) {
        // Touching the edge is not enough: at a scroll of 100, a cell from 50 to 100 is out, and
        // so is one that starts at 400.
        return cell.to() > top && cell.from < top + kView;
    }

    void wrap_in_panel(double top) {
        // The first wrap, and each one while docking is on, goes by what is in sight; the others
        // go by pages.
        if (std::exchange(by_sight, false) || docks) {
            const auto visit = [&](int i) {
                if (seen(at(i), top) && (at(i).copy < 0 || at(i).stale)) show(i);
                if (!seen(at(i), top) && gives_back) leave(i, free);
            };
            // Outward from the first visible cell, first up to the end and then down to 0. A copy
            // given back on the way can serve a later cell of the same walk.
            for (int i = first_visible; i < count(); ++i) visit(i);
            for (int i = first_visible; i-- > 0;) visit(i);
            first_visible = 0;
            // Walks down, so the lowest cell in sight wins; 0 stands if there is none.
            for (int i = count(); i-- > 0;) first_visible = seen(at(i), top) ? i : first_visible;
            return;
        }
        // At a scroll of 650 the page is 2, so cells that begin on pages 1 to 3 have copies.
        const int page = std::min(int(top / kView), most_pages);
        for (int i = 0; i < count(); ++i) {
            if (std::abs(at(i).page() - page) > 1) {
                if (gives_back) leave(i, leaving);
            } else if (at(i).copy < 0) {
                coming.push_back(i);
            } else if (at(i).stale) {
                // Filled on the spot and so told before the cells that come, which wait for
                // `hand_over`.
                show(i);
            }
        }
        hand_over();
    }

    void wrap_on_stage(double top) {
        // A cell with a fresh copy is only moved, of which the script hears nothing.
        const auto keep = [&](int i) { at(i).copy < 0 || at(i).stale ? show(i) : place(i); };
        if (std::exchange(by_sight, false)) {
            for (int i = 0; i < count(); ++i) {
                // By sight nothing leaves: cells that have copies keep them, and those in view get
                // one.
                if (at(i).copy >= 0 || seen(at(i), top)) keep(i);
            }
            return;
        }
        // Counted in pages with a fraction: a scroll of 1050 is 3.5.
        const double now = std::clamp(top, 0.0, cells.back().from) / kView;
        // In the first half the walk starts at the far end. With 120 cells of 50 the last page is
        // 19 and its half 9, so at 3.5 it runs from cell 119 down.
        const bool backward = now < cells.back().page() / 2;
        for (int n = 0; n < count() && !by_sight; ++n) {
            const int i = backward ? count() - 1 - n : n;
            const double away = std::abs(at(i).page() - now);
            // Within two pages a cell gets a copy, beyond four it loses it. Between the two it
            // stays as it is, so small moves to and fro do not swap copies.
            if (away <= 2) {
                at(i).copy < 0 ? coming.push_back(i) : keep(i);
            } else if (away > 4) {
                leave(i, leaving);
            } else if (at(i).copy >= 0 && !seen(at(i), top)) {
                // The cell has been laid out elsewhere but its copy still stands in view at its
                // old place. The walk then breaks off, and the next wrap goes by sight. The length
                // is that of the last fill, and touching the edge counts.
                const Placed copy = copies[std::size_t(at(i).copy)];
                by_sight = std::abs(copy.middle - top - kView / 2) <= kView / 2 + copy.length / 2;
            }
        }
        hand_over();
    }
};

class PlainWalk : public ListTest, public testing::WithParamInterface<std::tuple<bool, bool>> {};

TEST_P(PlainWalk, TellsScriptsTheSame) {
    const auto [filmed, upright] = GetParam();
    const std::string way = upright ? "vertical" : "horizontal";
    lua(std::string("list = ") + (filmed ? "system" : "content") + "(120, " + way + ")");
    // Notes the scroll at the moment of the wrap; by the end of the step the list may be
    // elsewhere.
    lua("function on_wrap() top = scrolled(" + way + ") end");
    if (filmed) lua("list.justFrameCount = 0 list:ResetCellNum(120)");
    PlainList plain(filmed);
    plain.resize(120);

    // Seeds 7 to 10, one for each pair of parameters. The engine's numbers are fixed by the
    // standard, so a failing step comes again.
    std::mt19937 random(7 + 2 * filmed + upright);
    const auto below = [&](int end) { return int(random() % unsigned(end)); };
    const auto call = [&](const std::string& name, auto... arguments) {
        std::string text;
        ((text += (text.empty() ? "" : ", ") + std::to_string(arguments)), ...);
        lua("list:" + name + "(" + text + ")");
    };
    std::optional<float> finger;
    // Reads `finger`, so it may be called only while one is down.
    const auto at = [&, upright = upright] {
        return upright ? Vector2(0, *finger) : Vector2(*finger, 0);
    };
    long calls = 0;

    for (int step = 0; step < 700; ++step) {
        // Up to two past the end and the end itself are drawn as well, to see that both sides
        // ignore them. The first step gives no order and just lets the list open.
        const int index = below(plain.count() + 3), what = step == 0 ? -1 : below(40);
        if (what == 0) {
            // Seven times in eight 60 to 159 cells, otherwise none, one or two.
            const int count = below(8) ? 60 + below(100) : below(3);
            call("ResetCellNum", count), plain.resize(count);
        } else if (what == 1 && !(plain.docks && index == plain.first_visible)) {
            call("DeleteCell", index), plain.erase(index);
        } else if (what >= 2 && what < 7) {
            // One length in five is 400 to 999, longer than the view, which leaves pages where no
            // cell begins.
            const int length = below(5) ? 10 + below(120) : 400 + below(600);
            call(upright ? "SetCellHeight" : "SetCellWidth", index, length);
            plain.set_length(index, length);
        } else if (what == 7) {
            call("UpdateAll"), plain.refresh();
        } else if (what == 8) {
            call("UpdateCellIndex", index);
            if (index < plain.count()) plain.at(index).stale = true;
        } else if (what == 9 || what == 10) {
            lua("list:MoveTo(" + std::to_string(index) + (what == 9 ? ", true)" : ", false)"));
        } else if (what == 11 && !filmed) {
            plain.docks = below(2), plain.gives_back = below(6);
            lua(std::string("list.autoDock, list.isGiveBack = ") +
                (plain.docks ? "true" : "false") + (plain.gives_back ? ", true" : ", false"));
        }

        if (!finger && what > 36) {
            finger = float(below(200) - 100), press(at());
        } else if (finger && what > 32) {
            // The place is read before `finger` is emptied.
            lift(at()), finger.reset();
        } else if (finger) {
            finger = std::clamp(*finger + float(below(200) - 100), -340.0f, 340.0f), move(at());
        } else {
            frame();
        }

        std::string real;
        std::istringstream words(heard());
        for (std::string word; words >> word;) {
            // Built in the form of `PlainList::tell`, so the two strings can be compared as they
            // are.
            if (word[0] == '+' || word[0] == '-') real += word + " ", ++calls;
            if (word != "wrap") continue;
            const double top = std::stod(lua("top"));
            // The model deals out copies only when the real list says that it has; until then it
            // just gathers orders.
            filmed ? plain.wrap_on_stage(top) : plain.wrap_in_panel(top);
        }
        // Stops at the first difference, since after it the copies would be dealt differently in
        // each later step.
        ASSERT_EQ(real, std::exchange(plain.told, "")) << "in step " << step;
    }
    // Guards against a walk that agrees because hardly anything happened.
    EXPECT_GT(calls, 1000);
    EXPECT_THAT(errors(), testing::IsEmpty());
}

INSTANTIATE_TEST_SUITE_P(Lists, PlainWalk, testing::Combine(testing::Bool(), testing::Bool()));

}  // namespace
}  // namespace client
