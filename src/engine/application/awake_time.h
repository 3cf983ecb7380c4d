// `AwakeTime`: the frame's clock without the time that the game has spent in the background. Its
// own time goes by it (`Time::now`, `Time::delta`), and so do sounds and videos; all that meets the
// world outside, such as a time-out, goes by the other (`Time::unscaled_now`). Main thread.
#pragma once

namespace engine {

class AwakeTime {
public:
    static double now();  // seconds since the start, up to this frame

private:
    friend class Application;
    friend class Time;

    static void pause(bool to_background);
    // Gives the seconds since the last: in the background, 0.1 ms at least.
    static double next_frame(double clock);
};

}  // namespace engine
