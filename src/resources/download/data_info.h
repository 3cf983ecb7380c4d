// `DataInfo`: one file of a list of files to be downloaded.
#pragma once

#include <cstdint>
#include <string>

#include "resources/asset_pri.h"

namespace client {

struct DataInfo {
    int priority = DownloadPRI_Necessary;
    std::string md5;
    int version = 0;
    std::int64_t size = 0;  // bytes; 0 when unknown
};

}  // namespace client
