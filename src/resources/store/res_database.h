// `ResDatabase`: a database that tells which version of which file is there. The client keeps one
// for the files that it has downloaded; another comes from the server and also holds the files.
//
// While closed it knows no file and records nothing. Each change is one transaction, which waits
// for the disk: all of it holds, or none. Any thread.
#pragma once

#include <functional>
#include <initializer_list>
#include <map>
#include <mutex>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <utility>

#include "core/data/bytes.h"
#include "resources/store/sql_tools.h"

namespace client {

class ResDatabase {
public:
    using ClientNumber = std::pair<std::string_view, int>;

    struct FileRow {
        std::string_view path;
        int version;
        std::string_view md5;
    };

    // Takes this database in place of the one before; none closes it.
    void hold(SQLTools::Db db);
    bool is_open() const;

    // Every file with its version.
    void for_each_file(const std::function<void(std::string_view path, int version)>& use) const;
    // The same with the digests, which takes longer.
    void for_each_row(const std::function<void(const FileRow&)>& use) const;
    std::optional<Bytes> data(std::string_view path) const;
    std::optional<std::string> md5(std::string_view path) const;
    bool holds(const FileRow& file) const;  // the digest in small letters or capitals
    bool record(std::span<const FileRow> files);
    // The files' rows go, and these numbers are set.
    bool forget(std::span<const std::string> paths,
                std::initializer_list<ClientNumber> numbers = {});

    // Numbers about the client or the database itself, which are held in memory; 0 when there is
    // none.
    int client_info(std::string_view key) const;
    bool set_client_info(std::string_view key, int value) {
        return set_client_info({{key, value}});
    }
    bool set_client_info(std::initializer_list<ClientNumber> numbers);

private:
    mutable std::mutex lock_;
    SQLTools::Db db_;
    // Asking for a number never waits for the disk. Who changes them has both locks.
    mutable std::mutex numbers_lock_;
    std::map<std::string, int, std::less<>> client_info_;

    // `rows` changes further things in the same transaction.
    bool change(std::initializer_list<ClientNumber> numbers, const std::function<bool()>& rows);
    bool store(Statement statement, std::string_view key);
};

}  // namespace client
