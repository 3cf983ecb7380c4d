// The service tells a small client of every archive that there is, at each start. What an update
// has unpacked needn't come again: its file goes, and a row under this name stays among the
// records, with the version and the digest that the archive was listed with.
#pragma once

#include <string>
#include <string_view>

namespace client {

constexpr std::string_view kUnpacked = "unpacked:";  // no path begins so

inline std::string unpacked_archive(std::string_view path) {
    return std::string(kUnpacked).append(path);
}

}  // namespace client
