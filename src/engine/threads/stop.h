// A flag that tells work on other threads to end soon.
//
//     StopSource source;                                   // the owner's
//     StopToken stop = source.get_token();                 // goes with the work
//     const StopCallback wake(stop, [] { ... });           // for work that sleeps
//     while (!stop.stop_requested()) ...
//     source.request_stop();                               // for good; a new source begins anew
//
// All of it may be used from any thread. The names are those of the standard's <stop_token>, which
// the phone's library lacks.
#pragma once

#include <functional>
#include <memory>

namespace engine {

struct StopState;

// One that came from no source never stops.
class StopToken {
public:
    bool stop_requested() const;

private:
    friend class StopSource;
    friend class StopCallback;
    std::shared_ptr<StopState> state_;
};

class StopSource {
public:
    StopSource();

    void request_stop();
    bool stop_requested() const { return token_.stop_requested(); }
    StopToken get_token() const { return token_; }

private:
    StopToken token_;
};

// While it lives, a stop calls `wake` once, on the thread that asks for it; one that was asked for
// earlier does so at once. Its end waits for that call: so `wake` makes and ends no callback, and
// a lock that `wake` takes isn't held while this is made or ends.
class StopCallback {
public:
    StopCallback(StopToken token, std::function<void()> wake);
    ~StopCallback();
    StopCallback(const StopCallback&) = delete;
    StopCallback& operator=(const StopCallback&) = delete;

private:
    const std::shared_ptr<StopState> state_;
    const std::function<void()> wake_;
};

}  // namespace engine
