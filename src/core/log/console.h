// Errors for whoever sits at the console. `VLog` writes where the game's settings say, and nowhere
// when those are missing or wrong: just when one needs to hear of it.
#pragma once

#include <atomic>

namespace client {

// Errors reach the engine's console whatever the log's switches are. Any thread.
inline std::atomic<bool> errors_to_console = false;

}  // namespace client
