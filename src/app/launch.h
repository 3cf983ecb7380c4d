// `Launch`: what stands between the driver and whoever starts the client, beside the first scene.
//
//     Launch::without_update = true;
//     Launch::failed.add([] { ... });      // nothing will be played
//
// On a phone the player sees the loading screen stand, and can try again. A program without a
// screen has nobody to wait for. Main thread.
#pragma once

#include <string_view>

#include "engine/application/event.h"

namespace client {

struct Launch {
    // No service is asked for updates, as in a store's review, whatever the game's settings say.
    static inline bool without_update = false;

    // The game's scripts haven't started as they should. `fail` logs why, and raises the event.
    static inline engine::Event<> failed;
    static void fail(std::string_view why);
};

}  // namespace client
