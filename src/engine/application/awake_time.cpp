#include "engine/application/awake_time.h"

#include <algorithm>
#include <optional>
#include <utility>

#include "engine/application/time.h"
#include "engine/reset.h"

namespace engine {
namespace {

// Of frames in the background, as in a minimised window: scripts divide by their time.
constexpr double kShortestFrame = 0.0001;

double awake_until_frame = 0;
double asleep = 0;                   // seconds, until the game last woke
std::optional<double> asleep_since;  // by the clock, while it is in the background
const Reset reset{awake_until_frame, asleep, asleep_since};

}  // namespace

double AwakeTime::now() { return awake_until_frame; }

void AwakeTime::pause(bool to_background) {
    const double clock = Time::real();
    if (asleep_since) asleep += clock - *asleep_since;
    asleep_since = to_background ? std::optional(clock) : std::nullopt;
}

double AwakeTime::next_frame(double clock) {
    const double awake = asleep_since.value_or(clock) - asleep;
    const double passed = awake - std::exchange(awake_until_frame, awake);
    return asleep_since ? std::max(passed, kShortestFrame) : passed;
}

}  // namespace engine
