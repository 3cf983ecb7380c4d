// `DataDeflate`: whole buffers in the zlib format, as script packages, saved Lua tables and the
// logic module hold them. Keeps no state; any thread.
#pragma once

#include <cstdint>
#include <optional>
#include <span>
#include <vector>

namespace client {

class DataDeflate {
public:
    // The compressed stream, or none when compression fails.
    static std::optional<std::vector<std::uint8_t>> Deflate(std::span<const std::uint8_t> plain);

    // Decompresses into `plain`, which must have room for the whole of it. False when the stream
    // is damaged or cut off, or the room too small.
    static bool Inflate(std::span<const std::uint8_t> packed, std::span<std::uint8_t> plain);
};

}  // namespace client
