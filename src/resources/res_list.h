// The lists of resources that the installed package brings and that the server publishes.
#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

#include "resources/path_map.h"

namespace client {

struct ResInfo {
    std::int64_t size = 0;  // bytes
    int version = 0;        // greater is newer, 0 is none
    std::string md5;
};

using ResList = PathMap<ResInfo>;

// Both throw `JsonError` when the text isn't such a list.
ResList read_res_list(std::string_view json);
std::vector<std::string> read_path_list(std::string_view json);

}  // namespace client
