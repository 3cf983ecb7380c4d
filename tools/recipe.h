// A recipe is a small JSON file in a folder, from which a writer makes bundles: "atlas.json" among
// pictures, for one. `game_writer` has the table of them, and each writer is a command too.
#pragma once

#include <filesystem>
#include <map>
#include <string>
#include <string_view>
#include <vector>

#include "tools/bundle_writer/bundle_writer.h"

namespace tools {

// Contents by file name.
using FolderFiles = std::map<std::string, std::string>;

struct Recipe {
    std::string_view file;

    // The bundles by name, without ending; `name` is the folder's. Equal sources give equal
    // bundles. Throws `std::runtime_error` that names the file which is wrong. Where a bundle's
    // only file has no name, that file is stored in the bundle's place.
    std::map<std::string, BundleFiles> (*write)(const std::string& name, const FolderFiles& folder);

    // Only for writers that read files outside the folder: which these are.
    std::vector<std::filesystem::path> (*outside)(const FolderFiles& folder) = nullptr;

    // Only where people should compare what was made with what they meant: "1.80 m high".
    std::string (*about)(const std::map<std::string, BundleFiles>& bundles) = nullptr;
};

// The bundles' bytes by name. With a `kept` file, they stay there for the next call, which makes
// them again only if the sources or this program have changed. When it makes some, the console
// hears what there is to say `about` them.
FolderFiles follow_recipe(const Recipe& recipe, const std::string& name, const FolderFiles& folder,
                          const std::filesystem::path& kept = {});

// A writer's `main`: COMMAND FOLDER OUT writes the folder's bundles into OUT, or nothing at all.
int recipe_command(const Recipe& recipe, int argc, char** argv);

}  // namespace tools
