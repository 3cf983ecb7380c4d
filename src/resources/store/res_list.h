// The lists of resources that the installed package brings and that the server publishes, as JSON:
//
//     {"/misc/android/effect.json": {"size": 5120, "version": 7, "md5": "..."}, ...}
//     ["/misc/android/effect.json", ...]
//
// Both throw `JsonError` when the text isn't such a list.
#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

namespace client {

struct ResInfo {
    std::int64_t size = 0;  // bytes
    int version = 0;        // greater is newer, 0 is none
    std::string md5;
};

using ResList = std::vector<std::pair<std::string, ResInfo>>;

ResList read_res_list(std::string_view json);
std::vector<std::string> read_path_list(std::string_view json);

}  // namespace client
