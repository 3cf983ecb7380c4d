// `SdlGamepads`: tells the engine's `Input` of game controllers, also of those that are plugged in
// later, and lends them to `Vibrator`. All of them work the same buttons and sticks.
//
//     buttons  4 to 7     the cross: up, right, down, left
//              8 to 11    shoulders, then triggers; the left one first
//              12 to 15   the face: top, right, bottom, left
//     axes     "LeftStickX", "LeftStickY", "RightStickX", "RightStickY": -1 to 1, up is 1
#pragma once

#include <cstdint>
#include <vector>

union SDL_Event;

namespace client {

class SdlGamepads {
public:
    static constexpr float kDeadZone = 0.15f;

    SdlGamepads();
    ~SdlGamepads();
    SdlGamepads(const SdlGamepads&) = delete;
    SdlGamepads& operator=(const SdlGamepads&) = delete;

    void tell(const SDL_Event& event);

private:
    void plug_in(int device);
    void unplug(std::int32_t id);
    bool shake(int milliseconds) const;

    std::vector<std::int32_t> open_;  // by SDL's ids
};

}  // namespace client
