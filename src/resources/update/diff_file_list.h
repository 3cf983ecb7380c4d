// `DiffFileList`: the files that an update consists of, as the launch configuration service sends
// them and as a broken-off update is kept:
//
//     {"list": {"/a.kessab": {"priority": 0, "md5": "...", "version": 7, "size": 12}, ...},
//      "size": 12, "file_type": 0}
//
// They are downloaded in this order. Reading throws `JsonError` when the tree isn't such a list.
#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "core/data/json_helper.h"
#include "core/data/ordered_members.h"
#include "resources/download/down_res_info.h"

namespace client {

struct DiffFileList {
    OrderedMembers<std::string, DataInfo> list;  // by resource path
    std::int64_t size = 0;                       // of all files, in bytes
    FileType file_type = FileType::NormalFile;

    // Nothing happens when the path is listed already.
    void add(std::string path, DataInfo info) {
        const std::int64_t more = info.size;
        if (list.emplace(std::move(path), std::move(info)).second) size += more;
    }
};

std::vector<std::string> paths_of(const DiffFileList& files);

void to_json(Json& json, const DiffFileList& files);
void from_json(const Json& json, DiffFileList& files);

}  // namespace client
