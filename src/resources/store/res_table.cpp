#include "resources/store/res_table.h"

#include "core/settings/common_proxy.h"

namespace client {

const ResRow& ResTable::Reader::operator[](std::string_view path) {
    static const ResRow kUnknown;
    if (next_ == rows_.end() || next_->first != path) next_ = rows_.find(path);
    if (next_ == rows_.end()) next_ = rows_.find(CommonProxy::NormalizePath(path));
    return next_ == rows_.end() ? kUnknown : (next_++)->second;
}

void ResTable::forget(int LocalVersions::*source) {
    for (auto& [path, row] : rows_) row.local.*source = 0;
}

void ResTable::set_remote_list(ResList list) {
    for (const std::uint32_t place : remote_list_) rows_.begin()[place].second.remote = {};
    remote_list_.clear();
    for (auto& [path, info] : list) {
        const auto row = rows_.emplace(std::move(path), {}).first;
        row->second.remote = std::move(info);
        remote_list_.push_back(static_cast<std::uint32_t>(row - rows_.begin()));
    }
}

std::vector<std::string> ResTable::remote_paths() const {
    std::vector<std::string> paths;
    for (const std::uint32_t place : remote_list_) paths.push_back(rows_.begin()[place].first);
    return paths;
}

}  // namespace client
