// What a folder's manifest says about its bundles. Names are relative to the folder.
#pragma once

#include <string>
#include <string_view>
#include <vector>

namespace engine {
class BundleManifest;
}

namespace client {

// All bundles that this one can't do without, each behind those that it needs itself.
std::vector<std::string> all_needs(const engine::BundleManifest& manifest, std::string_view bundle);

// Takes back one step into a folder: "a/b/../c" becomes "a/c". Manifests name bundles of other
// folders so.
std::string without_detour(const std::string& path);

}  // namespace client
