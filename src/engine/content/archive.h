// Reads the files of a bundle's container: a zip archive, each file stored or deflated, that any
// zip tool can look into. Safe on any bytes and any thread.
#pragma once

#include <cstdint>
#include <span>
#include <string>
#include <vector>

namespace engine {

struct ArchiveFile {
    std::string name;  // with its folders, "icons/hero.png"
    std::vector<std::uint8_t> bytes;
};

// The files in stored order, each checked against its checksum. Folders are left out. Throws
// `ContentError` when the archive or any file of it is damaged.
std::vector<ArchiveFile> read_archive(std::span<const std::uint8_t> bytes);

}  // namespace engine
