// `BundleFile`: a bundle as plain data. Any thread may read one; `bundle.h` makes assets of it.
#pragma once

#include <cstdint>
#include <filesystem>
#include <memory>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "engine/content/asset.h"
#include "engine/content/asset_kind.h"

namespace engine {

struct PackedFile;

struct BundleFile {
    struct Entry {
        std::string file;  // with its folders and ending
        std::string name;  // without
        const AssetKind* kind;

        // An asset that has ended is made anew, so its file stays; but once it has been read, only
        // in its packed form where there is one.
        std::shared_ptr<const std::vector<std::uint8_t>> bytes;
        std::shared_ptr<const PackedFile> packed;

        std::shared_ptr<void> data = nullptr;  // what `kind` read of it, until the asset is made
        Ref<Asset> asset = nullptr;            // once made; main thread only
        bool damaged = false;                  // which has been reported

        // What `kind` reads of the file. Throws when that is damaged.
        std::shared_ptr<void> read();
        // Reads ahead, so that nothing but making the asset is left to the main thread. Damage is
        // reported when somebody asks for the asset.
        void read_ahead();
    };
    struct Scene {
        std::string name;
        std::shared_ptr<const Json> content;
    };

    std::string name;
    std::size_t main = 0;  // of `entries`
    std::vector<Entry> entries;
    std::vector<Scene> scenes;

    // Each entry stands here for both its names.
    struct Key {
        std::size_t hash, entry;
        auto operator<=>(const Key&) const = default;
    };
    std::vector<Key> keys;  // sorted

    // The first entry with that name or file, or the next one; null when there is none.
    Entry* find(std::string_view name, const Entry* after = nullptr);
};

// Both throw `ContentError` when the bundle is damaged or can't be read. `name` is for one that
// doesn't say its own; without it, the file's serves. With `faults`, files that are wrong are told
// there and left out, as "FILE: what is wrong".
BundleFile read_bundle(std::span<const std::uint8_t> bytes, const std::string& name = "",
                       std::vector<std::string>* faults = nullptr);
BundleFile read_bundle(const std::filesystem::path& file, const std::string& name = "");

// The file's name without its folders and without `suffix` or, if that is empty, its last ending.
std::string short_name(std::string_view file, std::string_view suffix);

}  // namespace engine
