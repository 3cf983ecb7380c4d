// `HashUtil` builds a dictionary key out of several parts, folding in one after the other:
//
//     auto hash = HashUtil::InitHashValue();
//     HashUtil::HashCode(hash, kind);
//     HashUtil::HashCode(hash, name);
//
// Keys hold for this run only; never store them.
#pragma once

#include <cstdint>
#include <functional>
#include <string_view>

#include "engine/object/ref.h"

namespace client {

class HashUtil {
public:
    static constexpr std::uint32_t InitHashValue() { return 5381; }

    static constexpr void HashCode(std::uint32_t& hash, std::uint8_t value) {
        hash = hash * 33 + value;
    }
    static constexpr void HashCode(std::uint32_t& hash, std::int32_t value) {
        auto rest = static_cast<std::uint32_t>(value);
        for (int i = 0; i < 4; ++i, rest >>= 8) HashCode(hash, static_cast<std::uint8_t>(rest));
    }
    static void HashCode(std::uint32_t& hash, std::string_view text) {
        HashCode(hash, static_cast<std::int32_t>(std::hash<std::string_view>()(text)));
    }
    // An absent object changes nothing.
    static void HashCode(std::uint32_t& hash, const engine::AnyRef& object) {
        if (object) HashCode(hash, static_cast<std::int32_t>(object.id()));
    }
};

}  // namespace client
