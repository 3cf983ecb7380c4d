// `Fingers`: for a back end, whose system numbers its touches as it likes. Each reaches `Input`
// under the lowest number from 0 that is free when it begins, and with its count of taps: one more
// than the last one's when it follows that one closely in time and place.
#pragma once

#include <cstdint>
#include <optional>
#include <vector>

#include "engine/application/input.h"

namespace engine {

class Fingers {
public:
    void touch(std::int64_t id, TouchPhase phase, Vector2 position, float pressure, double seconds);
    void forget() { *this = {}; }  // with `Input::let_go`

private:
    struct Finger {
        std::int64_t id;
        Vector2 began_at;
        int taps;
    };
    std::vector<std::optional<Finger>> down_;  // by number
    std::optional<Finger> last_tap_;
    double last_tap_time_ = 0;
};

}  // namespace engine
