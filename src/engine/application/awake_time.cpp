#include "engine/application/awake_time.h"

#include <utility>

#include "engine/application/time.h"
#include "engine/reset.h"

namespace engine {
namespace {

double until_frame = 0, until_pause = 0;
double woken_at = 0;  // by the clock
bool is_paused = false;
const Reset reset{until_frame, until_pause, woken_at, is_paused};

double until(double clock) { return until_pause + (is_paused ? 0 : clock - woken_at); }

}  // namespace

double AwakeTime::now() { return until_frame; }

void AwakeTime::pause(bool to_background) {
    const double clock = Time::real();
    until_pause = until(clock);
    woken_at = clock;
    is_paused = to_background;
}

double AwakeTime::next_frame(double clock) {
    const double before = std::exchange(until_frame, until(clock));
    return until_frame - before;
}

}  // namespace engine
