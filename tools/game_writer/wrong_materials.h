// What is wrong with the materials that the client shows as they come, in maps and effects: one
// without a shader stays invisible, and one whose texture is no WebP or has a name that its shader
// doesn't know stays white.
#pragma once

#include <map>
#include <string>
#include <vector>

#include "engine/content/content_check.h"

namespace tools {

// Of all the game's bundles, by their paths.
std::vector<engine::ContentFault> wrong_materials(
    const std::map<std::string, engine::BundleFile>& bundles);

}  // namespace tools
