// Writes script packages, the files that the client's scripts are read from.
//
//     script_packer [--sign=KEY --version=12] FOLDER PACKAGE [KEY_FILE]
//
// packs every file of a folder, named as the client asks for it: "game/bag.lua" becomes
// "lua_source/game/bag.lua". Equal folders give equal packages. The client must be given the same
// key file; without one, both use the library's seed.
//
// A package for clients with a release key has to be signed (`release_signer/release_signer.h`),
// with the version that updates list it with, and to keep its name.
#pragma once

#include <cstdint>
#include <filesystem>
#include <map>
#include <string>
#include <vector>

namespace tools {

// What goes into a package: texts or compiled chunks by their path inside.
using Scripts = std::map<std::string, std::string>;

Scripts scripts_in(const std::filesystem::path& folder);

// The package's bytes. Throws `std::length_error` when it can't hold that much.
std::vector<std::uint8_t> pack_scripts(const Scripts& scripts, std::uint32_t seed);

}  // namespace tools
