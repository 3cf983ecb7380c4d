/*
 * Turns a list of files into JSON and back. Reading passes each entry through `DiffFileList::add`,
 * which skips repeated paths and sums up the sizes as it goes.
 */
#include "resources/update/diff_file_list.h"

#include <algorithm>

namespace client {

std::vector<std::string> paths_of(const DiffFileList& files) {
    std::vector<std::string> paths;
    for (const auto& [path, info] : files.list) paths.push_back(path);
    return paths;
}

void to_json(Json& json, const DiffFileList& files) {
    Json list = Json::object();
    for (const auto& [path, info] : files.list) {
        list[path] = {{"priority", info.priority},
                      {"md5", info.md5},
                      {"version", info.version},
                      {"size", info.size}};
    }
    json = {{"list", std::move(list)}, {"size", files.size}, {"file_type", files.file_type}};
}

void from_json(const Json& json, DiffFileList& files) {
    files = {};
    for (const auto& [path, info] : json.at("list").get_ref<const Json::object_t&>()) {
        files.add(path, {.priority = info.value("priority", 0),
                         .md5 = info.value("md5", std::string()),
                         .version = info.value("version", 0),
                         .size = listed_size(info.value("size", std::int64_t{0}))});
    }
    // The larger of the sum and the stated total wins: for files of 12 and 30 bytes, a stated 40
    // gives 42, and a stated 50 gives 50.
    files.size = std::max(files.size, listed_size(json.value("size", std::int64_t{0})));
    files.file_type = json.value("file_type", FileType::NormalFile);
}

}  // namespace client
