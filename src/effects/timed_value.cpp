/*
 * Keeps the time of a run and ends it: `begin` sets it to 0, `update` moves it on by the chosen
 * clock and asks `show` whether to continue.
 */
#include "effects/timed_value.h"

#include <cmath>

#include "engine/application/time.h"
#include "engine/finite.h"
#include "engine/object/describe.h"
#include "ui/framework/panels/screen_cover.h"

namespace client {

void TimedValue::begin(engine::LuaFunction done) {
    elapsed_ = 0;
    done_ = std::move(done);
    set_enabled(true);
}

float TimedValue::next_time() const {
    switch (clock_) {
        case Clock::kGame:
            return elapsed_ + engine::Time::delta();
        case Clock::kUnscaled:
            return elapsed_ + engine::Time::unscaled_delta();
        default:
            return elapsed_ + 1;
    }
}

void TimedValue::update() {
    // The new time is worked out before the old one is replaced: on the frame clock, 4 gives a
    // moment of 4 and 5.
    const float before = std::exchange(elapsed_, next_time());
    if (show({before, elapsed_})) return;
    // Taken out first, so that a callback set by a new `begin` isn't lost when this run ends.
    const engine::LuaFunction done = std::exchange(done_, nullptr);
    conclude();
    set_enabled(false);
    done.call();
}

float TimedValue::share(float time, float duration) { return share_of_phase(time, duration); }

float TimedValue::blink(float from, float to, float seconds) {
    // The sine's negative half is cut off, so the blink rises and falls for about 3.14 seconds and
    // then rests at `from` as long: at 4 seconds the sine is about -0.76, which counts as 0.
    return std::lerp(from, to, engine::clamp01(std::sin(seconds)));
}

void TimedValue::describe(engine::Describe<TimedValue>& c) { c.base<Component>(); }

}  // namespace client
