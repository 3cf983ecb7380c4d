// `ResTable`: what every source knows about every resource, in one row for each path.
//
// A check asks for tens of thousands of versions. Here each takes one look-up, whatever the number
// of sources, and never touches the disk. Several threads may read while nobody writes.
#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

#include "core/data/ordered_members.h"
#include "resources/store/local_resource_status.h"
#include "resources/store/res_list.h"

namespace client {

struct ResRow {
    LocalVersions local;
    ResInfo remote;  // by the server's list
};

class ResTable {
    using Rows = OrderedMembers<std::string, ResRow>;

public:
    // Finds rows, also by paths that aren't normalised. Of what nobody knows, the row is empty.
    // Lists have much the same order as the table, so the row behind the last one is tried first.
    class Reader {
    public:
        explicit Reader(const ResTable& table) : rows_(table.rows_), next_(rows_.begin()) {}
        const ResRow& operator[](std::string_view path);

    private:
        const Rows& rows_;
        Rows::const_iterator next_;
    };
    const ResRow& operator[](std::string_view path) const { return Reader(*this)[path]; }

    void set(std::string_view path, int LocalVersions::*source, int version) {
        rows_[path].local.*source = version;
    }
    void forget(int LocalVersions::*source);  // all that it said

    void set_remote_list(ResList list);  // in place of the one before
    bool has_remote_list() const { return !remote_list_.empty(); }
    std::vector<std::string> remote_paths() const;  // in the list's order

private:
    Rows rows_;
    std::vector<std::uint32_t> remote_list_;  // which rows are on it
};

}  // namespace client
