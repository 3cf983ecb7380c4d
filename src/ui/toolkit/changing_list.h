// `ChangingList`: an ordered list of objects that may change while it is walked.
//
//     ChangingList<UITweener> tweens{&UITweener::place_};      // ListPlace place_;
//     tweens.add(this);                                        // and `remove`, before it ends
//     tweens.walk([](UITweener& tween) { tween.UpdateSelf(); });
//
// Each member keeps its own place, so joining and leaving cost the same however long the list is.
// Who leaves isn't visited any more, and the others keep their order. Walks may be nested. A
// `ListPlace` serves one list at a time, and the list never owns its members.
#pragma once

#include <algorithm>
#include <cstddef>
#include <cstdint>
#include <type_traits>
#include <utility>
#include <vector>

namespace client {

// Rises along the list, with gaps; 0 outside of it.
using ListPlace = std::uint32_t;

template <typename T>
class ChangingList {
public:
    explicit constexpr ChangingList(ListPlace T::*place) : place_(place) {}
    ChangingList(const ChangingList&) = delete;
    ChangingList& operator=(const ChangingList&) = delete;

    std::size_t size() const { return items_.size() - gaps_; }
    bool empty() const { return size() == 0; }
    bool contains(const T* item) const {
        const ListPlace place = item->*place_;
        return place != 0 && place <= items_.size() && items_[place - 1] == item;
    }

    // At the end. Both tell whether the list changed.
    bool add(T* item) {
        if (contains(item)) return false;
        if (gaps_ > items_.size() / 2) close_gaps();
        items_.push_back(item);
        item->*place_ = static_cast<ListPlace>(items_.size());
        return true;
    }
    bool remove(T* item) {
        if (!contains(item)) return false;
        items_[item->*place_ - 1] = nullptr;
        item->*place_ = 0;
        ++gaps_;
        return true;
    }

    // Visits those that are members now; who joins meanwhile waits for the next walk. A visitor
    // that returns a flag ends the walk with false.
    template <typename Visit>
    void walk(Visit visit) {
        close_gaps();
        walk_to(items_.size(), visit);
    }

    // The same, and then those who joined meanwhile: also one that left and came back.
    template <typename Visit>
    void walk_with_newcomers(Visit visit) {
        close_gaps();
        walk_to(SIZE_MAX, visit);
    }

    // The members in order, as they are now.
    std::vector<T*> members() const {
        std::vector<T*> members = items_;
        std::erase(members, nullptr);
        return members;
    }

    // By a key; stably, and quickly when only the last ones are out of order or none is. The order
    // of a list that is being walked stays: that gives false.
    template <typename Key>
    bool sort_by(Key key) {
        if (walks_ > 0) return false;
        close_gaps();
        if (items_.empty()) return true;
        std::ptrdiff_t sorted = 1;  // so many are in order
        for (auto last = key(*items_[0]); sorted < std::ssize(items_); ++sorted) {
            const auto next = key(*items_[sorted]);
            if (next < last) break;
            last = next;
        }
        if (sorted == std::ssize(items_)) return true;

        using Keyed = std::pair<std::decay_t<decltype(key(*items_[0]))>, T*>;
        std::vector<Keyed> keyed;
        keyed.reserve(items_.size());
        for (T* item : items_) keyed.emplace_back(key(*item), item);
        const auto before = [](const Keyed& a, const Keyed& b) { return a.first < b.first; };
        const auto rest = keyed.begin() + sorted;
        std::stable_sort(rest, keyed.end(), before);
        std::inplace_merge(keyed.begin(), rest, keyed.end(), before);
        std::ranges::transform(keyed, items_.begin(), &Keyed::second);
        renumber();
        return true;
    }

private:
    struct Walking {
        explicit Walking(int& count) : walks(++count) {}
        ~Walking() { --walks; }
        int& walks;
    };

    template <typename Visit>
    void walk_to(std::size_t end, Visit& visit) {
        const Walking walking(walks_);
        for (std::size_t i = 0; i < end && i < items_.size(); ++i) {
            T* const item = items_[i];
            if (!item) continue;
            if constexpr (std::is_void_v<decltype(visit(*item))>) {
                visit(*item);
            } else if (!visit(*item)) {
                return;
            }
        }
    }

    void close_gaps() {
        if (gaps_ == 0 || walks_ > 0) return;
        std::erase(items_, nullptr);
        gaps_ = 0;
        renumber();
    }

    void renumber() {
        ListPlace place = 0;
        for (T* item : items_) item->*place_ = ++place;
    }

    ListPlace T::*place_;
    std::vector<T*> items_;  // null where one left
    std::uint32_t gaps_ = 0;
    int walks_ = 0;
};

}  // namespace client
