// `Inbox`: what other threads leave for one that looks into it now and then.
//
//     Inbox<std::string> lines;
//     lines.put("a line");                                  // any thread
//     for (const std::string& line : lines.take()) ...      // all, in the order in which they came
//
// An empty one costs hardly anything to look into, so that may be done in every frame.
#pragma once

#include <atomic>
#include <mutex>
#include <utility>
#include <vector>

namespace engine {

template <typename T>
class Inbox {
public:
    void put(T thing) {
        const std::lock_guard guard(lock_);
        things_.push_back(std::move(thing));
        any_ = true;
    }

    std::vector<T> take() {
        if (!any_) return {};
        const std::lock_guard guard(lock_);
        any_ = false;
        return std::exchange(things_, {});
    }

private:
    std::mutex lock_;
    std::vector<T> things_;
    std::atomic<bool> any_ = false;
};

}  // namespace engine
