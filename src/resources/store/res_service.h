// `ResService`: the one that knows where the newest copy of every resource is, and gets newer ones.
//
//     ResService& service = ResService::Instance();
//     service.Reset();                                              // at start-up
//     if (service.CheckIsNeedUpdate(path)) service.CreateNewLoadQuest(path, priority, callback);
//     const std::optional<Bytes> bytes = service.ReadFileWithVersion(path);
//
// A resource is named by its path below the resource root, such as
// "/assetbundle/android/ui/main.kessab". Copies of it can be in the installed package, in the
// writable folder and in the downloaded database. Each source has its version, and the newest copy
// is the one to be read. The server's list says which version there should be.
//
// Everything belongs to the main thread, except what is marked: workers call that too. Settings of
// the downloads are in `DownloadQueue` and `WWWDownloader2`.
#pragma once

#include <cstdint>
#include <mutex>
#include <optional>
#include <set>
#include <shared_mutex>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "core/data/bytes.h"
#include "core/settings/common_proxy.h"
#include "core/singleton.h"
#include "resources/asset_pri.h"
#include "resources/download/download_queue.h"
#include "resources/download/silent_download.h"
#include "resources/store/arrival.h"
#include "resources/store/local_resource_status.h"
#include "resources/store/new_package.h"
#include "resources/store/res_database.h"
#include "resources/store/res_load_info.h"
#include "resources/store/res_table.h"

namespace client {

class ResService : public Singleton<ResService> {
public:
    ~ResService();

    using ResLoadInfo = client::ResLoadInfo;

    static constexpr std::string_view BundlePathHeader = "/assetbundle/android/";
    // What this client has downloaded, as a database, and what its package holds, as a list.
    static constexpr const char* kRecords = "pack/rawpack/update_res.vzdb";
    static constexpr const char* kPackaged = "pack/rawpack/local_res.json";

    // ---- Settings ----

    // Files in the writable folder are read before anything else, whatever their versions.
    static bool BResReadOutSide() { return CommonProxy::BResReadOutSide; }
    static void set_BResReadOutSide(bool on) { CommonProxy::BResReadOutSide = on; }
    bool BOpenDatabaseWithSyncOff = false;  // for databases that are opened from now on
    // Everything on the server's list remains to be downloaded; there is no list of its own for it.
    bool ignoreRemainJson = false;

    // ---- Life ----

    void Reset();  // opens everything anew
    void Update(float deltaTime);
    void OnDestroy();

    void CloseAllDB();
    // The downloaded database is closed while a newer one may arrive.
    void OpenDataNetDB();
    void CloseDataNetDB();
    static std::string GetDataDBPath();
    // Where a download lies. There is one data database, whatever the server calls it.
    static std::string place_of(std::string_view path);

    // ---- What there should be: the server's list ----

    // Where the server's list "remote_file" is kept, and "remain_file" for what is lacking.
    static std::string GetRemoteListPath(std::string_view name);
    void ReloadRemoteVersionJson();
    bool has_remote_list() const;                                // any thread
    int GetRemoteResVersion(std::string_view path) const;        // any thread; 0 for none
    std::string GetRemoteResMd5(std::string_view path) const;    // any thread
    std::int64_t GetRemoteResSize(std::string_view path) const;  // any thread

    // The files that this client still lacks; none when that isn't known.
    void ReloadRemainFileJson();
    const std::optional<std::vector<std::string>>& remainFileList() const { return remain_files_; }
    void set_remainFileList(std::optional<std::vector<std::string>> files);
    // Whether both lists were really read: only then does nothing remaining mean completeness.
    bool knows_what_remains() const;

    void OnUpdateFinish();
    void ClearList();  // what a full client doesn't need any more

    // ---- What there is ----

