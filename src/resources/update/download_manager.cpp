/*
 * Downloads one batch of files at a time and reports its end through a callback. `begin` queues
 * the files, each `Update` passes at most one to `hand_out`, and this either counts it as present
 * or asks `ResService` for it. Answers return through `hear` to `file_done` and `end`. Plain
 * requests end at the first failure, while an update may retry, give up single files and write
 * checkpoints. A plain request that meets an update waits in `aside_` until `go_on`.
 */
#include "resources/update/download_manager.h"

#include <algorithm>
#include <numeric>
#include <unordered_set>
#include <utility>

#include "core/files/file_helper_ex.h"
#include "core/files/files.h"
#include "core/settings/client_info.h"
#include "core/text/text.h"
#include "core/util/util.h"
#include "engine/application/time.h"
#include "resources/store/res_service.h"

namespace client {
namespace {

double now() { return engine::Time::real() * 1000; }

// To keep all threads at work.
std::size_t enough_files() { return 2 * DownloadQueue::m_download_thread_num; }

int files_between_checkpoints() {
    int count = 200;
    ClientInfo::ReadConfigNumber("EngineModule.temp_remain_list_update_per_file", count);
    VLog::Log("temp_remain_list_update_per_file\t{0}", count);
    return count;
}

}  // namespace

DownloadManager::DownloadManager() = default;
DownloadManager::~DownloadManager() = default;

void DownloadManager::Reset() {
    // Answers still on their way carry the old number and are ignored from here on. The old
    // callback is dropped uncalled. `trouble_`, `aside_` and `updating_` stay, as they outlast a
    // batch.
    ++batch_;
    is_update_ = false;
    files_.clear();
    waiting_.clear();
    _actualDownloadCount = given_up_ = 0;
    outcome_ = DownloadResult::SUCCESS;
    _downloadAllCallback = {};
    total_size_ = _sizeNoNeedDownload = 0;
    _downloadSizeZeroPoint = ResService::Instance().GetDownloadSizeForProgress();
    _calBeginTime = now();
    _currentDownSpeed = _globalDownSpeed = 0;
    _downloadStoreCount = files_between_checkpoints();
}

void DownloadManager::AddBatchDownload(DiffFileList downloadList, DownloadAllComplete allCallback) {
    Reset();
    VLog::Log("need to download: {0} M", in_megabytes(downloadList.size));
    std::vector<File> files;
    files.reserve(downloadList.list.size());
    for (auto& [path, info] : downloadList.list) files.push_back({path, std::move(info)});
    is_update_ = true;
    type_ = downloadList.file_type;
    begin(std::move(files), downloadList.size, std::move(allCallback));
}

void DownloadManager::AddBatchDownload(std::span<const std::string> downloadList, std::int64_t size,
                                       DownloadAllComplete allCallback) {
    if (updating_) {
        // The size isn't kept, because `go_on` works out anew what is lacking.
        aside_ = Aside{{downloadList.begin(), downloadList.end()}, std::move(allCallback)};
        return;
    }
    Reset();
    const ResService& service = ResService::Instance();
    std::vector<File> files;
    std::unordered_set<std::string> listed;
    for (const std::string& name : downloadList) {
        std::string path(trimmed(name));
        if (!listed.insert(path).second) continue;
        DataInfo info{.priority = DownloadPRI_Necessary,
                      .md5 = service.GetRemoteResMd5(path),
                      .version = service.GetRemoteResVersion(path)};
        files.push_back({std::move(path), std::move(info)});
    }
    type_ = FileType::NormalFile;
    begin(std::move(files), size, std::move(allCallback));
}

void DownloadManager::set_aside() {
    updating_ = true;
    // Has to come before `Reset`, which clears the files and the callback. Finished files are
    // noted too; `go_on` sorts out what is still needed.
    if (!is_update_ && !files_.empty()) {
        aside_ = Aside{{}, std::move(_downloadAllCallback)};
        for (const File& file : files_) aside_->files.push_back(file.path);
    }
    Reset();
}

void DownloadManager::go_on() {
    // Comes first, or `AddBatchDownload` would only put the request aside again.
    updating_ = false;
    if (!aside_) return;
    Aside request = *std::exchange(aside_, std::nullopt);
    std::vector<std::string> lacking;
    const std::int64_t size = ResService::Instance().BatchEnsureFileList(request.files, lacking);
    AddBatchDownload(lacking, size, std::move(request.callback));
}

void DownloadManager::begin(std::vector<File> files, std::int64_t size,
                            DownloadAllComplete callback) {
    if (files.empty()) return callback(DownloadResult::SUCCESS);
    files_ = std::move(files);
    for (std::size_t i = 0; i < files_.size(); ++i) waiting_.push_back(i);
    total_size_ = size;
    _downloadAllCallback = std::move(callback);

    if (!trouble_) return;
    const auto failed = std::ranges::find(files_, trouble_->path, &File::path);
    if (!is_update_ || failed == files_.end()) return trouble_.reset();
    // The file that failed last time goes to the end, with those before it just ahead: of five
    // files with the second failed, the order becomes 2, 3, 4, 0, 1.
    std::ranges::rotate(waiting_, waiting_.begin() + (failed - files_.begin()) + 1);
    // Saved because the record is replaced next: time and sizes start afresh for this batch, while
    // the path and the kind of trouble carry over.
    const bool is_outage = trouble_->is_outage;
    trouble_ = trouble_from_now();
    trouble_->path = failed->path;
    trouble_->is_outage = is_outage;
}

DownloadManager::Trouble DownloadManager::trouble_from_now() {
    const ResService& service = ResService::Instance();
    return {.kept_size = service.kept_download_size(),
            .wasted_size = service.wasted_download_size(),
            .begin = now()};
}

// An outage counts as over once the kept size has changed. Other trouble lasts until a file
// succeeds.
bool DownloadManager::is_in_trouble() const {
    if (!trouble_) return false;
    return !trouble_->is_outage ||
           trouble_->kept_size == ResService::Instance().kept_download_size();
}

void DownloadManager::Update() {
    // Of 100 files with 60 waiting, 30 done and 2 given up, 8 are on their way. In trouble, an
    // update sends the next only when this is 0.
    const std::size_t on_their_way =
        files_.size() - waiting_.size() - _actualDownloadCount - given_up_;
    const std::size_t most = is_in_trouble() ? 1 : enough_files();
    if (!waiting_.empty() && (!is_update_ || on_their_way < most)) hand_out();
    // Asked anew, since `hand_out` may have finished the batch and emptied the list.
    if (!files_.empty()) measure_speed();
}

void DownloadManager::hand_out() {
    const ResService& service = ResService::Instance();
    const std::size_t index = waiting_.front();
    waiting_.pop_front();
    const auto& [path, info, counted, done] = files_[index];
    if (!file_exists(Util::GetWritablePath(path)) ||
        service.CheckIsNeedUpdate(path, info.version) || service.has_another(path, info)) {
        return ask_for(index);
    }
    // A plain request sets no size of its own, so the listed one serves.
    _sizeNoNeedDownload += info.size > 0 ? info.size : service.GetRemoteResSize(path);
    // This may end the batch and clear `files_`, so `path` and `info` mustn't be used afterwards.
    file_done(index, DownloadResult::SUCCESS);
}

void DownloadManager::ask_for(std::size_t index) {
    const File& file = files_[index];
    DownResInfo request;
    static_cast<DataInfo&>(request) = file.info;
    request.Path = file.path;
    request.OutputPath = Util::GetWritablePath(file.path);
    request.FileType = type_;
    request.CountedSize = file.counted;
    request.Callback =
        make_download_callback([this, index, batch = batch_](const DownResInfo& info) {
            // After a `Reset` the index would point into another batch's files, or past their end.
            if (batch == batch_) hear(index, info);
        });
    ResService::Instance().CreateNewLoadQuest(std::move(request));
}

void DownloadManager::hear(std::size_t index, const DownResInfo& result) {
    if (result.Result == DownloadResult::SUCCESS) {
        trouble_.reset();
    } else if (is_update_) {
        // Trouble that goes on keeps its record, so its failures add up and its time runs from the
        // first one.
        if (!is_in_trouble()) trouble_ = trouble_from_now();
        trouble_->path = files_[index].path;
        trouble_->is_outage = result.WasCutOff;
        ++trouble_->failures;
        // A file that was cut off goes to the back of the queue. Once the outage has lasted too
        // long, it falls through to `file_done` and ends the batch.
        if (result.WasCutOff && !outage_lasts()) {
            files_[index].counted = result.CountedSize;
            return waiting_.push_back(index);
        }
        // For want of room no other file will come either.
        const bool is_the_servers_fault =
            result.WasRefused || result.Result == DownloadResult::MD5_NOT_MATCH;
        if (!result.WasCutOff && is_the_servers_fault && others_may_come()) {
            // The rest of the batch goes on, but its callback will get this failure in the end.
            outcome_ = result.Result;
            ++given_up_;
            return end_with_last();
        }
    }
    file_done(index, result.Result);
}

bool DownloadManager::outage_lasts() const {
    constexpr double kLongest = 60'000;
    return now() - trouble_->begin > kLongest;
}

bool DownloadManager::others_may_come() const {
    // 524,288 bytes. With 4 threads, up to 8 failures are borne, provided that less than this was
    // wasted since the trouble began; the ninth ends the update.
    constexpr std::int64_t kMuch = 1 << 19;
    const std::int64_t wasted = ResService::Instance().wasted_download_size();
    return trouble_->failures <= enough_files() && wasted - trouble_->wasted_size < kMuch;
}

void DownloadManager::file_done(std::size_t index, DownloadResult result) {
    if (result != DownloadResult::SUCCESS) return end(result);
    // A file reported twice is counted once, or the batch would end too early.
    if (std::exchange(files_[index].done, true)) return;
    ++_actualDownloadCount;
    // Only an update is gone on with: what else is downloaded must not be taken for one.
    const bool is_last = _actualDownloadCount == files_.size();
    // With 200, an update of 400 files writes one checkpoint, after the 200th; the 400th is the
    // last and needs none.
    if (is_update_ && !is_last && _actualDownloadCount % std::abs(_downloadStoreCount) == 0) {
        write_checkpoint();
    }
    end_with_last();
}

void DownloadManager::end_with_last() {
    if (_actualDownloadCount + given_up_ == files_.size()) end(outcome_);
}

void DownloadManager::write_checkpoint() const {
    DiffFileList unfinished{.list = {}, .size = 0, .file_type = type_};
    for (const File& file : files_) {
        // Files that were given up aren't done, so they stay in the list.
        if (!file.done) unfinished.add(file.path, file.info);
    }
    // The version tells what the file is about, so it never stands beside another one's.
    ResService& service = ResService::Instance();
    // If the client ends between these steps, it finds no version rather than a wrong one. With
    // the same version, the old list and the new one both fit.
    if (service.GetTempVersion() != ClientInfo::remoteResVersion) {
        service.SetTempVersion(ResService::kNoBrokenOffUpdate);
    }
    if (FileHelperEx::WriteAllText(kCheckpoint, JsonHelper::ToJson(unfinished))) {
        service.SetTempVersion(ClientInfo::remoteResVersion);
    }
}

void DownloadManager::end(DownloadResult result) {
    const int ended = batch_;
    // Taken out first, because the callback may begin another batch, which sets its own. In that
    // case the number has changed, and the new batch mustn't be reset.
    auto callback = std::exchange(_downloadAllCallback, {});
    callback(result);
    if (batch_ == ended) Reset();
}

float DownloadManager::GetShowDownSize() const {
    // With 50 MB on the counter, 30 at the batch's start and 5 already present, this shows 25.
    return in_megabytes(ResService::Instance().GetDownloadSizeForProgress() + _sizeNoNeedDownload -
                        _downloadSizeZeroPoint);
}

void DownloadManager::measure_speed() {
    constexpr double kInterval = 1000;
    const ResService& service = ResService::Instance();
    const double time = now();
    if (time < _lastCalcTime + kInterval) return;

    const std::int64_t received = service.GetDownloadSizeForSpeed();
    // A counter that has fallen back gives a speed of 0, never a negative one.
    const auto grown = static_cast<double>(std::max<std::int64_t>(received - _lastCalcDownSize, 0));
    _lastCalcDownSize = std::max(received, _lastCalcDownSize);
    // The oldest value moves to the back, where the newest overwrites it.
    std::rotate(_historySpeedPerSec.begin(), _historySpeedPerSec.begin() + 1,
                _historySpeedPerSec.end());
    _historySpeedPerSec.back() = static_cast<float>(grown / (time - _lastCalcTime));
    _lastCalcTime = time;
    _currentDownSpeed =
        std::accumulate(_historySpeedPerSec.begin(), _historySpeedPerSec.end(), 0.0f) /
        static_cast<float>(_historySpeedPerSec.size());
    // No time has passed since the batch began, and the division below needs some.
    if (time == _calBeginTime) return;
    _globalDownSpeed = static_cast<float>(
        static_cast<double>(service.GetDownloadSizeForProgress() - _downloadSizeZeroPoint) /
        (time - _calBeginTime));
}

}  // namespace client
