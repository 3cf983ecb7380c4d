/*
 * Gives the engine a time of its own, which grows by one step at each overlay event and by
 * whatever is skipped.
 */
#include "app/desktop/frame_clock.h"

#include "engine/application/time.h"
#include "engine/scene/frame.h"

namespace client {
namespace {

double step = 0, now = 0;

}  // namespace

void FrameClock::set(double seconds_a_frame) {
    step = seconds_a_frame;
    // The static's initializer runs once, so later calls change only the step; a second listener
    // would advance the time twice a frame.
    [[maybe_unused]] static const int listener = [] {
        engine::Time::set_clock([] { return now; });
        return engine::Frame::overlay.add([] { now += step; });
    }();
}

void FrameClock::skip(double seconds) { now += seconds; }

}  // namespace client
