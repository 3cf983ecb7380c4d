// `Loading`: how much of a frame content that arrives in the background may take.
//
//     Loading::time_slice = 33;                  // behind a loading screen
//     if (Loading::spend([&] { return make_one_more(); })) all_is_made();
//
// Files are read on other threads, but assets and scenes are made on the main one. All of that
// together keeps to the time slice, but for the one piece that was begun within it.
#pragma once

#include <functional>
#include <string_view>

namespace engine {

struct Loading {
    enum class Priority : int { kLow = 0, kBelowNormal = 1, kNormal = 2, kHigh = 4 };

    static inline int time_slice = 4;  // milliseconds of each frame; counts as 1 at least

    // These two are only kept: the readers run as all threads do, and need no buffer.
    static inline Priority priority = Priority::kNormal;
    static inline int buffer_size = 8;  // MB

    static std::string_view priority_name();

    // Calls `piece` until it answers that there is no more to do, which gives true, or until this
    // frame's time is used up.
    static bool spend(const std::function<bool()>& piece);
};

}  // namespace engine
