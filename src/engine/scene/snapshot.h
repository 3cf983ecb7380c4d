// `Snapshot`: a list of objects as it stood when the walk over it began, whatever the walk does to
// the list. Snapshots nest and share their memory, so they cost a copy of the pointers and no more.
//
//     for (Component* component : Snapshot(components_)) component->settle();
//
// Objects that end meanwhile stay in memory until the end of the frame, so visiting them is safe.
#pragma once

#include <cstddef>
#include <vector>

namespace engine {

template <typename T>
class Snapshot {
public:
    template <typename Allocator>
    explicit Snapshot(const std::vector<T*, Allocator>& list) : begin_(stack_.size()) {
        stack_.insert(stack_.end(), list.begin(), list.end());
        end_ = stack_.size();
    }
    Snapshot(const Snapshot&) = delete;
    ~Snapshot() { stack_.resize(begin_); }

    // By place, since nested snapshots may move the stack.
    struct Iterator {
        std::size_t at;
        T* operator*() const { return stack_[at]; }
        Iterator& operator++() { return ++at, *this; }
        bool operator!=(const Iterator& other) const { return at != other.at; }
    };
    Iterator begin() const { return {begin_}; }
    Iterator end() const { return {end_}; }

private:
    static inline std::vector<T*> stack_;
    std::size_t begin_, end_;
};

}  // namespace engine
