// `MobileJsonTable`: what the launch configuration service tells about the update.
#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

#include "resources/update/diff_file_list.h"

namespace client {

struct MobileJsonTable {
    enum Status { kConfigError = 1, kNoDifferenceList = 2 };  // any other is good

    int status = 0;
    DiffFileList diff_file_list;      // what changed since this client's version,
    bool has_diff_file_list = false;  // (which the service may leave out)
    DiffFileList archives;            // and which of it is to be extracted

    // The server's list of all files, and that of the files that this client lacks.
    std::string remote_file_md5;
    std::int64_t remote_file_size = 0;
    std::string remain_file_md5;
    std::int64_t remain_file_size = 0;

    std::string lua_release;  // the studio's signature of the Lua part
};

// Numbers may also be written as texts. After a bad status nothing else is read. Throws a
// `std::exception` when the text isn't such a table.
MobileJsonTable read_mobile_json(std::string_view json);

}  // namespace client
