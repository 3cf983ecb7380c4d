/*
 * Turns the JSON text of resource lists into plain vectors.
 */
#include "resources/store/res_list.h"

#include "core/data/json_helper.h"
#include "resources/download/data_info.h"

namespace client {

ResList read_res_list(std::string_view json) {
    const Json tree = JsonHelper::ToObject(json);
    ResList list;
    // `get_ref` throws when the JSON is no object. Missing fields take defaults: an entry `{}`
    // gives size 0, version 0 and an empty digest.
    for (const auto& [path, entry] : tree.get_ref<const Json::object_t&>()) {
        list.emplace_back(path, ResInfo{.size = listed_size(entry.value("size", std::int64_t{0})),
                                        .version = entry.value("version", 0),
                                        .md5 = entry.value("md5", std::string())});
    }
    return list;
}

std::vector<std::string> read_path_list(std::string_view json) {
    return JsonHelper::ToObject<std::vector<std::string>>(json);
}

}  // namespace client
