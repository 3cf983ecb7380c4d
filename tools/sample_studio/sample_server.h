// The sample's game server, as one visitor meets it: it greets them when they join, and repeats
// what they say in the chat, under their name.
#pragma once

#include "tools/studio_service/game_server.h"

namespace tools {

// Returns when the visitor has gone.
void serve_visitor(GamePeer visitor);

}  // namespace tools
