// The layout of a script package, as its reader and writer share it. All numbers are unsigned
// 32-bit little-endian words:
//
//     PackageHeader
//     index      `header_length` bytes: deflated, then enciphered
//     data area  to the end of the file: each script deflated, then enciphered, in any order
//
// The plain index holds `file_count` times: the length of the script's path, the path ("/" between
// folders, no terminator), then a `PackageEntry`.
#pragma once

#include <cstdint>

namespace native {

struct PackageHeader {
    static constexpr std::uint32_t kFourcc = 0x53464441;  // "ADFS"
    static constexpr std::uint32_t kVersion = 1;

    std::uint32_t fourcc = kFourcc;
    std::uint32_t version = kVersion;
    std::uint32_t file_count = 0;
    std::uint32_t header_length = 0;
    std::uint32_t header_length_orient = 0;  // the index's plain length
};
static_assert(sizeof(PackageHeader) == 20);

struct PackageEntry {
    std::uint32_t file_offset = 0;  // from the start of the data area
    std::uint32_t file_length = 0;
    std::uint32_t file_orient_length = 0;  // the script's plain length
};
static_assert(sizeof(PackageEntry) == 12);

}  // namespace native
