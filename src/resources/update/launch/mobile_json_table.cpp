#include "resources/update/launch/mobile_json_table.h"

#include <stdexcept>

#include "engine/number_text.h"
#include "native/release_line.h"

namespace client {
namespace {

std::int64_t integer(const Json& value) {
    const std::string text = value.is_string() ? value.get<std::string>() : value.dump();
    if (const auto number = engine::parse_number<std::int64_t>(text)) return *number;
    throw std::runtime_error("no integer: " + text);
}

}  // namespace

MobileJsonTable read_mobile_json(std::string_view json) {
    const Json tree = JsonHelper::ToObject(json);
    MobileJsonTable table;
    table.status = static_cast<int>(integer(tree.at("status")));
    if (table.status == MobileJsonTable::kConfigError ||
        table.status == MobileJsonTable::kNoDifferenceList) {
        return table;
    }
    const bool zip_mode = integer(tree.at("zip_mode")) == 1;
    const Json& list = tree.at("diff_file_list");
    table.has_diff_file_list = list.is_object() && list.contains("list");
    if (table.has_diff_file_list) list.get_to(table.diff_file_list);
    table.diff_file_list.file_type = zip_mode ? FileType::ZipFile : FileType::NormalFile;
    if (zip_mode) table.archives = DiffFileList(table.diff_file_list);

    const auto read = [&tree](std::string_view name, auto& value, auto convert) {
        if (tree.contains(name)) value = convert(tree.at(name));
    };
    const auto text = [](const Json& value) { return value.get<std::string>(); };
    read("remote_file_md5", table.remote_file_md5, text);
    const auto size = [](const Json& value) { return listed_size(integer(value)); };
    read("remote_file_size", table.remote_file_size, size);
    read("remain_file_md5", table.remain_file_md5, text);
    read("remain_file_size", table.remain_file_size, size);
    read(native::kLaunchMember, table.lua_release, text);
    return table;
}

}  // namespace client
