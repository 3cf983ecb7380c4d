// `Time`: the frame's clock. All values but `real` stand still while a frame runs.
//
//     angle += speed * Time::delta();
//
// `scale` slows or speeds up everything that goes by `delta` and `now`: 0 stops it. Time in the
// background has no part in these two (`awake_time.h`), though a frame there takes 0.1 ms: scripts
// divide by `delta`. Tests set the clock, and with it the whole frame:
//
//     double seconds = 0;
//     Time::set_clock([&] { return seconds; });
//     seconds += 0.1; Frame::run();
#pragma once

#include <cstdint>
#include <functional>

#include "engine/reset.h"

namespace engine {

template <typename T>
class Describe;

class Time {
public:
    static std::uint32_t frame() { return frame_; }  // 0 before the first

    // Seconds since the last frame; within a fixed step, the length of that step.
    static float delta() { return delta_; }
    static float unscaled_delta() { return unscaled_delta_; }

    // Seconds since the start, up to this frame.
    static double now() { return now_; }
    static double unscaled_now() { return unscaled_now_; }

    // Seconds since the start, up to this very moment.
    static double real();

    static float scale() { return scale_; }
    static void set_scale(float scale);  // kept from 0 to 100
    static float fixed_step() { return fixed_step_; }
    static void set_fixed_step(float seconds);  // 0.0001 to 10; the next comes that long from now

    // Where `real` reads its seconds from; without one, the machine's clock. Time goes on from
    // where it was; before the first frame, from 0.
    static void set_clock(std::function<double()> clock);

    static void describe(Describe<Time>& c);

private:
    friend class Frame;

    static void next_frame();
    // True as long as a fixed step is due; its time then counts as `delta`, until this gives false.
    static bool next_fixed_step();

    static std::uint32_t frame_;
    static float delta_, unscaled_delta_, frame_delta_, scale_, fixed_step_;
    static double now_, unscaled_now_, fixed_now_;
    static const Reset reset_;
};

}  // namespace engine
