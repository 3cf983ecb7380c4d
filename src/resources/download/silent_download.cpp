/*
 * Downloads the listed files that still need an update, in rounds, while the game goes on. start
 * launches run, which queues them a few at a time and then has the queue call finish once it is
 * idle. finish marks the package as full, or begins another round after a rest if a server or the
 * connection failed. pause ends the routine but leaves wanted_ set, so that go_on can begin again;
 * stop clears it too.
 */
#include "resources/download/silent_download.h"

#include <algorithm>
#include <string_view>
#include <unordered_set>

#include "core/settings/client_info.h"
#include "core/settings/common_const.h"
#include "core/z_client_proxy.h"
#include "engine/application/time.h"
#include "resources/store/res_service.h"

namespace client {

using engine::next_frame;
using engine::Routine;
using engine::Time;

namespace {

constexpr double kFirstRest = 30, kLongestRest = 600;  // seconds

void become_full() {
    ClientInfo::SetIsFullPackage(true);
    CommonProxy::bSceneResDownload = CommonProxy::bPlayResDownload = false;
}

}  // namespace

void SilentDownload::start() {
    pause();
    wanted_ = true;
    rest_ = kFirstRest;
    // Files that couldn't be kept in earlier rounds get another chance with each start.
    unkept_.clear();
    routine_ = zClientProxy::StartRoutineFunc(run(0));
}

void SilentDownload::stop() {
    wanted_ = false;
    pause();
}

void SilentDownload::go_on() {
    if (wanted_ && !CommonProxy::IsFullPackage()) start();
}

void SilentDownload::pause() {
    if (routine_) zClientProxy::StopRoutineFunc(std::exchange(routine_, {}));
}

void SilentDownload::add(const std::string& path) {
    // Once a round has queued everything, files_ is empty and there is no list to extend.
    if (!files_.empty() && std::find(files_.begin(), files_.end(), path) == files_.end()) {
        files_.push_back(path);
    }
}

Routine SilentDownload::run(double rest) {
    constexpr int kCurrentFilesPerFrame = 10;
    const auto heard = make_download_callback([this](const DownResInfo& info) {
        if (info.Result == DownloadResult::SUCCESS) return;
        VLog::Log("[KeyPath] res download error  path[{0}]   error[{1}]", info.Path,
                  name_of(info.Result));
        // Only these failures call for another round. A file that came but couldn't be kept is
        // passed over until the next start.
        if (info.WasCutOff || info.WasRefused) {
            failed_ = true;
        } else {
            unkept_.insert(info.Path);
        }
    });

    // Otherwise the queue, when idle, could call finish for the round before while this one still
    // rests or lists.
    service_.downloads_.when_idle({});
    // The game may be paused meanwhile.
    const auto has_rested = [end = Time::real() + rest] { return Time::real() >= end; };
    co_await engine::until(has_rested);
    failed_ = false;

    const std::size_t first = list_files();
    VLog::Log("[keypath]silencedownload list count: {0}", files_.size());
    int current = 0;
    // By index, and with a copy of the path, since add may enlarge files_ while this routine waits
    // for a frame.
    for (std::size_t i = 0; i < files_.size(); ++i) {
        const std::string path = files_[i];
        if (service_.CheckIsNeedUpdate(path) &&
            !unkept_.contains(CommonProxy::NormalizePath(path))) {
            const bool soon = i < first || path.find("/gui/") != path.npos;
            service_.CreateNewLoadQuest(path, soon ? DownloadPRI_VeryLow : DownloadPRI_Bottom,
                                        heard);
            current = 0;
            // Each queued file is followed by this many frames of waiting, while files that need
            // nothing pass ten to a frame.
            for (int f = 0; f < CommonConst::BackGDownloadCntPerF; ++f) co_await next_frame();
        } else if (++current == kCurrentFilesPerFrame) {
            current = 0;
            co_await next_frame();
        }
    }
    files_.clear();
    service_.downloads_.when_idle([this] { finish(); });
    VLog::Log("[keypath] Add all res in download list");
}

void SilentDownload::finish() {
    if (!failed_ && unkept_.empty() && service_.knows_what_remains()) {
        VLog::Log("ResService AllResDownLoad");
        become_full();
        service_.StopDownloadThread();
    } else if (failed_ && routine_) {
        // The rests are 30, 60, 120, 240, 480 and then 600 s. If pause has come in between,
        // routine_ is empty and no round follows; nor does one if the only failures are files that
        // couldn't be kept.
        routine_ = zClientProxy::StartRoutineFunc(run(rest_));
        rest_ = std::min(2 * rest_, kLongestRest);
    }
}

// Puts the priority list first, then the remaining files, without empty or repeated paths, and
// returns how many came from the former: run gives those the higher priority.
std::size_t SilentDownload::list_files() {
    service_.ReloadRemainFileJson();
    std::unordered_set<std::string_view> listed;
    std::vector<std::string> files;
    const auto list = [&](const std::vector<std::string>& paths) {
        for (const std::string& path : paths) {
            if (!path.empty() && listed.insert(path).second) files.push_back(path);
        }
    };
    // The views in listed point into these strings, so the list has to outlive its use there.
    // Views into files wouldn't do, since its strings move as it grows.
    const std::vector<std::string> wanted_first = service_.ReadResPriorityList();
    list(wanted_first);
    const std::size_t first = files.size();
    if (service_.remainFileList()) list(*service_.remainFileList());
    files_ = std::move(files);
    return first;
}

Routine SilentDownload::check_remaining() {
    bool complete = service_.knows_what_remains();
    // A copy, since this waits a frame after each file and the service's list could change
    // meanwhile.
    const std::vector<std::string> files =
        service_.remainFileList().value_or(std::vector<std::string>());
    for (const std::string& file : files) {
        if (service_.CheckIsNeedUpdate(file)) {
            VLog::Log("[KeyPath]CheckRemainFileCompleteCor file not download:  {0}", file);
            complete = false;
        }
        co_await next_frame();
    }
    if (complete) {
        VLog::Log("[KeyPath]Close remain file download");
        become_full();
    }
    VLog::Log("[KeyPath]Check remian file download complete");
}

}  // namespace client
