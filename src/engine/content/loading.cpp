/*
 * Shares out main-thread time for making content. `spend` repeats a piece of work and adds up its
 * duration in `spent`, which goes on across calls within a frame and starts anew with the next.
 */
#include "engine/content/loading.h"

#include <algorithm>
#include <chrono>
#include <utility>

#include "engine/application/time.h"
#include "engine/reset.h"

namespace engine {
namespace {

using Clock = std::chrono::steady_clock;

std::uint32_t frame = 0;
Clock::duration spent{};  // in that frame

const Reset reset{Loading::time_slice, Loading::priority, Loading::buffer_size, frame, spent};

}  // namespace

std::string_view Loading::priority_name() {
    switch (priority) {
        case Priority::kLow:
            return "Low";
        case Priority::kBelowNormal:
            return "BelowNormal";
        case Priority::kHigh:
            return "High";
        default:
            return "Normal";
    }
}

bool Loading::spend(const std::function<bool()>& piece) {
    // `exchange` stores the current frame and gives back the former one, so the sum is cleared at
    // the first call of a frame.
    if (std::exchange(frame, Time::frame()) != Time::frame()) spent = {};
    while (spent < std::chrono::milliseconds(std::max(time_slice, 1))) {
        const auto begun = Clock::now();
        const bool more = piece();
        // A piece is never cut short: with a slice of 4 ms and 3 spent, a piece of 10 still runs,
        // and then nothing more does in this frame.
        spent += Clock::now() - begun;
        if (!more) return true;
    }
    return false;
}

}  // namespace engine
