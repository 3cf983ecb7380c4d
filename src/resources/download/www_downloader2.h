// `WWWDownloader2`: downloads resource files on threads of its own.
//
//     downloader.Start(6);
//     downloader.StartRequestGetEx(request);
//     downloader.OnUpdate([](DownResInfo result) { ... });       // each frame: at most one result
//
// A file comes whole into its place or not at all, and only what is in its place is recorded. It
// has to match the digest that was asked for, unless that check is off. A file that is there
// already, but wasn't recorded when the client was ended, isn't fetched again.
//
// Small files come through memory. Larger ones grow beside their place and are continued by the
// next request, also in a later run. Nothing is tried twice here.
//
// All calls belong to the main thread.
#pragma once

#include <atomic>
#include <chrono>
#include <cstdint>
#include <functional>
#include <mutex>
#include <optional>
#include <string>

#include "engine/reset.h"
#include "engine/threads/stop.h"
#include "engine/threads/worker_pool.h"
#include "resources/download/down_res_info.h"

namespace client {

class PartialFile;

class WWWDownloader2 {
public:
    static inline int threadStackSize = 8'192'000;  // bytes
    // Files with more bytes are continued.
    static inline std::atomic<std::int64_t> sizeAllowResumeDownload = 10485760;
    static inline std::atomic<bool> BCheckMd5 = true;

    static bool is_continued(const DataInfo& file) { return file.size > sizeAllowResumeDownload; }

    // Called on the threads for each file that has come into its place. A file that isn't recorded
    // isn't found: then the request has failed.
    using Record = std::function<bool(const DownResInfo& file)>;
    explicit WWWDownloader2(Record record) : record_(std::move(record)) {}
    ~WWWDownloader2() { break_off(); }

    void Start(int threads);
    // Ends the threads. What comes through memory comes to its end first; a large file stops where
    // it is, and what waits goes on with the next start.
    void stop();
    // Ends everything at once.
    void OnDestroy();

    // From the backup server, if there is one, when the request was tried before.
    void StartRequestGetEx(DownResInfo request);
    void OnUpdate(const std::function<void(DownResInfo)>& take);

    // Bytes since the downloader was made: those that were received, and those that count as done.
    std::int64_t GetDownloadSizeForSpeed() const { return received_; }
    std::int64_t GetDownloadSizeForProgress() const { return done_; }

private:
    // What a worker needs, so that it reads no setting that changes.
    struct Task {
        DownResInfo info;
        std::string url;
        std::chrono::seconds time_limit;
    };

    const Record record_;
    std::atomic<std::int64_t> received_ = 0;
    std::atomic<std::int64_t> done_ = 0;
    engine::StopSource end_;
    std::mutex stop_lock_;
    engine::StopSource stop_;  // of large files
    engine::WorkerPool<Task, DownResInfo> pool_{"download", [this](int i) { work(i); }};

    void break_off();
    engine::StopToken stop_token();

    void work(int worker);
    DownloadResult download(Task& task);
    DownloadResult fetch_small(Task& task);
    DownloadResult fetch_large(Task& task);
    // Gives the digest of the whole file; none when it didn't come whole.
    std::optional<std::string> fetch_rest(const Task& task, const PartialFile& partial);
    DownloadResult record(const DownResInfo& info);
    static const engine::Reset reset_;
};

}  // namespace client
