// `FrameClock`: lets the game believe that each frame takes so many seconds, however long it does.
// Without it, the machine's clock goes. Main thread.
//
//     FrameClock::set(0.1);
//     FrameClock::skip(3600);      the next one comes an hour later, as after a phone's sleep
#pragma once

namespace client {

struct FrameClock {
    static void set(double seconds_a_frame);  // may change at any time
    static void skip(double seconds);         // once the above was called
};

}  // namespace client