    int GetLocalResVersion(std::string_view path) const;                     // any thread
    bool CheckIsNeedUpdate(std::string_view file) const;                     // any thread
    bool CheckIsNeedUpdate(std::string_view file, int remoteVersion) const;  // any thread
    // Whether the client has downloaded that version of a file with another content than is listed.
    // This asks the records, and so takes longer. Any thread.
    bool has_another(std::string_view path, const DataInfo& listed) const;
    // All that the client has downloaded, in one query. Any thread.
    void for_each_download(const std::function<void(const ResDatabase::FileRow&)>& use) const {
        m_info_db.for_each_row(use);
    }
    // Adds the normalised paths of those that need an update, and returns their size in bytes.
    std::int64_t BatchEnsureFileList(std::span<const std::string> files,
                                     std::vector<std::string>& output) const;

    // ---- What comes, and what is damaged: res_service_arrivals.cpp ----

    // Whether an update may bring a resource: content may come (`content_place.h`), and whatever
    // the installed package has. An error names any other. Whoever reads a list leaves those out,
    // so that nobody waits for them. Any thread.
    bool can_come(std::string_view path) const;
    // Records files that are in their places and on the disk: all, or none and false. Any thread.
    bool UpdateRes(std::string_view path, int version, std::string_view md5);
    bool UpdateRes(std::span<const ResDatabase::FileRow> files);
    // Whether any has taken the place of an older one, which the game may still hold, since this
    // was last asked.
    bool has_replaced_files();
    // Puts files into their places and records them, in the order that a power cut needs: contents,
    // names, rows. That waits for the disk, and so is for workers, with all that they have.
    void take_in(std::span<Arrival> files);

    // Downloads go with their rows.
    void remove(std::vector<std::string> paths);

    // Notes that the content of these archives is in its places. Then none of them has to come
    // again once its file has gone, unless it is listed with another version or content, or
    // something was lost since.
    void have_unpacked(std::span<const ResDatabase::FileRow> archives);
    bool has_unpacked(std::string_view archive, const DataInfo& listed) const;

    // For a resource that can't be read: whoever finds that says so, and reads the next best copy.
    // If it is a downloaded file and no longer what was recorded, or one of scripts that the studio
    // didn't release, it goes with its row, and the client's version goes back to the package's, so
    // that the next update fetches it again. True when that has happened, or will by the first
    // `Reset`: before that nothing is recorded.
    bool drop_if_damaged(std::string_view path);
    bool has_lost_files = false;  // it has, since the update flow last saw to it

    // ---- Where it is ----

    LocalResourceStatus GetLocalResourceStatus(std::string_view path) const;
    ResLoadInfo GetResLoadInfo(std::string_view path) const;

    // A download that has gone from the disk is dropped, as one that is damaged.
    std::optional<Bytes> ReadFileWithVersion(const std::string& path);
    std::optional<Bytes> ReadFileWithVersion(const std::string& path, LocalResourceStatus status);
    // Paths to read the file or to open it as a bundle; empty when it isn't a file.
    std::string GetFilePathWithVersion(const std::string& path, LocalResourceStatus status) const;
    std::string GetFilePathWithVersionForLoadFromFile(const std::string& path,
                                                      LocalResourceStatus status) const;
    std::string GetFilePathWithVersion(const std::string& path) const;
    std::string GetFilePathWithVersionForLoadFromFile(const std::string& path) const;

    // ---- Numbers about this client that last; 0 until they are set ----

    int GetClientInfo(std::string_view key) const { return m_info_db.client_info(key); }
    void SetClientInfo(std::string_view key, int value);

    // In a file of the installed package, such as "version/level.txt"; 0 without one.
    static int packaged_number(const std::string& path);

    int GetGlobalVersion() const;  // of the installed resources
    void SetGlobalVersion(int version) { SetClientInfo("local_version", version); }
    int GetLocalLevel() const { return GetClientInfo("local_level"); }
    void SetLocalLevel(int level);
    // Which version a broken-off update was to.
    static constexpr int kNoBrokenOffUpdate = -1;
    int GetTempVersion() const { return GetClientInfo("tmp_version"); }
    void SetTempVersion(int version);
    // Of the installed package, as it was when the client first ran.
    int GetOriginVersion() const { return GetClientInfo("origin_version"); }
    void SetOriginVersion(int version) { SetClientInfo("origin_version", version); }
    int GetOriginLevel() const { return GetClientInfo("origin_level"); }
    void SetOriginLevel(int level) { SetClientInfo("origin_level", level); }
    int GetOriginEngineVersion() const { return GetClientInfo("origin_engineversion"); }
    void SetOriginEngineVersion(int version) { SetClientInfo("origin_engineversion", version); }
    // Whether another package was installed than the one recorded.
    bool has_new_package() const { return is_new_package(m_info_db); }
    // A package that was just installed, together with what follows from it.
    void RecordPackage(int version, int level, int tempVersion, int installNumber);
    int getInstallNumber() const { return GetClientInfo("installed_number"); }
    void SetInstallNumber(int number);
    bool CheckFirstEnterGame() const { return GetClientInfo("first_game") == 0; }
    void SetFirstEnterGameFlag(bool first) { SetClientInfo("first_game", first ? 0 : 1); }
    bool NeverDownloadSqlite() const { return GetClientInfo("never_download_sqlite") == 1; }

