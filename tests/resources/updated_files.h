// The files that a client has while it is killed and started anew: many small ones and a few that
// are large enough to be continued.
#pragma once

#include <string>

namespace client::updated_files {

constexpr int kSmall = 60, kLarge = 2, kCount = kSmall + kLarge;
constexpr int kOld = 1, kNew = 2;  // versions

inline std::string path_of(int file) {
    return "/misc/folder" + std::to_string(file % 5) + "/" + std::to_string(file);
}
inline std::string content_of(int file, int version) {
    const std::size_t size = file < kSmall ? 10'000 : 400'000;
    return std::string(size, static_cast<char>('a' + file % 20)) + std::to_string(version);
}

}  // namespace client::updated_files
