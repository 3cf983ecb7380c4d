// `TimedValue`: the base of components that drive a value over time and then switch themselves off:
// blinks, fades, tweens. Each names its clock, and says in `show` what a moment looks like:
//
//     Fade::Fade() : TimedValue(Clock::kGame) {}
//     bool Fade::show(Moment time) {
//         material_->set(kAlpha, 1 - share(time.now, duration_));
//         return time.now < duration_;
//     }
//
// After the last moment comes `conclude`, then it is switched off, and only then is the script
// called back: so that may begin the next run, with a callback of its own. Switching it off from
// outside only holds its time.
#pragma once

#include "engine/lua/values.h"
#include "engine/scene/component.h"

namespace client {

class TimedValue : public engine::Component {
public:
    void update() final;

    static void describe(engine::Describe<TimedValue>& c);

protected:
    enum class Clock {
        kGame,      // seconds, scaled
        kUnscaled,  // seconds
        kFrames,    // one for each
    };
    // The time since the run began, without this frame's and with it.
    struct Moment {
        float before, now;
    };

    explicit TimedValue(Clock clock) : clock_(clock) {}

    // Switches it on, at time 0. The callback of a run that was still going is never called.
    void begin(engine::LuaFunction done = nullptr);
    void drop_callback() { done_ = nullptr; }

    // Once a frame. False when the run is over.
    virtual bool show(Moment time) = 0;
    // Leaves the look that is to stay after a run that `show` has ended.
    virtual void conclude() {}

    // How far a duration is at that time, from 0 to 1. One of 0 or less is over at once.
    static float share(float time, float duration);
    // A blink's intensity. It follows the sine of the seconds, however long the blink lasts.
    static float blink(float from, float to, float seconds);

    float elapsed_ = 0;

private:
    float next_time() const;

    Clock clock_;
    engine::LuaFunction done_;
};

}  // namespace client
