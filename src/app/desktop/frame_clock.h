// `FrameClock`: lets the game believe that each frame takes so many seconds, however long it does.
// Without it, the machine's clock goes. Main thread.
//
//     FrameClock::set(0.1);
#pragma once

namespace client {

struct FrameClock {
    static void set(double seconds_a_frame);  // may change at any time
};

}  // namespace client