    int GetDataNetDBInfo(std::string_view key) const { return m_data_db_from_net.client_info(key); }
    bool VerifyDataDB() const;

    // ---- Downloads ----
    //
    // On success the file is in its place, and recorded unless it is an archive. Each callback is
    // called once, within `Update`; none after `StopDownloadOrWriteFile`.

    // What was refused before is asked for twice at most, and not as often as a new file.
    void CreateNewLoadQuest(std::string_view path, int priority,
                            DownloadFileCompleteCallback callback, bool was_refused = false);
    void CreateNewLoadQuest(DownResInfo request);

    void Start();  // nothing is downloaded before
    void StopDownloadOrWriteFile();
    void go_on_silently() { silent_.go_on(); }  // if that has stopped it
    void StopDownloadThread();

    // Gets everything that remains in the background, with threads of its own.
    void StartDownLoadResSilence(int threadNum);
    void StopDownLoadResSilence() { silent_.stop(); }
    void AddPriorResInfo(const std::string& path) { silent_.add(path); }
    // Over some frames, makes this a full client if nothing remains.
    void CheckRemainFileComplete();
    // The resources that the game wants first; empty when there is no such list.
    std::vector<std::string> ReadResPriorityList();

    std::int64_t GetDownloadSizeForSpeed() const;
    std::int64_t GetDownloadSizeForProgress() const;
    std::int64_t kept_download_size() const { return downloads_.foreground().kept_size(); }
    std::int64_t wasted_download_size() const { return downloads_.foreground().wasted_size(); }

private:
    friend class Singleton<ResService>;
    friend class SilentDownload;
    ResService();

    static constexpr std::string_view kDatabase = "vzdb";  // the end of the data database's name

    ResDatabase m_info_db;
    ResDatabase m_data_db_from_net;
    ResDatabase m_data_db_from_package;  // no package brings one yet

    mutable std::shared_mutex table_lock_;
    ResTable table_;
    bool has_packaged_list_ = false;  // without it, everything may be in the package
    bool replaced_files_ = false;     // guarded by the lock, too

    std::mutex code_lock_;  // while scripts are checked and put in place

    std::optional<std::vector<std::string>> remain_files_;

    std::set<std::string> suspects_;  // to be looked at by the next `Reset`
    std::string m_vzdb_res_name;      // the downloaded database, as a resource
    DownloadQueue downloads_{[this](std::span<Arrival> files) { take_in(files); }};
    SilentDownload silent_{*this};

    void InitLocalVersionJson();
    // What `read` makes of the newest copy of a list that isn't damaged.
    template <typename Read>
    auto read_newest_list(std::string_view complaint, const std::string& path, Read read);
    // Takes a database, or none, in place of the one before, with its versions.
    void hold(ResDatabase& database, SQLTools::Db db, int LocalVersions::*source);
    bool may_take(const std::string& place) const;  // for what an update brings
    // With a release key, scripts have to be the studio's, and no older than what is there. Sets
    // the version that was signed, whatever a list says.
    bool check_code(Arrival& file) const;
    void set_sync_mode(sqlite3* db, std::string_view message) const;

    void add_lost_files(std::set<std::string>& lost) const;

    // Both while the table is locked.
    LocalVersions local_versions(const ResRow& row) const;
    int installed_version(const ResRow& row) const;
};

}  // namespace client
