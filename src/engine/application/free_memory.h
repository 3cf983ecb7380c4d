// Gives the system what the game has freed. The heap would keep that for later, and the system ends
// games by what they keep. It may take some hundredths of a second. Any thread.
#pragma once

namespace engine {

void give_free_memory_back();

}  // namespace engine
