// `ResTable`: what every source knows about every resource, in one row for each path.
//
// A check asks for tens of thousands of versions, in any order. Here each takes one look-up,
// whatever the number of sources, and never touches the disk. Its time goes into waiting for
// memory, so the local versions lie in the hash table itself, and the paths in one text beside it.
//
// Several threads may read while nobody writes.
#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

#include "resources/store/local_resource_status.h"
#include "resources/store/res_list.h"

namespace client {

// Holds until the table changes.
struct ResRow {
    const LocalVersions& local;
    const ResInfo& remote;  // by the server's list
};

class ResTable {
public:
    // Also by a path that isn't normalised. Of what nobody knows, the row is empty.
    ResRow operator[](std::string_view path) const;

    void set(std::string_view path, int LocalVersions::*source, int version) {
        enter(path).local.*source = version;
    }
    void forget(int LocalVersions::*source);  // all that it said

    void set_remote_list(ResList list);  // in place of the one before
    bool has_remote_list() const { return !remote_paths_.empty(); }
    std::vector<std::string> remote_paths() const;  // in the list's order

private:
    struct Path {
        std::uint32_t begin = 0, length = 0;  // in `letters_`
    };
    struct alignas(32) Slot {
        std::uint32_t hash = 0;  // never 0 once it is taken
        Path path;
        std::uint32_t remote = 0;
        LocalVersions local;
    };

    std::vector<Slot> slots_ = std::vector<Slot>(16);  // a power of two, at most half taken
    std::size_t taken_ = 0;
    std::string letters_;
    std::vector<ResInfo> remote_ =
        std::vector<ResInfo>(1);  // the first is of all that aren't listed
    std::vector<Path> remote_paths_;

    std::string_view text(Path path) const { return {letters_.data() + path.begin, path.length}; }
    // Where the path is, or the free slot where it would be.
    std::size_t find(std::string_view path, std::uint32_t hash) const;
    Slot& enter(std::string_view path);
    void grow();
};

}  // namespace client
