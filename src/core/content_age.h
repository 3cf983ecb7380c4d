// `ContentAge`: how many updates the running game has taken in. Whatever is kept of its content
// goes by this, so that players see what is new without starting again.
//
// What nobody holds, such as a cache of pictures, is dropped once the age has changed:
//
//     ContentAge age_;
//     ...
//     if (age_.has_passed()) pictures_.clear();
//
// What is counted, shared or pooled carries the age in its key (`ContentAge::keyed("wolf")`). So
// whoever uses the old keeps all of it, whoever asks from now on gets the new, and the old expires
// by itself.
//
// Main thread.
#pragma once

#include <string>
#include <utility>

namespace client {

class ContentAge {
public:
    static int now();
    // The name itself before the first update, and another after each.
    static std::string keyed(std::string name, int age = now());
    static void begin_next();  // the driver, when an update's files are in their places

    // Whether an update came since this was last asked, or since this began.
    bool has_passed() { return std::exchange(seen_, now()) != now(); }

private:
    int seen_ = now();
};

}  // namespace client
