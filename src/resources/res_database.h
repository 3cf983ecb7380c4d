// `ResDatabase`: a database that tells which version of which file is there. The client keeps one
// for the files that it has downloaded; another comes from the server and also holds the files.
//
// Versions are asked for by the tens of thousands, so they are held in memory: asking never touches
// the disk, nor waits for another thread that writes. What is recorded is in the database when the
// call returns, and counts only then.
//
// While closed it knows no file and records nothing. Any thread.
#pragma once

#include <initializer_list>
#include <mutex>
#include <optional>
#include <shared_mutex>
#include <string>
#include <string_view>
#include <utility>

#include "core/bytes.h"
#include "resources/path_map.h"
#include "resources/sql_tools.h"

namespace client {

class ResDatabase {
public:
    using ClientNumber = std::pair<std::string_view, int>;

    // Takes this database in place of the one before; none closes it.
    void hold(SQLTools::Db db);
    bool is_open() const;

    int version(std::string_view path) const;  // 0 when there is no such file
    std::string md5(std::string_view path) const;
    std::optional<Bytes> data(std::string_view path) const;
    bool record(std::string_view path, int version, std::string_view md5);

    // Numbers about the client or the database itself; 0 when there is none.
    int client_info(std::string_view key) const;
    bool set_client_info(std::string_view key, int value) {
        return set_client_info({{key, value}});
    }
    bool set_client_info(std::initializer_list<ClientNumber> numbers);  // all of them, or none

private:
    mutable std::mutex db_lock_;  // taken before the other
    SQLTools::Db db_;

    mutable std::shared_mutex memory_lock_;
    PathMap<int> versions_;
    PathMap<int> client_info_;

    int look_up(const PathMap<int>& map, std::string_view key) const;
    bool run(Statement statement);  // logs a failure
};

}  // namespace client
