/*
 * Keeps what is recorded about resources in SQLite, with versions and client numbers copied into
 * memory. Lookups of those take only the shared memory lock and so don't wait for queries;
 * checksums and data are read from the database. Writes reach the database first and memory only
 * when that succeeded. Where both locks are needed, `db_lock_` is taken before `memory_lock_`, and
 * keeping to that order prevents a deadlock.
 */
#include "resources/res_database.h"

#include "core/vlog.h"

namespace client {
namespace {

PathMap<int> read_numbers(sqlite3* db, std::string_view query) {
    PathMap<int> numbers;
    for (Statement rows(db, query); rows.step();) numbers.emplace(rows.text(0), rows.integer(1));
    return numbers;
}

}  // namespace

void ResDatabase::hold(SQLTools::Db db) {
    // Both tables are read before any lock is taken, so others wait only for the exchange. The
    // connection and its copies then change together.
    PathMap<int> versions = read_numbers(db.get(), "select path, version from update_file_info");
    PathMap<int> info = read_numbers(db.get(), "select info_type, info_value from client_info");
    const std::lock_guard db_guard(db_lock_);
    const std::lock_guard memory_guard(memory_lock_);
    db_ = std::move(db);
    versions_ = std::move(versions);
    client_info_ = std::move(info);
}

bool ResDatabase::is_open() const {
    const std::lock_guard guard(db_lock_);
    return db_ != nullptr;
}

int ResDatabase::look_up(const PathMap<int>& map, std::string_view key) const {
    const std::shared_lock guard(memory_lock_);
    const auto found = map.find(key);
    // An unknown key gives 0, just like a stored 0.
    return found == map.end() ? 0 : found->second;
}

int ResDatabase::version(std::string_view path) const { return look_up(versions_, path); }

int ResDatabase::client_info(std::string_view key) const { return look_up(client_info_, key); }

std::string ResDatabase::md5(std::string_view path) const {
    const std::lock_guard guard(db_lock_);
    Statement row(db_.get(), "select md5 from update_file_info where path = ?", path);
    return row.step() ? std::string(row.text(0)) : std::string();
}

std::optional<Bytes> ResDatabase::data(std::string_view path) const {
    const std::lock_guard guard(db_lock_);
    Statement row(db_.get(), "select data from update_file_info where path = ?", path);
    // No row and a NULL both give none, while an empty blob gives empty bytes. The copy is needed
    // because SQLite's memory ends with the statement.
    if (!row.step() || row.is_null(0)) return {};
    const auto data = row.blob(0);
    return Bytes(data.begin(), data.end());
}

bool ResDatabase::record(std::string_view path, int version, std::string_view md5) {
    const std::lock_guard guard(db_lock_);
    if (!run({db_.get(), "replace into update_file_info (path, version, md5) values (?,?,?)", path,
              version, md5})) {
        return false;
    }
    const std::lock_guard memory_guard(memory_lock_);
    versions_[path] = version;
    return true;
}

bool ResDatabase::set_client_info(std::initializer_list<ClientNumber> numbers) {
    const std::lock_guard guard(db_lock_);
    bool stored = run({db_.get(), "begin"});
    for (const auto& [key, value] : numbers) {
        // After the first failure nothing more is run: if the second of three numbers fails, the
        // first is rolled back and memory stays as it was.
        stored = stored &&
                 run({db_.get(), "replace into client_info (info_type, info_value) values (?,?)",
                      key, value});
    }
    if (!stored || !run({db_.get(), "commit"})) {
        Statement(db_.get(), "rollback").run();
        return false;
    }
    const std::lock_guard memory_guard(memory_lock_);
    for (const auto& [key, value] : numbers) client_info_[key] = value;
    return true;
}

bool ResDatabase::run(Statement statement) {
    if (statement.run()) return true;
    // Callers hold `db_lock_`, so the message belongs to this statement and not to another
    // thread's.
    if (db_) VLog::LogError("can't record: {0}", sqlite3_errmsg(db_.get()));
    return false;
}

}  // namespace client
