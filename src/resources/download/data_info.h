// `DataInfo`: one file of a list of files to be downloaded.
#pragma once

#include <algorithm>
#include <cstdint>
#include <string>

#include "resources/asset_pri.h"

namespace client {

// A size that a list gives, within what a file can have: so a hostile list's sum is a number too.
constexpr std::int64_t listed_size(std::int64_t bytes) {
    return std::clamp<std::int64_t>(bytes, 0, std::int64_t{1} << 40);
}

struct DataInfo {
    int priority = DownloadPRI_Necessary;
    std::string md5;
    int version = 0;
    std::int64_t size = 0;  // bytes; 0 when unknown
};

}  // namespace client
