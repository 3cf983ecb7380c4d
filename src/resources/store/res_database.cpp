/*
 * Keeps a table of files with versions, digests and contents, and a small table of numbers, in one
 * SQLite database. `hold` swaps the connection and copies the numbers into memory, so
 * `client_info` answers without the disk, while file rows are queried each time. Writes go through
 * `change`, which wraps them in a transaction and touches the copy in memory only after the
 * commit. `lock_` guards the connection and `numbers_lock_` the copy; `change` takes them in that
 * order.
 */
#include "resources/store/res_database.h"

#include <algorithm>

#include "core/log/vlog.h"

namespace client {

void ResDatabase::hold(SQLTools::Db db) {
    const std::scoped_lock guard(lock_, numbers_lock_);
    db_ = std::move(db);
    // The loop below uses `emplace`, which doesn't overwrite: without this, numbers of the
    // database before would win over the new ones.
    client_info_.clear();
    Statement rows(db_.get(), "select info_type, info_value from client_info");
    while (rows.step()) client_info_.emplace(rows.text(0), rows.integer(1));
}

bool ResDatabase::is_open() const {
    const std::lock_guard guard(lock_);
    return db_ != nullptr;
}

// `use` runs while `lock_` is held, and that mutex isn't recursive: a callback that asks this same
// database for rows would block forever. The path is a view into the current row, so copy it to
// keep it.
void ResDatabase::for_each_file(
    const std::function<void(std::string_view path, int version)>& use) const {
    const std::lock_guard guard(lock_);
    Statement rows(db_.get(), "select path, version from update_file_info");
    while (rows.step()) use(rows.text(0), rows.integer(1));
}

void ResDatabase::for_each_row(const std::function<void(const FileRow&)>& use) const {
    const std::lock_guard guard(lock_);
    Statement rows(db_.get(), "select path, version, md5 from update_file_info");
    while (rows.step()) use({rows.text(0), rows.integer(1), rows.text(2)});
}

std::optional<Bytes> ResDatabase::data(std::string_view path) const {
    const std::lock_guard guard(lock_);
    Statement row(db_.get(), "select data from update_file_info where path = ?", path);
    // No row and a row without contents both give none. An empty blob that isn't null gives empty
    // bytes.
    if (!row.step() || row.is_null(0)) return {};
    const auto data = row.blob(0);
    return Bytes(data.begin(), data.end());
}

std::optional<std::string> ResDatabase::md5(std::string_view path) const {
    const std::lock_guard guard(lock_);
    Statement row(db_.get(), "select md5 from update_file_info where path = ?", path);
    if (!row.step()) return {};
    return std::string(row.text(0));
}

bool ResDatabase::holds(const FileRow& file) const {
    const std::lock_guard guard(lock_);
    return Statement(db_.get(),
                     "select 1 from update_file_info where path = ? and version = ? and "
                     "lower(md5) = lower(?)",
                     file.path, file.version, file.md5)
        .step();
}

bool ResDatabase::record(std::span<const FileRow> files) {
    const auto record_one = [this](const FileRow& file) {
        return store(
            {db_.get(), "replace into update_file_info (path, version, md5) values (?,?,?)",
             file.path, file.version, file.md5},
            file.path);
    };
    // Without files there is no transaction and no wait for the disk. `all_of` stops at the first
    // row that fails, and `change` then rolls back those before it.
    return files.empty() || change({}, [&] { return std::ranges::all_of(files, record_one); });
}

bool ResDatabase::forget(std::span<const std::string> paths,
                         std::initializer_list<ClientNumber> numbers) {
    const auto forget_one = [this](const std::string& path) {
        return store({db_.get(), "delete from update_file_info where path = ?", path}, path);
    };
    return change(numbers, [&] { return std::ranges::all_of(paths, forget_one); });
}

int ResDatabase::client_info(std::string_view key) const {
    const std::lock_guard guard(numbers_lock_);
    const auto found = client_info_.find(key);
    return found == client_info_.end() ? 0 : found->second;
}

bool ResDatabase::set_client_info(std::initializer_list<ClientNumber> numbers) {
    // Each start sets some to what they are, and a full disk must be no hindrance to that.
    const auto holds = [this](const ClientNumber& number) {
        const std::lock_guard guard(numbers_lock_);
        const auto found = client_info_.find(number.first);
        // A missing number isn't the same as a stored 0, although `client_info` gives 0 for both:
        // setting 0 for the first time does write.
        return found != client_info_.end() && found->second == number.second;
    };
    // One number that differs is enough to write them all, again in one transaction.
    return std::ranges::all_of(numbers, holds) || change(numbers, [] { return true; });
}

bool ResDatabase::change(std::initializer_list<ClientNumber> numbers,
                         const std::function<bool()>& rows) {
    constexpr std::string_view kAll = "what has changed";
    const auto set = [this](const ClientNumber& number) {
        return store({db_.get(), "replace into client_info (info_type, info_value) values (?,?)",
                      number.first, number.second},
                     number.first);
    };
    const std::lock_guard guard(lock_);
    // The steps run from left to right and stop at the first failure, so `commit` is reached only
    // when each row and each number was stored.
    if (!store({db_.get(), "begin"}, kAll) || !rows() || !std::ranges::all_of(numbers, set) ||
        !store({db_.get(), "commit"}, kAll)) {
        Statement(db_.get(), "rollback").run();
        return false;
    }
    // Only now, after the commit: a change that failed leaves the numbers in memory as they were.
    const std::lock_guard numbers_guard(numbers_lock_);
    for (const auto& [key, value] : numbers) client_info_[std::string(key)] = value;
    return true;
}

bool ResDatabase::store(Statement statement, std::string_view key) {
    if (statement.run()) return true;
    // The caller still holds `lock_`, so the message belongs to this statement. Without a
    // connection there is none to ask for, and the failure goes unlogged.
    if (db_) VLog::LogError("can't record {0}: {1}", key, sqlite3_errmsg(db_.get()));
    return false;
}

}  // namespace client
