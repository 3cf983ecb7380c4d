// `Stopwatch`: measures how long something takes, by the machine's steady clock: neither the frames
// nor the game's time move it.
//
//     local watch = Diagnostics.Stopwatch.StartNew()
//     work()
//     VLog.Log("{0} ms", watch.milliseconds)
//
// It adds up the times between `start` and `stop`, and can be read while it runs.
#pragma once

#include <chrono>
#include <optional>

namespace engine {

template <typename T>
class Describe;

class Stopwatch {
public:
    void start();  // goes on counting; nothing if it runs
    void stop();
    void reset() { *this = {}; }  // stands at zero

    bool running() const { return since_.has_value(); }
    double milliseconds() const;

    static void describe(Describe<Stopwatch>& c);

private:
    using Clock = std::chrono::steady_clock;

    Clock::duration elapsed() const;

    Clock::duration counted_{};
    std::optional<Clock::time_point> since_;
};

}  // namespace engine
