// Reads the bundles of a game as the client will, so that its authors hear of each misspelt name
// from the writer, and not from a map that stays black.
//
//     client::add_all_classes();   // once, before the first call
//     for (const Lack& lack : wrong_content(game)) ...
//     // bundles/map/glade/meadow.material.json: no picture "medow"; there is "meadow"
//
// `engine/content/content_check.h` looks for all that content refers to by itself. Other names are
// known to single components only, such as the atlas of a sprite; those are listed here.
//
// This needs the client's classes, so only programs that link the client can call it.
#pragma once

#include <vector>

#include "tools/game_writer/game_writer.h"

namespace tools {

std::vector<Lack> wrong_content(const MadeGame& game);

}  // namespace tools
