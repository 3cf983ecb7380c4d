// `AsyncOperation`: the base of loads and other work that takes some frames.
//
//     const auto opening = Bundle::open_async(path);
//     co_await opening;                                  // in a routine; others look at `done`
//     use(opening->bundle());
//
// It comes to its end on the main thread, at the beginning of a frame or within the call that
// began it.
#pragma once

namespace engine {

class AsyncOperation {
public:
    AsyncOperation() = default;
    AsyncOperation(const AsyncOperation&) = delete;
    AsyncOperation& operator=(const AsyncOperation&) = delete;
    virtual ~AsyncOperation() = default;

    bool done() const { return done_; }

protected:
    void complete() { done_ = true; }

private:
    bool done_ = false;
};

}  // namespace engine
