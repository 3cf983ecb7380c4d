#include "resources/store/res_table.h"

#include <utility>

#include "core/settings/common_proxy.h"

namespace client {
namespace {

std::uint32_t hash_of(std::string_view path) {
    return static_cast<std::uint32_t>(std::hash<std::string_view>()(path)) | 1u << 31;
}

}  // namespace

std::size_t ResTable::find(std::string_view path, std::uint32_t hash) const {
    const std::size_t mask = slots_.size() - 1;
    for (std::size_t i = hash & mask;; i = (i + 1) & mask) {
        const Slot& slot = slots_[i];
        if (slot.hash == hash ? text(slot.path) == path : slot.hash == 0) return i;
    }
}

ResRow ResTable::operator[](std::string_view path) const {
    const Slot* slot = &slots_[find(path, hash_of(path))];
    if (slot->hash == 0) {
        const std::string normal = CommonProxy::NormalizePath(path);
        slot = &slots_[find(normal, hash_of(normal))];
    }
    return {slot->local, remote_[slot->remote]};
}

ResTable::Slot& ResTable::enter(std::string_view path) {
    if (2 * taken_ >= slots_.size()) grow();
    const std::uint32_t hash = hash_of(path);
    Slot& slot = slots_[find(path, hash)];
    if (slot.hash == 0) {
        slot.hash = hash;
        slot.path = {static_cast<std::uint32_t>(letters_.size()),
                     static_cast<std::uint32_t>(path.size())};
        letters_ += path;
        ++taken_;
    }
    return slot;
}

void ResTable::grow() {
    for (const Slot& slot : std::exchange(slots_, std::vector<Slot>(2 * slots_.size()))) {
        if (slot.hash != 0) slots_[find(text(slot.path), slot.hash)] = slot;
    }
}

void ResTable::forget(int LocalVersions::*source) {
    for (Slot& slot : slots_) slot.local.*source = 0;
}

void ResTable::set_remote_list(ResList list) {
    for (Slot& slot : slots_) slot.remote = 0;
    remote_ = std::vector<ResInfo>(1);
    remote_paths_.clear();
    for (auto& [path, info] : list) {
        Slot& slot = enter(path);
        slot.remote = static_cast<std::uint32_t>(remote_.size());
        remote_.push_back(std::move(info));
        remote_paths_.push_back(slot.path);
    }
}

std::vector<std::string> ResTable::remote_paths() const {
    std::vector<std::string> paths;
    for (const Path path : remote_paths_) paths.emplace_back(text(path));
    return paths;
}

}  // namespace client
