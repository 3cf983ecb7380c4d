// Which of a game's files lie where no update can bring them to players who don't have them yet.
// For programs that link the client.
#pragma once

#include <vector>

#include "tools/game_writer/game_writer.h"

namespace tools {

std::vector<Lack> wrong_places(const GameFiles& game);

}  // namespace tools
