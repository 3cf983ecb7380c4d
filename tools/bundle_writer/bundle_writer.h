// Writes bundles, the files that the engine's content is read from.
//
//     bundle_writer FOLDER BUNDLE [INCLUDES]
//
// packs every file of a folder; `src/engine/content/bundle.h` says what they mean, and
// `shader_sources.h` what shaders can take from the folder INCLUDES. Equal folders give equal
// bundles.
#pragma once

#include <cstdint>
#include <string>
#include <utility>
#include <vector>

namespace tools {

// Names and contents, in the order in which the bundle is to hold them.
using BundleFiles = std::vector<std::pair<std::string, std::string>>;

// The bundle's bytes. Throws `std::runtime_error` when two files have one name.
std::vector<std::uint8_t> pack_bundle(const BundleFiles& files);

}  // namespace tools
