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

// What other bundles call it: the name in its "bundle.json", else that of its file.
std::string name_of_bundle(const std::string& path, const BundleFiles& files);

// Adds them to a game's bundles, which are keyed by their paths. Gives each bundle of a map that
// refers to one which no map can load, with that one. Files that are no JSON, and references to
// bundles that there aren't, are left out: `wrong_content` tells them.
std::multimap<std::string, std::string> add_manifests(std::map<std::string, BundleFiles>& bundles);

}  // namespace tools
