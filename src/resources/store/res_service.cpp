/*
 * Tells for each resource which version is there, whether a newer one is published and where the
 * copy to use lies, and passes downloads to a queue. `Reset` opens the databases and fills
 * `table_`, which joins their versions with those of the packaged list and the server's list; most
 * questions are answered from it under a shared lock. A database's connection is changed through
 * `hold`, which refills that source's versions. Reading takes two steps: the versions give a
 * status, and the status gives a path or bytes.
 */
#include "resources/store/res_service.h"

#include <algorithm>
#include <charconv>
#include <filesystem>

#include "core/data/json_helper.h"
#include "core/data/release_signature.h"
#include "core/data/rot_encrypt.h"
#include "core/files/dll_status.h"
#include "core/files/file_helper_ex.h"
#include "core/files/files.h"
#include "core/log/vlog.h"
#include "core/settings/common_const.h"
#include "core/text/format.h"
#include "core/text/text.h"
#include "core/util/util.h"
#include "core/z_client_proxy.h"
#include "native/release_line.h"
#include "resources/store/content_place.h"
#include "resources/store/unpacked_archive.h"

namespace client {
namespace {

constexpr std::string_view kScriptPackages = "/scriptspak";

// What `read` makes of the text; none when there is no text, or it is damaged, which is logged.
template <typename Read>
auto read_list(std::string_view complaint, const std::string& path, const std::string& text,
               Read read) -> std::optional<decltype(read(text))> {
    if (text.empty()) return {};
    try {
        return read(text);
    } catch (const JsonError& error) {
        VLog::LogError(complaint, path + ": " + error.what());
        return {};
    }
}

// A file whose size can't be asked for counts as gone, whatever the reason. With an error code the
// call doesn't throw.
bool is_gone_or_empty(const std::string& place) {
    std::error_code gone;
    const std::uintmax_t size = std::filesystem::file_size(place, gone);
    return gone || size == 0;
}

// The first start copies the packaged scripts into the writable folder, under another name.
std::string copied_scripts(const std::string& path) {
    constexpr std::string_view kName = "scriptspak", kCopy = "scriptspak_source";
    std::string out = path;
    // The new name begins with the old one, so the search has to go on behind what was put in;
    // otherwise it would find the same place forever. "/scriptspak/a" becomes
    // "/scriptspak_source/a".
    for (std::size_t at = 0; (at = out.find(kName, at)) != out.npos; at += kCopy.size()) {
        out.replace(at, kName.size(), kCopy);
    }
    return out;
}

}  // namespace

template <typename Read>
auto ResService::read_newest_list(std::string_view complaint, const std::string& path, Read read) {
    const auto attempt = [&] {
        return read_list(complaint, path, FileHelperEx::ReadAllText(path), read);
    };
    auto list = attempt();
    // A list that was parsed without a file in the writable folder came from the package. Then the
    // downloaded one may be recorded but gone, so this is checked like a damaged one.
    const bool was_read = list && file_exists(Util::GetWritablePath(path));
    // Only a dropped file leads to a second attempt, and there is no third: with the download out
    // of the way, the packaged copy can serve.
    if (!was_read && drop_if_damaged(path)) list = attempt();
    return list;
}

// ---- Life ----

ResService::ResService() = default;
ResService::~ResService() = default;

// The order matters: `add_lost_files` goes through the records and asks whether the downloaded
// database is open, so both have to be opened before it.
void ResService::Reset() {
    CloseAllDB();
    SQLTools::Db info = SQLTools::OpenOrCreateDB(kRecords, true);
    if (info) {
        if (!BOpenDatabaseWithSyncOff) SQLTools::SetDBSyncModeOn(info.get());
        set_sync_mode(info.get(), "[key-path]:Open Info DataBase With Sync Off");
    } else {
        VLog::LogError("open info db error");
    }
    // This is done even when opening failed: an empty handle closes the database and takes its
    // versions out of the table.
    hold(m_info_db, std::move(info), &LocalVersions::info);
    CommonProxy::ResLevel = GetLocalLevel();
    OpenDataNetDB();
    InitLocalVersionJson();
    add_lost_files(suspects_);
    // `std::exchange` empties the set before the first file is looked at, so
    // `GetLocalResourceStatus` no longer passes over these paths.
    for (const std::string& path : std::exchange(suspects_, {})) drop_if_damaged(path);
}

// Who opens a bundle hears that something is wrong with it. Other files are read by path: in place
// of one that is gone the packaged copy would serve without a word, and an empty one is a script
// without any fault.
void ResService::add_lost_files(std::set<std::string>& lost) const {
    // None stays where it came.
    const auto is_used_up = [](std::string_view path) {
        return path.ends_with(".zip") || path.starts_with(kUnpacked) || path == DllStatus::kModule;
    };
    m_info_db.for_each_file([&](std::string_view path, int) {
        // A recorded database is lost when it couldn't be opened, even if its file is there.
        // Anything else that stays in its place is looked up on the disk.
        const bool is_lost = path.ends_with(kDatabase)
                                 ? !m_data_db_from_net.is_open()
                                 : !path.starts_with("/assetbundle/") && !is_used_up(path) &&
                                       is_gone_or_empty(place_of(path));
        // The files are only collected here. The records are locked while this callback runs, so
        // whatever changes them has to wait until the loop is over.
        if (is_lost) lost.emplace(path);
    });
}

void ResService::Update(float /*deltaTime*/) { downloads_.update(); }

// The databases close last: a closed one records nothing, so a download that ended after that
// would leave no row.
void ResService::OnDestroy() {
    StopDownloadOrWriteFile();
    downloads_.shut_down();
    CloseAllDB();
}

// With the connections go the versions that they gave to the table. Those of the packaged list and
// the server's list stay.
void ResService::CloseAllDB() {
    hold(m_info_db, nullptr, &LocalVersions::info);
    hold(m_data_db_from_net, nullptr, &LocalVersions::net);
    hold(m_data_db_from_package, nullptr, &LocalVersions::package);
}

void ResService::OpenDataNetDB() {
    // An open database isn't replaced. To read one that has newly arrived, call `CloseDataNetDB`
    // first.
    if (m_data_db_from_net.is_open()) {
        VLog::LogWarning("OpenDataNetDB\tData DB already opened.");
        return;
    }
    SQLTools::Db data = SQLTools::OpenDB(Util::GetWritablePath(GetDataDBPath()));
    if (data) {
        set_sync_mode(data.get(), "[key-path]:Open Data DataBase With Sync Off");
    } else {
        VLog::LogWarning("OpenDataNetDB open data db error");
    }
    hold(m_data_db_from_net, std::move(data), &LocalVersions::net);
}

void ResService::CloseDataNetDB() { hold(m_data_db_from_net, nullptr, &LocalVersions::net); }

std::string ResService::GetDataDBPath() {
    return ROTEncrypt::Encode(format("pack/dbpack/{0}_data_res.vzdb", Util::kPlatform));
}

// Whatever name a database is published under, it has this one place on the disk, so there can be
// only one at a time. Other files lie under their own path.
std::string ResService::place_of(std::string_view path) {
    return Util::GetWritablePath(path.ends_with(kDatabase) ? GetDataDBPath() : path);
}

// `source` names the field of `LocalVersions` that this database fills. Its rows are read with
// `table_lock_` held, which locks the database in turn. So code that holds a database's lock, such
// as a callback of `for_each_file`, must not ask for `table_lock_`.
void ResService::hold(ResDatabase& database, SQLTools::Db db, int LocalVersions::*source) {
    database.hold(std::move(db));
    const std::lock_guard guard(table_lock_);
    // A path that the new database lacks would otherwise keep its old version.
    table_.forget(source);
    // The studio signs files, not rows.
    const bool may_hold_scripts = source != &LocalVersions::net || release_key.empty();
    // When a release key is set, paths for which `holds_scripts` is true are left out for the
    // downloaded database. Their `net` version stays 0, so another source has to provide them.
    database.for_each_file([&](std::string_view path, int version) {
        if (may_hold_scripts || !native::holds_scripts(path)) table_.set(path, source, version);
    });
}

// This only ever turns syncing off. Turning it on is up to the caller, as `Reset` does for the
// records.
void ResService::set_sync_mode(sqlite3* db, std::string_view message) const {
    if (!BOpenDatabaseWithSyncOff) return;
    VLog::Log(message);
    SQLTools::SetDBSyncModeOff(db);
}

// ---- What there should be ----

std::string ResService::GetRemoteListPath(std::string_view name) {
    return format("/version/remote/{0}_{1}.json", Util::kPlatform, name);
}

void ResService::ReloadRemoteVersionJson() {
    auto list = read_newest_list("The server's list can't be read: {0}",
                                 GetRemoteListPath("remote_file"), read_res_list);
    // What can't come is removed before the table sees it. Its remote version is then 0, as if it
    // weren't published, and `CheckIsNeedUpdate` doesn't ask for it.
    if (list) std::erase_if(*list, [this](const auto& file) { return !can_come(file.first); });
    const std::size_t count = list ? list->size() : 0;
    {
        // Reading and parsing are done by now, so those who ask the table wait only for the
        // exchange. A list that couldn't be read is replaced by an empty one; the list before it
        // doesn't stay.
        const std::lock_guard guard(table_lock_);
        table_.set_remote_list(std::move(list).value_or(ResList()));
    }
    VLog::Log("reload remote version json finish: {0}", count);
}

bool ResService::has_remote_list() const {
    const std::shared_lock guard(table_lock_);
    return table_.has_remote_list();
}

int ResService::GetRemoteResVersion(std::string_view path) const {
    {
        const std::shared_lock guard(table_lock_);
        const int version = table_[path].remote.version;
        // A 0 is worth a warning only when there is a list that should have named the file. The
        // block ends before the logging, so that nobody waits for it with the table locked.
        if (version != 0 || !table_.has_remote_list()) return version;
    }
    VLog::LogWarning("GetRemoteResVersion error {0} not exist in remote_res_list  resLevel:{1}",
                     path, CommonProxy::ResLevel.load());
    return 0;
}

std::string ResService::GetRemoteResMd5(std::string_view path) const {
    const std::shared_lock guard(table_lock_);
    // The string is copied while the lock is held, since the next list replaces the rows.
    return table_[path].remote.md5;
}

std::int64_t ResService::GetRemoteResSize(std::string_view path) const {
    const std::shared_lock guard(table_lock_);
    return table_[path].remote.size;
}

void ResService::ReloadRemainFileJson() {
    if (ignoreRemainJson) {
        if (!table_.has_remote_list()) {
            VLog::LogWarning(
                "ReloadRemainFileJson   loading remain.json from remote.json,but remote.json is "
                "empty.");
            // This has to come before the shared lock below: it takes the same lock exclusively
            // and would wait for itself.
            ReloadRemoteVersionJson();
        }
        const std::shared_lock guard(table_lock_);
        // In this mode everything that the server's list names counts as remaining, whether it is
        // already here or not.
        remain_files_ = table_.remote_paths();
    } else {
        // A list that can't be read gives none, which `knows_what_remains` tells apart from an
        // empty list.
        remain_files_ = read_newest_list("The list of what remains can't be read: {0}",
                                         GetRemoteListPath("remain_file"), read_path_list);
    }
    VLog::Log("ResService.ReloadRemainFileJson\tremainFileList.Length[{0}]",
              remain_files_ ? remain_files_->size() : 0);
}

void ResService::set_remainFileList(std::optional<std::vector<std::string>> files) {
    remain_files_ = std::move(files);
}

// An empty list counts as known: nothing remains. Without the server's list the names alone are
// not enough, for versions, sizes and digests come from there.
bool ResService::knows_what_remains() const { return remain_files_ && table_.has_remote_list(); }

void ResService::OnUpdateFinish() {
    VLog::Log("ResService.OnUpdateFinish");
    if (!CommonProxy::IsFullPackage()) {
        // The server's list comes first, because the list of what remains may be made from it.
        ReloadRemoteVersionJson();
        ReloadRemainFileJson();
    }
    SetClientInfo("never_download_sqlite", 1);
}

void ResService::ClearList() {
    if (!CommonProxy::IsFullPackage()) return;
    VLog::Log("ResService clear local res md5 and remote_res_list");
    const std::lock_guard guard(table_lock_);
    // Only the server's list is emptied; the versions of what is installed stay. From here on each
    // remote version is 0, so `CheckIsNeedUpdate` answers false.
    table_.set_remote_list({});
}

// ---- What there is ----

void ResService::InitLocalVersionJson() {
    // Once is enough, since closing the databases doesn't touch these versions. If the list can't
    // be read the flag stays false, and the next `Reset` tries again.
    if (has_packaged_list_) return;
    const auto list =
        read_list("The packaged list can't be read: {0}", kPackaged,
                  FileHelperEx::ReadAllTextInStreamingAsset(kPackaged), read_res_list);
    if (!list) return;
    const std::lock_guard guard(table_lock_);
    for (const auto& [path, info] : *list) {
        table_.set(path, &LocalVersions::json, info.version);
        add_content_folder(path);
    }
    has_packaged_list_ = true;
}

LocalVersions ResService::local_versions(const ResRow& row) const {
    LocalVersions versions = row.local;
    // Until the packaged list has been read, the package is taken to have everything in version 1.
    // A resource that no database knows is then looked for there instead of being reported
    // missing, and a download of version 1 still wins, because `newest_copy` prefers it when they
    // are equal.
    if (!has_packaged_list_) versions.json = 1;
    return versions;
}

int ResService::installed_version(const ResRow& row) const {
    const LocalVersions versions = local_versions(row);
    // The first source that has the resource decides, not the greatest number: `info` 3 and `net`
    // 5 give 3. The packaged list counts only when no database has it.
    for (const int version : {versions.info, versions.net, versions.package}) {
        if (version != 0) return version;
    }
    return versions.json;
}

int ResService::GetLocalResVersion(std::string_view path) const {
    const std::shared_lock guard(table_lock_);
    return installed_version(table_[path]);
}

bool ResService::CheckIsNeedUpdate(std::string_view file) const {
    return CheckIsNeedUpdate(file, GetRemoteResVersion(file));
}

bool ResService::CheckIsNeedUpdate(std::string_view file, int remoteVersion) const {
    // Equal versions need no update: 7 here and 7 there give false, 0 here and 7 there give true.
    // A remote version of 0 means that the file isn't published, so there is nothing to fetch.
    if (remoteVersion != 0) return GetLocalResVersion(file) < remoteVersion;
    VLog::Log("[KeyPath]CheckIsNeedUpdate remote version not exist   {0} ", file);
    return false;
}

// Finds a recorded file whose version is the listed one but whose digest differs, which comparing
// versions can't show. It answers false when digests aren't checked, the list gives none or the
// file has no record.
bool ResService::has_another(std::string_view path, const DataInfo& listed) const {
    if (!WWWDownloader2::BCheckMd5 || listed.md5.empty()) return false;
    const std::optional<std::string> md5 = m_info_db.md5(path);
    return md5 && GetLocalResVersion(path) == listed.version &&
           in_lower_case(*md5) != in_lower_case(listed.md5);
}

std::int64_t ResService::BatchEnsureFileList(std::span<const std::string> files,
                                             std::vector<std::string>& output) const {
    VLog::Log("[KeyPath] BatchEnsureFileList input_filelist_count[{0}]", files.size());
    std::int64_t size = 0;
    std::vector<std::string_view> unpublished;
    {
        // One lock for the whole loop makes all answers come from the same state of the table.
        const std::shared_lock guard(table_lock_);
        for (const std::string& file : files) {
            const ResRow row = table_[file];
            if (row.remote.version == 0) {
                // These are put aside because `CheckIsNeedUpdate` locks the table again, which
                // must not happen inside this block. The views point into `files`, which outlives
                // them.
                unpublished.push_back(file);
            } else if (installed_version(row) < row.remote.version) {
                // Paths are added behind what `output` already holds, while the returned size
                // covers this call alone. A file that is named twice is added and counted twice.
                output.push_back(CommonProxy::NormalizePath(file));
                size += row.remote.size;
            }
        }
    }
    for (const std::string_view file : unpublished) CheckIsNeedUpdate(file);  // logs it
    VLog::Log("[KeyPath] BatchEnsureFileList output_filelist_count[{0}]  download_size[{1}]",
              output.size(), size);
    return size;
}

// ---- Where it is ----

LocalResourceStatus ResService::GetLocalResourceStatus(std::string_view path) const {
    const LocalVersions versions = [&] {
        const std::shared_lock guard(table_lock_);
        return local_versions(table_[path]);
    }();
    // Before the records are open, what lies in the writable folder counts as newer than the
    // package's copy: `make_way_for_new_package` has seen to that.
    if (!BResReadOutSide() && m_info_db.is_open()) return newest_copy(versions);
    // Here it counts that the file exists, not which version it has: it wins even over a newer one
    // in a database. A suspect is passed over, so that the sources below can serve.
    if (file_exists(Util::GetWritablePath(path)) &&
        !suspects_.contains(CommonProxy::NormalizePath(path))) {
        return READ_PERSISTENTDATA;
    }
    if (versions.net > 0) return READ_DATABASE_FROM_NET;
    if (versions.package > 0) return READ_DATABASE_FROM_PACKAGE;
    // While the packaged list is unread `json` is 1, so the answer is then the package and not
    // `RESOURCE_NOT_FOUND`.
    return versions.json > 0 ? READ_STREAMINGASSETS : RESOURCE_NOT_FOUND;
}

ResLoadInfo ResService::GetResLoadInfo(std::string_view path) const {
    return {CommonProxy::NormalizePath(path), GetLocalResourceStatus(path)};
}

std::optional<Bytes> ResService::ReadFileWithVersion(const std::string& path) {
    return ReadFileWithVersion(path, GetLocalResourceStatus(path));
}

std::optional<Bytes> ResService::ReadFileWithVersion(const std::string& path,
                                                     LocalResourceStatus status) {
    if (BResReadOutSide()) return FileHelperEx::ReadAllBytes(path);
    switch (status) {
        case READ_PERSISTENTDATA:
            // The file was there when its status was found, or at least recorded, but is gone now.
            // Once it has been dropped, the shorter form asks for the status anew and another
            // source can serve; with the old status this would end up here again.
            if (!file_exists(Util::GetWritablePath(path)) && drop_if_damaged(path)) {
                return ReadFileWithVersion(path);
            }
            return FileHelperEx::ReadAllBytes(path);
        case READ_DATABASE_FROM_NET:
            return m_data_db_from_net.data(path);
        case READ_DATABASE_FROM_PACKAGE:
            return m_data_db_from_package.data(path);
        case RESOURCE_NOT_FOUND:
            VLog::Log("[KeyPath]ResService->ReadFileWithVersion: Local resource {0} not found",
                      path);
            return {};
        case READ_STREAMINGASSETS:
            break;
    }
    // Only the packaged copy is left, also for a status outside the enumeration.
    return FileHelperEx::ReadAllBytesInStreamingAsset(path);
}

namespace {

// Whether a copy in this state is a file; logged when it isn't.
bool is_file(const std::string& path, LocalResourceStatus status, std::string_view operation) {
    if (status == RESOURCE_NOT_FOUND) {
        VLog::Log("[KeyPath]ResService->{0}: Local resource {1} not found", operation, path);
        return false;
    }
    // A row in a database has no path of its own; its bytes come through `ReadFileWithVersion`.
    if (status == READ_DATABASE_FROM_NET || status == READ_DATABASE_FROM_PACKAGE) {
        VLog::LogWarning(
            "[KeyPath]ResService->{0}: resource is in database, cannot load with path\tpath[{1}]",
            operation, path);
        return false;
    }
    return true;
}

}  // namespace

std::string ResService::GetFilePathWithVersion(const std::string& path,
                                               LocalResourceStatus status) const {
    if (!is_file(path, status, "GetFilePathWithVersion")) return {};
    if (status == READ_PERSISTENTDATA) return Util::GetWritablePath(path);
    // The status says that the scripts are in the package, but they are read from the copy that
    // the first start made in the writable folder.
    if (path.starts_with(kScriptPackages)) return Util::GetWritablePath(copied_scripts(path));
    return Util::GetReadOnlyPath(path);
}

std::string ResService::GetFilePathWithVersionForLoadFromFile(const std::string& path,
                                                              LocalResourceStatus status) const {
    // This comes before the status is looked at, so in this mode a path is returned even for a
    // resource that wasn't found.
    if (BResReadOutSide()) return Util::GetReadablePathForLoadFromFile(path);
    if (!is_file(path, status, "GetFilePathWithVersionForLoadFromFile")) return {};
    if (status == READ_PERSISTENTDATA) return Util::GetReadablePathForLoadFromFile(path);
    if (path.starts_with(kScriptPackages)) {
        return Util::GetReadablePathForLoadFromFile(copied_scripts(path));
    }
    return Util::GetReadOnlyPathForLoadFromFile(path);
}

std::string ResService::GetFilePathWithVersion(const std::string& path) const {
    return GetFilePathWithVersion(path, GetLocalResourceStatus(path));
}

std::string ResService::GetFilePathWithVersionForLoadFromFile(const std::string& path) const {
    return GetFilePathWithVersionForLoadFromFile(path, GetLocalResourceStatus(path));
}

// ---- Numbers that last ----

void ResService::SetClientInfo(std::string_view key, int value) {
    VLog::Log("[KeyPath] set {0} with {1}", key, value);
    m_info_db.set_client_info(key, value);
}

int ResService::packaged_number(const std::string& path) {
    const std::string text = FileHelperEx::ReadAllTextInStreamingAsset(path);
    int number = 0;
    // Reading stops at the first character that isn't a digit, and `number` stays 0 when the text
    // doesn't begin with one: "12" with a line break gives 12, while an empty text or one with a
    // leading space gives 0.
    std::from_chars(text.data(), text.data() + text.size(), number);
    return number;
}

int ResService::GetGlobalVersion() const {
    const int version = GetClientInfo("local_version");
    // A 0 means that no version was recorded yet; then the package's own number holds.
    return version != 0 ? version : packaged_number("version/version.txt");
}

void ResService::SetLocalLevel(int level) {
    SetClientInfo("local_level", level);
    // The level is kept twice, in the records and in `CommonProxy`; whoever sets one has to set
    // the other.
    CommonProxy::ResLevel = level;
}

void ResService::SetTempVersion(int version) {
    if (version != GetTempVersion()) SetClientInfo("tmp_version", version);
}

void ResService::RecordPackage(int version, int level, int tempVersion, int installNumber) {
    VLog::Log("[KeyPath] set the installed package to version {0}, level {1}, installation {2}",
              version, level, installNumber);
    // All of these go into one transaction. `is_new_package` compares the three "origin" numbers,
    // and once they match, `make_way_for_new_package` has nothing more to do: they must not be
    // stored without the rest.
    m_info_db.set_client_info({{"origin_engineversion", CommonConst::EngineVersion},
                               {"origin_level", level},
                               {"origin_version", version},
                               {"local_version", version},
                               {"local_level", level},
                               {"tmp_version", tempVersion},
                               {"installed_number", installNumber}});
    CommonProxy::ResLevel = level;
}

void ResService::SetInstallNumber(int number) {
    // A negative number leaves the recorded one as it is.
    if (number >= 0) SetClientInfo("installed_number", number);
}

bool ResService::VerifyDataDB() const {
    const int version = GetDataNetDBInfo("db_version");
    VLog::Log("Data DB Info\tdb_level[{0}]\tdb_version[{1}]\tdb_sql_level[{2}]",
              GetDataNetDBInfo("db_level"), version, GetDataNetDBInfo("db_sql_level"));
    // Without a recorded version the number is 0, and the check fails. The two levels are only
    // logged.
    return version > 0;
}

// ---- Downloads ----

void ResService::CreateNewLoadQuest(std::string_view path, int priority,
                                    DownloadFileCompleteCallback callback, bool was_refused) {
    DownResInfo request;
    request.Path = CommonProxy::NormalizePath(path);
    // By its size a large file is known, which goes on where it was cut off.
    request.size = GetRemoteResSize(request.Path);
    // Only a download that can be continued keeps its size here. For others the overload below
    // takes it from the list into `ListedSize`.
    if (!WWWDownloader2::is_continued(request)) request.size = 0;
    request.OutputPath = Util::GetWritablePath(request.Path);
    request.md5 = GetRemoteResMd5(request.Path);
    request.version = GetRemoteResVersion(request.Path);
    request.priority = priority;
    if (was_refused) {
        // The count starts one below the maximum: 2 when that is 3. A maximum of 0 gives 0 and not
        // -1.
        request.RetryTime = std::max(DownloadQueue::m_download_max_retry_time - 1, 0);
        request.IsForFirst = true;
    }
    request.Callback = std::move(callback);
    CreateNewLoadQuest(std::move(request));
}

void ResService::CreateNewLoadQuest(DownResInfo request) {
    request.Path = CommonProxy::NormalizePath(request.Path);
    const std::int64_t size = request.size > 0 ? request.size : GetRemoteResSize(request.Path);
    // A size of 0 means unknown here, not empty, so `ListedSize` is left alone.
    if (size > 0) request.ListedSize = size;
    // A list may leave a size out: that nothing is to come only the digest tells.
    if (in_lower_case(request.md5) == CommonProxy::MD5Buffer({})) request.ListedSize = 0;
    if (request.Path.ends_with(kDatabase)) {
        // All databases are written to the same place, so a second name is reported as an error.
        // The request goes on nevertheless, and its name is the one remembered from then on.
        if (!m_vzdb_res_name.empty() && m_vzdb_res_name != request.Path) {
            VLog::LuaLog(kError, format("there are more than one vzdb to download. "
                                        "last[{0}]\tcurrent[{1}]",
                                        m_vzdb_res_name, request.Path));
        }
        m_vzdb_res_name = request.Path;
        // This replaces whatever output path the caller has set.
        request.OutputPath = place_of(request.Path);
        VLog::Log("res end with 'vzdb', download to other path. res[{0}]\toutputPath[{1}]",
                  request.Path, request.OutputPath);
    }
    downloads_.add(std::move(request));
}

void ResService::Start() { downloads_.start(); }

void ResService::StopDownloadOrWriteFile() {
    VLog::Log("[KeyPath]StopDownloadOrWriteFile");
    // The silent downloads pause before the queue is cleared; the other way round they could fill
    // it again.
    silent_.pause();
    downloads_.clear();
    StopDownloadThread();
}

// The queue isn't cleared and the silent downloads aren't paused, unlike in
// `StopDownloadOrWriteFile`.
void ResService::StopDownloadThread() {
    VLog::Log("[KeyPath] stop download thread");
    downloads_.stop_threads();
}

void ResService::StartDownLoadResSilence(int threadNum) {
    VLog::Log("[KeyPath] ResService.StartDownLoadResSilence  threadNum[{0}]", threadNum);
    downloads_.start_background(threadNum);
    silent_.start();
}

void ResService::CheckRemainFileComplete() {
    zClientProxy::StartRoutineFunc(silent_.check_remaining());
}

std::vector<std::string> ResService::ReadResPriorityList() {
    auto list =
        read_newest_list("===>> run into catch with error: {0}",
                         format("/misc/{0}/res_priority.json", Util::kPlatform), read_path_list);
    if (list) VLog::Log("===>> read res_priority.json complete");
    // A missing list and a damaged one both give an empty list; only the log tells them apart.
    return std::move(list).value_or(std::vector<std::string>());
}

// Like the progress below, this counts only the foreground part of the queue, so silent downloads
// don't add to it.
std::int64_t ResService::GetDownloadSizeForSpeed() const {
    return downloads_.foreground().GetDownloadSizeForSpeed();
}

std::int64_t ResService::GetDownloadSizeForProgress() const {
    return downloads_.foreground().GetDownloadSizeForProgress();
}

}  // namespace client
