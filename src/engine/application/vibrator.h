// `Vibrator`: shakes what the player holds, be that a phone or a gamepad. Main thread.
#pragma once

#include <functional>

namespace engine {

class Vibrator {
public:
    // For half a second. The first time that there is nothing to shake, the log says so.
    static void vibrate();

    // The back end's. False when it has nothing to shake.
    static inline std::function<bool(int milliseconds)> shake;
};

}  // namespace engine
