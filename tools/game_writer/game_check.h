// Reads a game's sources as the client will, so that its authors hear of a gap from the writer, and
// not from a screen that stands still. `docs/scripting.md` says what a game must have.
#pragma once

#include <cstdint>
#include <map>
#include <string>
#include <vector>

namespace tools {

// Contents by their path in the sources: "scripts/main.lua".
using SourceFiles = std::map<std::string, std::string>;

struct Lack {
    bool stops;  // the game can't be played so
    std::string text;
};

// Missing files, paths that differ in capitals alone, scripts that don't compile, the package's
// JSON files that are none, functions of which no script has the name, services that are asked
// without https, and sounds that can't be played. Runs the settings.
std::vector<Lack> what_game_lacks(const SourceFiles& files);

// The seed that the client will open script packages with: that of the key file which its settings
// name as "lua_key_path", else the library's. Runs the settings. Throws `std::runtime_error` when
// those for debugging and those for release lead to different seeds.
std::uint32_t script_seed(const SourceFiles& files);

}  // namespace tools
