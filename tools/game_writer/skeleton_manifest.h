// The manifest "kelvo/kelvo.xxx", by which the client loads 2D skeletal animations: it lists the
// bundles of that folder, and for each those that its JSON files refer to, in or outside the
// folder.
#pragma once

#include <map>
#include <string>

#include "tools/bundle_writer/bundle_writer.h"

namespace tools {

// Adds it to a game's bundles, which are keyed by their paths, if that folder has any. Throws
// `std::runtime_error` for a file that is no JSON, or refers to a bundle that there isn't.
void add_skeleton_manifest(std::map<std::string, BundleFiles>& bundles);

}  // namespace tools
