// `FrameRate`: frames a second, measured over half a second at a time.
//
//     if (rate.count(engine::Time::real())) show(rate.value);
#pragma once

namespace client {

struct FrameRate {
    static constexpr double kInterval = 0.5;

    float value = 0;
    double since = 0;  // when the interval began
    int frames = 0;    // counted in it

    // Counts a frame. True when an interval is over, and its value there.
    bool count(double now) {
        ++frames;
        if (now < since + kInterval) return false;
        value = float(frames / (now - since));
        frames = 0;
        since = now;
        return true;
    }
};

}  // namespace client
