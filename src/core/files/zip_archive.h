// Reads ZIP archives.
//
//     ZipArchive archive(path);
//     for (const auto& entry : archive.entries()) {
//         if (!entry.is_folder()) read(archive.open(entry));
//     }
//
// Names are as the archive has them: check them before a file is written under one. A reader holds
// on to its archive. Every failure, also a wrong checksum at the end of an entry or one that goes
// on behind its size, throws `std::runtime_error`. One thread at a time for each archive.
#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <vector>

#include "core/data/bytes.h"

struct zip;

namespace client {

class ZipArchive {
public:
    struct Entry {
        std::string name;
        std::uint64_t index = 0;
        std::uint64_t size = 0;
        std::uint64_t packed_size = 0;

        bool is_folder() const { return name.ends_with('/'); }
    };

    explicit ZipArchive(const std::string& path);

    const std::vector<Entry>& entries() const { return entries_; }
    ByteSource open(const Entry& entry) const;

private:
    std::shared_ptr<zip> archive_;
    std::vector<Entry> entries_;
};

}  // namespace client
