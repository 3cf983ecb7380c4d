// `WWWDownloader2`: downloads resource files on threads of its own.
//
//     downloader.Start(6);
//     downloader.StartRequestGetEx(request);
//     downloader.OnUpdate([](DownResInfo result) { ... });       // each frame: at most one result
//
// A file comes whole into its place or not at all, and only what is in its place is recorded. It
// has to match the digest that was asked for, unless that check is off, and ends where its list or
// the disk does. A file that is there already, but wasn't recorded when the client was ended, isn't
// fetched again.
//
// Small files come through memory. Larger ones grow beside their place, and a later run goes on
// with them. What was cut off is continued, here and now at the same server if it has grown.
//
// A new file is asked for at the first server, and one that was tried before at the backup, if
// there is one. Where one of them keeps silent, the other takes its place (`download_server.h`).
// That a backup doesn't have what it should give in place of the first server is no answer: the
// file counts as cut off, and its next request goes to the first server, as after a silent backup.
//
// A success is heard once the file and its row are on the disk. One worker at a time waits for
// that, with all files that have come meanwhile; the others go on downloading.
//
// All calls belong to the main thread.
#pragma once

#include <atomic>
#include <chrono>
#include <cstdint>
#include <functional>
#include <mutex>
#include <optional>
#include <span>
#include <string>
#include <vector>

#include "engine/reset.h"
#include "engine/threads/stop.h"
#include "engine/threads/worker_pool.h"
#include "resources/download/down_res_info.h"
#include "resources/store/arrival.h"

namespace client {

class DownloadServer;
struct DownloadServers;
class PartialFile;
struct HttpRequest;
struct HttpResponse;

class WWWDownloader2 {
public:
    static inline int threadStackSize = 8'192'000;  // bytes
    // Files with more bytes are continued.
    static inline std::atomic<std::int64_t> sizeAllowResumeDownload = 10485760;
    static inline std::atomic<int> downloadBufferSize = 8192;  // bytes that a worker reads at once
    static inline std::atomic<bool> BCheckMd5 = true;

    static bool is_continued(const DataInfo& file) { return file.size > sizeAllowResumeDownload; }

    // Called on the threads with files that have come, to put them in place and record them. The
    // request for one that isn't taken in has failed.
    using TakeIn = std::function<void(std::span<Arrival> files)>;
    WWWDownloader2(TakeIn take_in, DownloadServers& servers)
        : take_in_(std::move(take_in)), servers_(servers) {}
    ~WWWDownloader2() { break_off(); }

    void Start(int threads);
    // Ends the threads. What comes through memory comes to its end first; a large file stops where
    // it is, and what waits goes on with the next start.
    void stop();
    // Ends everything at once.
    void OnDestroy();

    void StartRequestGetEx(DownResInfo request);
    void OnUpdate(const std::function<void(DownResInfo)>& take);

    // Bytes since the downloader was made.
    std::int64_t GetDownloadSizeForSpeed() const { return received_; }
    std::int64_t GetDownloadSizeForProgress() const { return done_; }  // also in earlier runs
    std::int64_t kept_size() const { return kept_; }      // by which files are larger than ever
    std::int64_t wasted_size() const { return wasted_; }  // received, and not what is listed

private:
    // What a worker needs, so that it reads no setting that changes.
    struct Task {
        DownResInfo info;
        std::chrono::milliseconds time_limit;
        std::string first_url = {}, backup_url = {};  // the latter if there is a backup
        bool first_is_away = false;                   // as far as this file has seen
        bool asks_first = true;
        DownloadServer* server = nullptr;  // the one that is asked
        std::int64_t sound = 0;            // bytes of a large file before its last request
        std::string whole = {};            // where the content lies once it has come
        bool has_row = true;

        bool asks_stand_in() const { return first_is_away && !asks_first; }
        const std::string& url() const { return asks_first ? first_url : backup_url; }
    };

    const TakeIn take_in_;
    DownloadServers& servers_;
    std::atomic<std::int64_t> received_ = 0;
    std::atomic<std::int64_t> done_ = 0;
    std::atomic<std::int64_t> kept_ = 0;
    std::atomic<std::int64_t> wasted_ = 0;
    engine::StopSource end_;
    std::mutex stop_lock_;
    engine::StopSource stop_;  // of large files
    std::mutex arrived_lock_;
    std::vector<Task> arrived_;  // wait for the disk
    bool taking_in_ = false;     // a worker is at it, and will look at them
    engine::WorkerPool<Task, DownResInfo> pool_{"download", [this](int i) { work(i); }};

    void break_off();
    engine::StopToken stop_token();

    void work(int worker);
    DownloadResult download(Task& task);
    void choose_server(Task& task);
    DownloadResult fetch(Task& task);
    DownloadResult fetch_small(Task& task);
    DownloadResult fetch_large(Task& task);
    // Gives the digest of the whole file; none when it didn't come whole.
    std::optional<std::string> fetch_rest(Task& task, const PartialFile& partial);
    static HttpRequest request_for(const Task& task, engine::StopToken stop);
    bool succeeded(const HttpResponse& answer, Task& task);
    // A file's bytes count as done once, however often it is begun. Gives how many are new.
    std::int64_t count(DownResInfo& info, std::int64_t size);
    // Whether an earlier run has fetched it, and was ended before it had recorded that.
    bool is_there(Task& task) const;
    void arrive(Task task, int worker);
    void finish(DownResInfo info, int worker);
    static const engine::Reset reset_;
};

}  // namespace client
