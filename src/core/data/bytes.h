// The two shapes in which the client hands file content around.
#pragma once

#include <cstddef>
#include <cstdint>
#include <functional>
#include <span>
#include <string_view>
#include <vector>

namespace client {

using Bytes = std::vector<std::uint8_t>;

// Content that arrives piece by piece: fills the front of the given room and returns how much of it
// it filled, 0 at the end of the content. Throws when the content can't be read.
using ByteSource = std::function<std::size_t(std::span<std::uint8_t> room)>;

inline std::span<const std::uint8_t> as_bytes(std::string_view text) {
    return {reinterpret_cast<const std::uint8_t*>(text.data()), text.size()};
}
inline std::string_view as_text(std::span<const std::uint8_t> bytes) {
    return {reinterpret_cast<const char*>(bytes.data()), bytes.size()};
}

}  // namespace client
