// `BundleFile`: a bundle as plain data. Any thread may read one; `bundle.h` makes assets of it.
#pragma once

#include <cstdint>
#include <filesystem>
#include <memory>
#include <nlohmann/json.hpp>
#include <span>
#include <string>
#include <vector>

#include "engine/content/asset.h"
#include "engine/content/asset_kind.h"

namespace engine {

struct BundleFile {
    struct Entry {
        std::string file;  // with its folders and ending
        std::string name;  // without
        const AssetKind* kind;
        std::vector<std::uint8_t> bytes;
        std::shared_ptr<void> data;  // what the kind read of the bytes, until the asset is made
        Ref<Asset> asset;            // once made; main thread only
    };
    struct Scene {
        std::string name;
        Json content;
    };

    std::string name;
    std::size_t main = 0;  // of `entries`
    std::vector<Entry> entries;
    std::vector<Scene> scenes;
};

// Both throw `ContentError` when the bundle is damaged or can't be read.
BundleFile read_bundle(std::span<const std::uint8_t> bytes);
BundleFile read_bundle(const std::filesystem::path& file);

// Reads all entries, so that nothing but making the assets is left to the main thread. Damaged
// ones are left alone: they are reported when somebody asks for them.
void read_ahead(BundleFile& file);

}  // namespace engine
