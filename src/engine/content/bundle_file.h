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
        std::shared_ptr<const std::vector<std::uint8_t>> bytes;
        std::shared_ptr<void> data = nullptr;  // what `kind` read of them, until the asset is made

        // Reads ahead, so that nothing but making the asset is left to the main thread. Damage is
        // reported when somebody asks for the asset.
        void read_ahead();
        Ref<Asset> asset = nullptr;  // once made; main thread only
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

}  // namespace engine
