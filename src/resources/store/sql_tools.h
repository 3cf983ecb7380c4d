// `SQLTools`: the client's SQLite databases, opened, checked and repaired, and the statements that
// run on them.
//
//     const SQLTools::Db db = SQLTools::OpenDB(path);
//     for (Statement rows(db.get(), "select path from update_file_info where version > ?", 7);
//          rows.step();) {
//         use(rows.text(0));
//     }
//
// No database stands for a closed one: what runs on it gives nothing and changes nothing. Failures
// are logged and show in the answer. A database may be used on any thread, a statement stays on
// one.
#pragma once

#include <sqlite3.h>

#include <cstdint>
#include <memory>
#include <span>
#include <string>
#include <string_view>

namespace client {

// Outside values are always bound to a "?", and stay with the caller until the statement has ended.
class Statement {
public:
    template <typename... Values>
    Statement(sqlite3* db, std::string_view text, const Values&... values)
        : statement_(prepare(db, text)) {
        int place = 0;
        (bind(++place, values), ...);
    }

    bool step();  // on to the next row; false when there is none
    bool run();   // to the end; false when it failed

    bool is_null(int column) const {
        return sqlite3_column_type(statement_.get(), column) == SQLITE_NULL;
    }
    int integer(int column) const { return sqlite3_column_int(statement_.get(), column); }
    std::string_view text(int column) const;
    std::span<const std::uint8_t> blob(int column) const;

private:
    struct Finalize {
        void operator()(sqlite3_stmt* statement) const { sqlite3_finalize(statement); }
    };
    std::unique_ptr<sqlite3_stmt, Finalize> statement_;

    static sqlite3_stmt* prepare(sqlite3* db, std::string_view text);
    void bind(int place, int value) { sqlite3_bind_int(statement_.get(), place, value); }
    void bind(int place, std::string_view text);
    void bind(int place, std::span<const std::uint8_t> blob);
};

class SQLTools {
public:
    struct CloseDB {
        void operator()(sqlite3* db) const;
    };
    using Db = std::unique_ptr<sqlite3, CloseDB>;

    // A database of records in the writable folder, with its tables. With `repair`, one that is
    // damaged is set aside as "<name>.broken", and an empty one takes its place. Lack of room is no
    // damage: a database that is there opens on a full disk, and can be read.
    static Db OpenOrCreateDB(const std::string& name, bool repair);
    // For reading only; never made or repaired.
    static Db OpenDB(const std::string& path);
    // For a few rows: the others, which may be damaged, aren't looked at.
    static Db PeekDB(const std::string& path);

    static bool DBIntegrityCheck(sqlite3* db);
    static bool DBQuickCheck(sqlite3* db);
    // Leaves it to the system when changes reach the disk.
    static void SetDBSyncModeOff(sqlite3* db);
    // A change is on the disk when its transaction ends.
    static void SetDBSyncModeOn(sqlite3* db);

    // Makes the tables `update_file_info` and `client_info` where they are missing.
    static bool CreateBasicDbInfo(sqlite3* db);
    // Stores a file as a row.
    static bool UpdatefileDataInfo(sqlite3* db, std::string_view path, int version,
                                   std::string_view md5, std::span<const std::uint8_t> data);
};

}  // namespace client
