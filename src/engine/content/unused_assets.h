// Ends the assets that nobody uses any more.
//
// An asset is in use when a `Ref` to it, or to a part of it, is kept anywhere but in other assets;
// or when an asset in use refers to it. Assets that only refer to each other, in circles too, are
// unused. This is exact: one that anybody can still reach is never ended.
//
//     unload_unused_assets();                // at once
//     unload_unused_assets_over_frames();    // a little in each of the next frames
#pragma once

#include <chrono>
#include <cstdint>
#include <optional>
#include <unordered_map>
#include <vector>

#include "engine/content/asset.h"

namespace engine {

class UnusedAssets {
public:
    using Clock = std::chrono::steady_clock;

    UnusedAssets();

    // Goes on for about that long. True when there is nothing left to do. Assets that come out of
    // use meanwhile may be left for the next time.
    bool step(Clock::duration budget);

private:
    // Finds out which of some assets are used by anything but each other.
    class Search {
    public:
        explicit Search(std::vector<Ref<Asset>> assets);
        bool step(Clock::time_point until);
        std::vector<Ref<Asset>> unused() const;

    private:
        struct Node {
            Ref<Asset> asset;
            std::int64_t uses = 0;  // by others than these assets
            bool reached = false;
        };
        template <typename Visit>
        void each_target(Node& node, const Visit& visit);

        std::vector<Node> nodes_;
        std::unordered_map<std::uint32_t, std::size_t> part_of_;  // object number -> node
        std::vector<std::size_t> reached_;                        // still to be followed
        std::size_t counted_ = 0, subtracted_ = 0;
        bool seeded_ = false;
    };

    std::optional<Search> search_;
    std::vector<Ref<Asset>> unused_;
};

void unload_unused_assets();

// Ends this one at once, if nothing but its bundle refers to it.
void unload_if_unused(Asset* asset);

// Called again meanwhile, it begins anew when it is through.
void unload_unused_assets_over_frames();
bool is_unloading_over_frames();

}  // namespace engine
