/*
 * Keeps the game's time and the fixed steps that follow it. `next_frame` reads the clock and moves
 * the time on; `next_fixed_step` is then called until it returns false, each true moving
 * `fixed_now_` one step closer to `now_`. During those steps `delta_` is the step's length, and
 * the last call puts the frame's own back.
 */
#include "engine/application/time.h"

#include <algorithm>
#include <chrono>
#include <utility>

#include "engine/application/awake_time.h"
#include "engine/object/describe.h"

namespace engine {
namespace {

double machine_clock() {
    const auto since = std::chrono::steady_clock::now().time_since_epoch();
    return std::chrono::duration<double>(since).count();
}

std::function<double()> clock = machine_clock;
double start = machine_clock();
const Reset reset{clock, [] { start = machine_clock(); }};

// After a long pause only so many fixed steps are made up for.
constexpr int kMostFixedSteps = 20;

}  // namespace

std::uint32_t Time::frame_ = 0;
float Time::delta_ = 0;
float Time::unscaled_delta_ = 0;
float Time::frame_delta_ = 0;
float Time::scale_ = 1;
float Time::fixed_step_ = 0.02f;
double Time::now_ = 0;
double Time::unscaled_now_ = 0;
double Time::fixed_now_ = 0;
const Reset Time::reset_{frame_,      delta_, unscaled_delta_, frame_delta_, scale_,
                         fixed_step_, now_,   unscaled_now_,   fixed_now_};

double Time::real() { return clock() - start; }

// Beyond these limits a fixed step would be lost in the rounding of the time, and never end.
void Time::set_scale(float scale) { scale_ = scale > 0 ? std::min(scale, 100.0f) : 0; }

void Time::set_fixed_step(float seconds) {
    // Written this way round, the test turns away NaN as well as zero and less.
    if (!(seconds > 0)) return;
    seconds = std::clamp(seconds, 0.0001f, 10.0f);
    // Only a real change drops the steps still due; setting the same length again leaves them.
    if (std::exchange(fixed_step_, seconds) != seconds) fixed_now_ = now_;
}

void Time::set_clock(std::function<double()> source) {
    // Real time runs on across a change of clock: with 5 s passed and a new clock at 100, `start`
    // becomes 95. Before the first frame it begins at zero.
    const double passed = frame_ == 0 ? 0 : real();
    clock = source ? std::move(source) : machine_clock;
    start = clock() - passed;
}

void Time::next_frame() {
    ++frame_;
    const double time = real();
    unscaled_delta_ = static_cast<float>(time - unscaled_now_);
    unscaled_now_ = time;
    delta_ = frame_delta_ = static_cast<float>(AwakeTime::next_frame(time)) * scale_;
    now_ += delta_;
    // At a step of 0.02 s this lies 0.4 s back. After a frame of 1 s about 20 steps are made
    // instead of 50, and the rest are dropped.
    const double earliest = now_ - double{fixed_step_} * kMostFixedSteps;
    if (fixed_now_ < earliest) fixed_now_ = earliest;
}

bool Time::next_fixed_step() {
    // From `fixed_now_` 0 with a step of 0.02 and `now_` at 0.05, two steps are due; the remaining
    // 0.01 s counts towards the next frame.
    const bool due = fixed_now_ + fixed_step_ <= now_;
    if (due) fixed_now_ += fixed_step_;
    delta_ = due ? fixed_step_ : frame_delta_;
    return due;
}

void Time::describe(Describe<Time>& c) {
    c.property<&Time::frame>("frame")
        .property<&Time::delta>("delta")
        .property<&Time::unscaled_delta>("unscaledDelta")
        .property<&Time::now>("now")
        .property<&Time::unscaled_now>("unscaledNow")
        .property<&Time::real>("real")
        .property<&Time::scale, &Time::set_scale>("scale")
        .property<&Time::fixed_step, &Time::set_fixed_step>("fixedStep");
}

}  // namespace engine
