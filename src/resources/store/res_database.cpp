#include "resources/store/res_database.h"

#include "core/log/vlog.h"

namespace client {

void ResDatabase::hold(SQLTools::Db db) {
    const std::lock_guard guard(lock_);
    db_ = std::move(db);
    client_info_.clear();
    Statement rows(db_.get(), "select info_type, info_value from client_info");
    while (rows.step()) client_info_.emplace(rows.text(0), rows.integer(1));
}

bool ResDatabase::is_open() const {
    const std::lock_guard guard(lock_);
    return db_ != nullptr;
}

void ResDatabase::for_each_file(
    const std::function<void(std::string_view path, int version)>& use) const {
    const std::lock_guard guard(lock_);
    Statement rows(db_.get(), "select path, version from update_file_info");
    while (rows.step()) use(rows.text(0), rows.integer(1));
}

std::optional<Bytes> ResDatabase::data(std::string_view path) const {
    const std::lock_guard guard(lock_);
    Statement row(db_.get(), "select data from update_file_info where path = ?", path);
    if (!row.step() || row.is_null(0)) return {};
    const auto data = row.blob(0);
    return Bytes(data.begin(), data.end());
}

bool ResDatabase::record(std::string_view path, int version, std::string_view md5) {
    const std::lock_guard guard(lock_);
    return store({db_.get(), "replace into update_file_info (path, version, md5) values (?,?,?)",
                  path, version, md5},
                 path);
}

int ResDatabase::client_info(std::string_view key) const {
    const std::lock_guard guard(lock_);
    const auto found = client_info_.find(key);
    return found == client_info_.end() ? 0 : found->second;
}

bool ResDatabase::set_client_info(std::initializer_list<ClientNumber> numbers) {
    const std::lock_guard guard(lock_);
    bool stored = store({db_.get(), "begin"}, "the client's numbers");
    for (const auto& [key, value] : numbers) {
        stored = stored &&
                 store({db_.get(), "replace into client_info (info_type, info_value) values (?,?)",
                        key, value},
                       key);
    }
    if (!stored || !store({db_.get(), "commit"}, "the client's numbers")) {
        Statement(db_.get(), "rollback").run();
        return false;
    }
    for (const auto& [key, value] : numbers) client_info_[key] = value;
    return true;
}

bool ResDatabase::store(Statement statement, std::string_view key) {
    if (statement.run()) return true;
    if (db_) VLog::LogError("can't record {0}: {1}", key, sqlite3_errmsg(db_.get()));
    return false;
}

}  // namespace client
