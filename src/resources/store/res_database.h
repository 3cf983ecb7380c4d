// `ResDatabase`: a database that tells which version of which file is there. The client keeps one
// for the files that it has downloaded; another comes from the server and also holds the files.
//
// While closed it knows no file and records nothing. Any thread.
#pragma once

#include <functional>
#include <initializer_list>
#include <mutex>
#include <optional>
#include <string>
#include <string_view>
#include <utility>

#include "core/data/bytes.h"
#include "core/data/ordered_members.h"
#include "resources/store/sql_tools.h"

namespace client {

class ResDatabase {
public:
    using ClientNumber = std::pair<std::string_view, int>;

    // Takes this database in place of the one before; none closes it.
    void hold(SQLTools::Db db);
    bool is_open() const;

    // Every file with its version.
    void for_each_file(const std::function<void(std::string_view path, int version)>& use) const;
    std::optional<Bytes> data(std::string_view path) const;
    bool record(std::string_view path, int version, std::string_view md5);

    // Numbers about the client or the database itself, which are held in memory; 0 when there is
    // none.
    int client_info(std::string_view key) const;
    bool set_client_info(std::string_view key, int value) {
        return set_client_info({{key, value}});
    }
    bool set_client_info(std::initializer_list<ClientNumber> numbers);  // all of them, or none

private:
    mutable std::mutex lock_;
    SQLTools::Db db_;
    OrderedMembers<std::string, int> client_info_;

    bool store(Statement statement, std::string_view key);
};

}  // namespace client
