// Reads the files of a bundle's container: a zip archive, each file stored or deflated, that any
// zip tool can look into. Safe on any bytes and any thread.
#pragma once

#include <cstdint>
#include <optional>
#include <span>
#include <string>
#include <vector>

namespace engine {

// A file as the archive holds it.
struct PackedFile {
    std::vector<std::uint8_t> deflated;
    std::size_t size = 0;

    std::vector<std::uint8_t> unpack() const;
};

struct ArchiveFile {
    std::string name;  // with its folders, "icons/hero.png"
    std::vector<std::uint8_t> bytes;
    std::optional<PackedFile> packed = {};  // only where that takes less than half the room
};

// The files in stored order, each checked against its checksum. Folders are left out. Throws
// `ContentError` when the archive or any file of it is damaged, or all take more than 512 MB.
std::vector<ArchiveFile> read_archive(std::span<const std::uint8_t> bytes);

}  // namespace engine
