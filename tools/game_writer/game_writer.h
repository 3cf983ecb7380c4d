// Writes a whole game as it is installed, out of folders that people work in.
//
//     game_writer [--keep=FOLDER] [--small] PACKAGE VERSION SOURCE ...
//
// Later sources lie over earlier ones. Each has at least one of three folders:
//
//     scripts/          all of them become the package "game.pak"
//     bundles/          every folder that holds files becomes a bundle: "world/shrine/" is
//                       "world/shrine.kessab"
//     package/          files that are taken as they are, and folders named "….kessab", which
//                       become bundles in their place
//
// Beside them, `include/` holds texts that the shaders of all bundles can include
// (`bundle_writer/shader_sources.h`). The bundles of "kelvo/" and those of each map get a manifest
// (`manifests.h`).
//
// The package holds every file of that version, and is marked so. With `--small` it lacks those
// that the sources' "later.json" names, by how their paths below "bundles/" begin: the client gets
// them while the game is played. Equal sources give equal files. The command says what the game
// lacks and what its content names wrongly (`wrong_content.h`), all at once, and then writes none.
//
// A bundle's folder that holds a recipe (`tools/recipe.h`) goes through that recipe's writer, whose
// bundles stand in its place. With `--keep` they also stay in that folder, and are made again only
// when their sources change. A finished sound or bundle of a later source wins over a recipe.
#pragma once

#include <filesystem>
#include <map>
#include <set>
#include <span>
#include <string>

#include "tools/game_writer/game_check.h"

namespace tools {

// Contents by the path that the client knows them by, such as "/scriptspak/android/game.pak".
using GameFiles = std::map<std::string, std::string>;

// What is in those three folders, for `what_game_lacks`.
SourceFiles source_files(std::span<const std::filesystem::path> sources);

struct MadeGame {
    GameFiles files;
    std::map<std::string, std::string> sources;  // of bundles that are no folder: recipe or file
    std::map<std::string, std::string> unmade;   // the names of bundles that couldn't be made
    std::vector<Lack> lacks;  // why something couldn't be made, and what nobody reads
};

MadeGame make_game(std::span<const std::filesystem::path> sources,
                   const std::filesystem::path& kept = {});

// The source of one of its bundles: "bundles/gui/UI/bag" for
// "/assetbundle/android/gui/UI/bag.kessab".
std::string folder_of_bundle(const std::string& path);

// The paths of those files that a small package lacks. Throws `std::runtime_error` for a name that
// fits none, and for what the client loads at once, with no way to wait.
std::set<std::string> files_for_later(const GameFiles& game,
                                      std::span<const std::filesystem::path> sources);

// Into a folder that is missing or empty, or in place of a package that was written so. Throws, and
// changes nothing, when the folder holds any other file.
void install_game(const GameFiles& files, int version, const std::filesystem::path& package,
                  const std::set<std::string>& later = {});

// The files of a package that was written so, its version, and the paths of those that it lacks.
GameFiles installed_game(const std::filesystem::path& package);
int installed_version(const std::filesystem::path& package);
std::set<std::string> missing_files(const std::filesystem::path& package);

}  // namespace tools
