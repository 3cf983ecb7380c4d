// What large downloads leave beside their places when they are broken off. Whoever asks for the
// file again goes on with it, or writes over it. But a release may change or drop the file, or it
// belongs to a map where the player never goes again.
#pragma once

#include <string>

namespace client {

// Removes all of that below a folder, once an update is whole. What this run has been at stays: the
// game that was updated as it ran goes on with it.
void drop_leftovers(const std::string& folder);

}  // namespace client
