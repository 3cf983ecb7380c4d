// `AsyncOperation`: the base of loads and other work that takes some frames.
//
//     const auto opening = Bundle::open_async(path);
//     opening->on_done([=] { use(opening->bundle()); });      // or, in a routine: co_await
//     opening;
//
// It comes to its end on the main thread, at the beginning of a frame or within the call that
// began it.
#pragma once

#include <functional>
#include <utility>
#include <vector>

namespace engine {

class AsyncOperation {
public:
    AsyncOperation() = default;
    AsyncOperation(const AsyncOperation&) = delete;
    AsyncOperation& operator=(const AsyncOperation&) = delete;
    virtual ~AsyncOperation() = default;

    bool done() const { return done_; }
    float progress() const { return done_ ? 1 : progress_; }  // from 0 to 1

    // Called once; at once when it is done already.
    void on_done(std::function<void()> callback) {
        if (done_) return callback();
        callbacks_.push_back(std::move(callback));
    }

protected:
    void set_progress(float progress) { progress_ = progress; }
    void complete() {
        if (std::exchange(done_, true)) return;
        // Whoever is called may drop the operation.
        for (const auto& callback : std::exchange(callbacks_, {})) callback();
    }

private:
    bool done_ = false;
    float progress_ = 0;
    std::vector<std::function<void()>> callbacks_;
};

}  // namespace engine
