/*
 * Keeps finished spans summed in `counted_` and the beginning of the open one in `since_`, which
 * is set only while the watch runs.
 */
#include "engine/application/stopwatch.h"

#include "engine/object/describe.h"

namespace engine {

void Stopwatch::start() {
    if (!since_) since_ = Clock::now();
}

void Stopwatch::stop() {
    // Must come before `since_` is cleared, or the open span would be lost. On a stopped watch it
    // changes nothing.
    counted_ = elapsed();
    since_.reset();
}

Stopwatch::Clock::duration Stopwatch::elapsed() const {
    // With 30 ms counted and a start 12 ms ago this gives 42 ms.
    return since_ ? counted_ + (Clock::now() - *since_) : counted_;
}

double Stopwatch::milliseconds() const {
    return std::chrono::duration<double, std::milli>(elapsed()).count();
}

void Stopwatch::describe(Describe<Stopwatch>& c) {
    c.constructor<>()
        .function<[] {
            Stopwatch watch;
            watch.start();
            return watch;
        }>("StartNew")
        .function<&Stopwatch::start>("Start")
        .function<&Stopwatch::stop>("Stop")
        .function<&Stopwatch::reset>("Reset")
        .function<[](Stopwatch& watch) {
            watch.reset();
            watch.start();
        }>("Restart")
        .property<&Stopwatch::running>("running")
        .property<&Stopwatch::milliseconds>("milliseconds");
}

}  // namespace engine
