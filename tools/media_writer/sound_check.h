// Opens a game's sounds with the client's own reader: else their author hears of a wrong format
// only when the game first plays them.
//
//     for (const std::string& fault : faults_in_sounds(files)) ...
#pragma once

#include <map>
#include <string>
#include <vector>

namespace tools {

// A line for each sound in a bundle that the game can't play: which, why, and what to do. `files`
// are contents by their paths in the game's sources, "bundles/sound/ui/click/click.ogg".
std::vector<std::string> faults_in_sounds(const std::map<std::string, std::string>& files);

}  // namespace tools
