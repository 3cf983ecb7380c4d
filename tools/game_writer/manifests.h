// The manifests by which the client loads a folder's bundles. Each lists them, and for each one
// those that its JSON files refer to, in or outside the folder.
//
//     kelvo/kelvo.xxx      of the 2D skeletal animations
//     map/town/town        of a map: every folder in "map/" with a bundle of its own name
//
// A map's also lists what the bundles of other folders need, as far as it uses them. Outside "map/"
// a map may refer only to shaders, whose bundles are always open.
#pragma once

#include <map>
#include <string>

#include "tools/bundle_writer/bundle_writer.h"

namespace tools {

// Adds them to a game's bundles, which are keyed by their paths. Throws `std::runtime_error` for a
// file that is no JSON, or refers to a bundle that there isn't or that it can't have.
void add_manifests(std::map<std::string, BundleFiles>& bundles);

}  // namespace tools
