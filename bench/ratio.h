// How fast something is, as a ratio to a yardstick that everybody knows, measured in the same run.
// A file `<name>_bench.cpp` in this folder adds its ratios by being there:
//
//     const bench::Group group([] {
//         Thing thing;                                        // made once, not measured
//         bench::ratio("thing against memcpy", 1.5,           // at most 1.5 times as long
//                      [&] { thing.work(); }, [&] { std::memcpy(...); });
//     });
//
// Both sides run in turns, each often enough for the clock, and their quickest turns are compared:
// what else the machine does only ever adds time. What they leave behind can be tidied up after
// each call, off the clock; then a call has to be long.
//
// Each group runs in a process of its own, so no setting of one reaches another, and none has to
// clear up more than its files. `bench/run` says how to run only one.
#pragma once

#include <functional>
#include <string>

namespace bench {

using Work = std::function<void()>;

class Group {
public:
    // Where a speed differs from one start to the next, ask for several processes: each ratio is
    // then the worst of them.
    explicit Group(Work measure, int processes = 1);
};

void ratio(const std::string& name, double limit, const Work& subject, const Work& yardstick,
           const Work& tidy = nullptr);

// What can't be measured in turns: a ratio that the group has worked out by itself.
void result(const std::string& name, double limit, double ratio);

}  // namespace bench
