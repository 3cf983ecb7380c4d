// Whole buffers in the zlib format (RFC 1950): level 1, a window of 15 bits.
//
// Both work on the caller's memory, keep no state and may run on any thread. Empty data is valid
// data: it deflates to a stream of eight bytes and inflates again into a buffer of length 0.
#pragma once

#include <cstddef>
#include <cstdint>
#include <optional>
#include <span>

namespace native {

// Compresses `uncompr` into `compr`. Returns the bytes written, or -1 when they don't fit.
std::int32_t Deflate(std::uint8_t* compr, std::int32_t comprLen, const std::uint8_t* uncompr,
                     std::int32_t uncomprLen);

// Decompresses the stream in `compr` into `uncompr`, which must hold the whole plain data.
// Returns `uncomprLen`, the room given, when the stream ends properly, otherwise -1.
std::int32_t Inflate(const std::uint8_t* compr, std::int32_t comprLen, std::uint8_t* uncompr,
                     std::int32_t uncomprLen);

// The same for callers that must know how long the plain data is: none when it doesn't end
// properly or doesn't fit.
std::optional<std::size_t> inflated_length(std::span<const std::uint8_t> packed,
                                           std::span<std::uint8_t> plain);

}  // namespace native
