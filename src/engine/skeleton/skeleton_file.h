// Reads `*.skeleton.json` files from bundles; `skeleton.h` says what they hold.
#pragma once

#include <nlohmann/json.hpp>

#include "engine/skeleton/skeleton.h"

namespace engine {

struct SkeletonKind {
    struct Data {
        SkeletonData skeleton;
        Json materials;
    };
    using Type = Skeleton;
    static constexpr std::string_view suffix = ".skeleton.json";
    static Data read(std::span<const std::uint8_t> file);
    static Skeleton* make(Data& data);
    static void link(Skeleton& skeleton, Data& data, const References& refs);
};

}  // namespace engine
