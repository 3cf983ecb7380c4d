/*
 * Gives the system's touch ids small numbers and counts taps. A finger's place in `down_` is its
 * number, and a place that was left is taken again by the next touch. `last_tap_` carries the
 * count from a finger that ended near where it began over to the next one that begins.
 */
#include "engine/application/fingers.h"

#include <algorithm>

#include "engine/application/device.h"

namespace engine {
namespace {

constexpr double kLongestPause = 0.3;  // seconds between two taps
constexpr float kReach = 0.25f;        // inches

// At a density of 160 this is 40 pixels.
bool close_by(Vector2 a, Vector2 b) { return distance(a, b) <= kReach * Screen::density; }

}  // namespace

void Fingers::touch(std::int64_t id, TouchPhase phase, Vector2 position, float pressure,
                    double seconds) {
    auto finger = std::find_if(down_.begin(), down_.end(),
                               [&](const auto& each) { return each && each->id == id; });
    if (finger == down_.end()) {
        if (phase != TouchPhase::kBegan) return;
        finger = std::find(down_.begin(), down_.end(), std::nullopt);
        // No gap between the fingers that are down, so the list grows by one.
        if (finger == down_.end()) finger = down_.emplace(finger);
        const bool again = last_tap_ && seconds - last_tap_time_ <= kLongestPause &&
                           close_by(position, last_tap_->began_at);
        *finger = Finger{id, position, again ? last_tap_->taps + 1 : 1};
        // Used up by whatever begins next: a touch elsewhere in between starts the count at 1
        // again.
        last_tap_.reset();
    }
    Input::touch(int(finger - down_.begin()), phase, position, (*finger)->taps, pressure);
    if (phase == TouchPhase::kEnded && close_by(position, (*finger)->began_at)) {
        last_tap_ = *finger;
        last_tap_time_ = seconds;
    }
    // Last, because the number and the count above are still read from this place.
    if (phase == TouchPhase::kEnded || phase == TouchPhase::kCanceled) finger->reset();
}

}  // namespace engine
