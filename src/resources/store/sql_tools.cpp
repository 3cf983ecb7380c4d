/*
 * Opens SQLite files, judges whether they are sound, and runs statements on them. `OpenOrCreateDB`
 * goes to `create` when there is no file and to `open_existing` when there is one. The latter
 * tells damage, which may lead through `set_aside` to a fresh database, from a passing hindrance,
 * which leaves the file alone. That judgement rests on the error code that SQLite keeps with the
 * connection, so it is read before anything else runs there.
 */
#include "resources/store/sql_tools.h"

#include <filesystem>
#include <system_error>

#include "core/files/files.h"
#include "core/log/vlog.h"
#include "core/util/util.h"

namespace client {
namespace {

constexpr int kBusyTime = 5000;  // milliseconds; an earlier run of the client may still be ending

// The write lock is taken at the start, so two runs can't both find a table missing. If a
// statement fails, COMMIT isn't reached, and the callers here close the connection, which rolls
// everything back.
constexpr const char* kTables =
    "BEGIN IMMEDIATE;"
    "CREATE TABLE IF NOT EXISTS update_file_info(path char(256),md5 char(32),version integer,"
    "data blob,data_len integer,PRIMARY KEY (path));"
    "CREATE TABLE IF NOT EXISTS client_info(info_type char(256),info_value integer,"
    "PRIMARY KEY (info_type));"
    "COMMIT";

constexpr std::string_view kNotValid = "database open success but not valid.\tdbPath[{0}]";

bool execute(sqlite3* db, const char* statements) {
    return db && sqlite3_exec(db, statements, nullptr, nullptr, nullptr) == SQLITE_OK;
}

SQLTools::Db open(const std::string& path, int flags) {
    sqlite3* db = nullptr;
    const int result = sqlite3_open_v2(path.c_str(), &db, flags | SQLITE_OPEN_FULLMUTEX, nullptr);
    // SQLite may hand out a connection even when opening failed. Owned before the result is looked
    // at, it is closed on the early return too.
    SQLTools::Db opened(db);
    if (result != SQLITE_OK) return {};
    sqlite3_busy_timeout(db, kBusyTime);
    return opened;
}

// A sound database answers with the single row "ok", a damaged one with its faults, so the first
// row decides. False may also mean that the check couldn't run.
bool check(sqlite3* db, std::string_view pragma) {
    Statement answer(db, pragma);
    return answer.step() && answer.text(0) == "ok";
}

bool make_folder(const std::string& path) {
    std::error_code error;
    std::filesystem::create_directories(std::filesystem::path(path).parent_path(), error);
    if (!error) return true;
    VLog::Log(
        "[KeyPath] OpenOrCreateDB create directory "
        "error\tWritablePath[{0}]\tdbPath[{1}]\terror[{2}]",
        Util::m_persistent_data_path, path, error.message());
    return false;
}

// Whether the last failure tells of the disk or the moment, and nothing of the database itself.
bool is_hindered(sqlite3* db) {
    const int code = sqlite3_extended_errcode(db);
    // These two would pass as SQLITE_IOERR below, but a failed or short read counts against the
    // file itself.
    if (code == SQLITE_IOERR_READ || code == SQLITE_IOERR_SHORT_READ) return false;
    // The low byte of an extended code is its general kind: SQLITE_IOERR_READ is 266, and 266 &
    // 0xff is 10, SQLITE_IOERR.
    const int kind = code & 0xff;
    return kind == SQLITE_FULL || kind == SQLITE_IOERR || kind == SQLITE_CANTOPEN ||
           kind == SQLITE_NOMEM || kind == SQLITE_BUSY;
}

// An empty `db` with `damaged` false means that the file must stay as it is.
struct Opened {
    SQLTools::Db db;
    bool damaged = false;
};

SQLTools::Db create(const std::string& name, const std::string& path) {
    if (!make_folder(path)) return {};
    SQLTools::Db db = open(path, SQLITE_OPEN_READWRITE | SQLITE_OPEN_CREATE);
    if (!db) {
        VLog::LogError("create database error.\tdbPath", path);
    } else if (!SQLTools::CreateBasicDbInfo(db.get())) {
        VLog::LogError("Create Table for database {0} error ({1})", name, sqlite3_errmsg(db.get()));
        // The file stays on the disk. The next `OpenOrCreateDB` finds it and has `open_existing`
        // add the tables.
        db.reset();
    }
    return db;
}

Opened open_existing(const std::string& path) {
    std::string hindrance;
    // A write-ahead log that others may read too needs a further file. Kept to itself, it needs no
    // room.
    for (const char* mode : {"", "PRAGMA locking_mode=EXCLUSIVE;"}) {
        // Each round needs a new connection: exclusive locking spares the log's shared-memory file
        // only when it is set before the log is first read.
        SQLTools::Db db = open(path, SQLITE_OPEN_READWRITE);
        if (!db) {
            VLog::LogError("database open error.\tdbPath", path);
            return {.db = {}, .damaged = true};
        }
        // Tables are missing when the client was ended while it made them.
        if (execute(db.get(), mode) && SQLTools::DBIntegrityCheck(db.get()) &&
            SQLTools::CreateBasicDbInfo(db.get())) {
            return {std::move(db)};
        }
        if (!is_hindered(db.get())) {
            VLog::LogError(kNotValid, path);
            return {.db = {}, .damaged = true};
        }
        // Copied, because the text belongs to the connection, which closes at the end of this
        // round.
        hindrance = sqlite3_errmsg(db.get());
    }
    VLog::LogError("database {0} can't be opened now: {1}", path, hindrance);
    return {};
}

bool set_aside(const std::string& path) {
    VLog::Log("backup the broken database and try create one.");
    const std::string backup = path + ".broken";
    if (file_exists(backup)) {
        VLog::Log("backup database already exist, delete it first.\tbackupDBPath[{0}]", backup);
    }
    std::error_code error;
    // Renaming replaces an earlier backup, so only the latest broken database is kept.
    std::filesystem::rename(path, backup, error);
    if (!error) return true;
    VLog::LogError("backup database failed,try delete it.\terror[{0}]", error.message());
    std::filesystem::remove(path, error);
    if (error) VLog::LogError("delete database failed.\terror[{0}]", error.message());
    return !error;
}

}  // namespace

// Gives null on a null database or a text that doesn't compile; `step` and `run` then answer
// false. Only the first statement in the text is compiled.
sqlite3_stmt* Statement::prepare(sqlite3* db, std::string_view text) {
    sqlite3_stmt* statement = nullptr;
    if (db && sqlite3_prepare_v2(db, text.data(), static_cast<int>(text.size()), &statement,
                                 nullptr) != SQLITE_OK) {
        VLog::LogWarning(sqlite3_errmsg(db));
    }
    return statement;
}

// A null pointer would bind NULL instead of an empty text. SQLITE_STATIC makes no copy, hence the
// caller's duty to keep the value.
void Statement::bind(int place, std::string_view text) {
    sqlite3_bind_text64(statement_.get(), place, text.data() ? text.data() : "", text.size(),
                        SQLITE_STATIC, SQLITE_UTF8);
}

void Statement::bind(int place, std::span<const std::uint8_t> blob) {
    sqlite3_bind_blob64(statement_.get(), place,
                        blob.empty() ? "" : static_cast<const void*>(blob.data()), blob.size(),
                        SQLITE_STATIC);
}

bool Statement::step() { return statement_ && sqlite3_step(statement_.get()) == SQLITE_ROW; }

// Rows are passed over; only SQLITE_DONE counts as success, whereas `step` can't tell the end from
// a failure.
bool Statement::run() {
    if (!statement_) return false;
    int result;
    do {
        result = sqlite3_step(statement_.get());
    } while (result == SQLITE_ROW);
    return result == SQLITE_DONE;
}

std::string_view Statement::text(int column) const {
    // The text is fetched before its length, since fetching may convert the value and so change
    // its size. The view holds until the next step.
    const auto* const text = sqlite3_column_text(statement_.get(), column);
    return {reinterpret_cast<const char*>(text),
            static_cast<std::size_t>(sqlite3_column_bytes(statement_.get(), column))};
}

std::span<const std::uint8_t> Statement::blob(int column) const {
    const void* const bytes = sqlite3_column_blob(statement_.get(), column);
    return {static_cast<const std::uint8_t*>(bytes),
            static_cast<std::size_t>(sqlite3_column_bytes(statement_.get(), column))};
}

void SQLTools::CloseDB::operator()(sqlite3* db) const {
    // While a statement on it isn't finalized, the connection refuses to close and stays open, so
    // statements must go first.
    if (const int result = sqlite3_close(db); result != SQLITE_OK) {
        VLog::LogWarning("close database file error: ({0})", sqlite3_errstr(result));
    }
}

SQLTools::Db SQLTools::OpenOrCreateDB(const std::string& name, bool repair) {
    const std::string path = Util::GetWritablePath(name);
    Opened opened = file_exists(path) ? open_existing(path) : Opened{create(name, path)};
    // The damaged file is already closed here, so it can be moved.
    if (opened.damaged && repair && set_aside(path)) opened.db = create(name, path);
    return std::move(opened.db);
}

SQLTools::Db SQLTools::OpenDB(const std::string& path) {
    if (!file_exists(path)) {
        VLog::LogWarning("database not exist.\tdbPath[{0}]", path);
        return {};
    }
    Db db = open(path, SQLITE_OPEN_READONLY);
    if (!db) {
        VLog::LogError("database exist but open error.\tdbPath[{0}]", path);
    } else if (!DBIntegrityCheck(db.get())) {
        VLog::LogError(kNotValid, path);
        db.reset();
    }
    return db;
}

// What an earlier run was ended in has to be put right first, so this may write.
SQLTools::Db SQLTools::PeekDB(const std::string& path) { return open(path, SQLITE_OPEN_READWRITE); }

bool SQLTools::DBIntegrityCheck(sqlite3* db) { return check(db, "PRAGMA integrity_check;"); }

bool SQLTools::DBQuickCheck(sqlite3* db) { return check(db, "PRAGMA quick_check;"); }

void SQLTools::SetDBSyncModeOff(sqlite3* db) {
    // Every level but 0 counts as on. Without a database there is no row, and nothing is changed.
    const auto is_on = [db] {
        Statement mode(db, "PRAGMA synchronous;");
        return mode.step() && mode.integer(0) != 0;
    };
    if (!is_on()) return;
    execute(db, "PRAGMA synchronous=OFF;");
    execute(db, "PRAGMA journal_mode=WAL;");
}

void SQLTools::SetDBSyncModeOn(sqlite3* db) {
    execute(db, "PRAGMA synchronous=EXTRA;");
    // A database remembers its log from a run that had the setting.
    execute(db, "PRAGMA journal_mode=DELETE;");
}

bool SQLTools::CreateBasicDbInfo(sqlite3* db) { return execute(db, kTables); }

bool SQLTools::UpdatefileDataInfo(sqlite3* db, std::string_view path, int version,
                                  std::string_view md5, std::span<const std::uint8_t> data) {
    // The path is the primary key, so an earlier row for it is replaced whole.
    return Statement(db,
                     "replace into update_file_info (path, version, md5, data, data_len) values "
                     "(?,?,?,?,?)",
                     path, version, md5, data, static_cast<int>(data.size()))
        .run();
}

}  // namespace client
