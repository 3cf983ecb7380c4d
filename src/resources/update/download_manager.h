// `DownloadManager`: downloads a whole list of files as one batch.
//
//     DownloadManager& downloads = DownloadManager::Instance();
//     downloads.AddBatchDownload(std::move(list), [](DownloadResult result) { ... });
//     downloads.Update();                            // each frame
//
// Each frame one file goes to the resource service, unless it is there already. The batch ends with
// its last file, or with the first that can't be had; without files it ends at once, successfully.
//
// An update has few files on their way: two for each thread. It outlasts a minute in which the
// connection lets nothing through whole, and if some files can't be had, it ends once the others
// have come. After one that has failed for good, the next go out alone until something comes, also
// in the next update, which begins behind that file. So neither an outage nor wrong content costs
// much, and no file holds up the others.
//
// There is one batch at a time: another one, or a `Reset`, ends it without a word. But what is
// downloaded beside updates waits while there is one, from `set_aside` to `go_on`.
//
// Of an update, what is still missing is written down now and then, as a `DiffFileList` in the file
// `kCheckpoint`. Together with the resource service's `GetTempVersion`, the version that this is
// about, it lets a later run go on where this one was broken off.
//
// Main thread.
#pragma once

#include <array>
#include <cstdint>
#include <deque>
#include <optional>
#include <span>
#include <string>
#include <vector>

#include "core/once.h"
#include "core/singleton.h"
#include "resources/update/diff_file_list.h"

namespace client {

using DownloadAllComplete = Once<void(DownloadResult)>;

class DownloadManager : public Singleton<DownloadManager> {
public:
    ~DownloadManager();

    static constexpr const char* kCheckpoint = "pack/rawpack/tmp_download.json";

    // An update.
    void AddBatchDownload(DiffFileList downloadList, DownloadAllComplete allCallback);
    // Files by their paths alone, of the versions that the server's list has now.
    void AddBatchDownload(std::span<const std::string> downloadList, std::int64_t size,
                          DownloadAllComplete allCallback);
    void Reset();
    void Update();

    void set_aside();  // as an update begins
    void go_on();      // once the game does: with what the server's new list has of it

    // In MB, and in bytes a millisecond.
    float GetTotalDownSize() const { return in_megabytes(total_size_); }
    float GetShowDownSize() const;
    float GetShowDownSpeed() const { return _currentDownSpeed; }
    float GetShowGlobalDownSpeed() const { return _globalDownSpeed; }

private:
    friend class Singleton<DownloadManager>;
    DownloadManager();

    struct File {
        std::string path;
        DataInfo info;
        std::int64_t counted = 0;  // bytes that the progress shows
        bool done = false;
    };

    // Files have failed for good, and nothing has come since.
    struct Trouble {
        std::string path = {};         // of the last
        bool is_outage = false;        // then a part of a large file is something, too
        std::size_t failures = 0;      // in this batch
        std::int64_t kept_size = 0;    // of all downloads until then, in bytes
        std::int64_t wasted_size = 0;  // likewise
        double begin = 0;              // milliseconds
    };

    struct Aside {
        std::vector<std::string> files;
        DownloadAllComplete callback;
    };

    int batch_ = 0;  // its number: late answers for an earlier one are told by it
    bool is_update_ = false;
    std::vector<File> files_;  // none between batches
    FileType type_ = FileType::NormalFile;
    std::deque<std::size_t> waiting_;  // to be handed out, by their places in `files_`
    std::size_t _actualDownloadCount = 0;
    std::size_t given_up_ = 0;  // files that can't be had
    DownloadResult outcome_ = DownloadResult::SUCCESS;
    int _downloadStoreCount = 0;  // files from one checkpoint to the next
    DownloadAllComplete _downloadAllCallback;

    bool updating_ = false;  // from `set_aside` to `go_on`
    std::optional<Aside> aside_;

    std::int64_t total_size_ = 0;             // all in bytes
    std::int64_t _sizeNoNeedDownload = 0;     // of files that were there already
    std::int64_t _downloadSizeZeroPoint = 0;  // what the service had downloaded before

    double _calBeginTime = 0;  // milliseconds
    double _lastCalcTime = 0;
    std::int64_t _lastCalcDownSize = 0;
    std::array<float, 5> _historySpeedPerSec{};  // the oldest first
    float _currentDownSpeed = 0;
    float _globalDownSpeed = 0;

    std::optional<Trouble> trouble_;  // of updates

    static float in_megabytes(std::int64_t bytes) { return static_cast<float>(bytes >> 13) / 128; }

    void begin(std::vector<File> files, std::int64_t size, DownloadAllComplete callback);
    void hand_out();
    void ask_for(std::size_t index);
    void hear(std::size_t index, const DownResInfo& result);
    static Trouble trouble_from_now();
    bool is_in_trouble() const;
    bool outage_lasts() const;
    bool others_may_come() const;  // though a file can't be had
    void measure_speed();
    void file_done(std::size_t index, DownloadResult result);
    void end_with_last();
    void write_checkpoint() const;
    void end(DownloadResult result);
};

}  // namespace client
