/*
 * Moves requests through waiting, running and, after a lost connection, resting, until their
 * callbacks get a result. A new request joins whatever already has its path, or else waits. Each
 * update wakes what has rested, sends at most two requests to the downloaders, and passes their
 * results to finish, which queues another attempt or calls the askers. places_ tells where in
 * waiting_ a path stands, so the two have to change together.
 */
#include "resources/download/download_queue.h"

#include <algorithm>
#include <cmath>

#include "core/log/vlog.h"
#include "core/settings/client_info.h"
#include "engine/application/time.h"

namespace client {
namespace {

bool is_background(const DownResInfo& info) { return info.priority >= DownloadPRI_VeryLow; }

bool has_backup() { return !ClientInfo::resRootBak.empty(); }

// Also another attempt at a server that refuses is worth it. But a large file that came in vain
// costs the player's data each time: it gets one at the backup, unless it couldn't be written.
bool may_be_tried_again(const DownResInfo& result) {
    // With the default of 3, a result with RetryTime 0, 1 or 2 may lead to another attempt and one
    // with 3 doesn't: four attempts in all.
    if (result.Result == DownloadResult::SUCCESS ||
        result.RetryTime >= DownloadQueue::m_download_max_retry_time) {
        return false;
    }
    if (result.WasCutOff || result.WasRefused || !WWWDownloader2::is_continued(result)) return true;
    return result.Result == DownloadResult::MD5_NOT_MATCH && result.RetryTime == 0 && has_backup();
}

// In seconds. With a backup the first retry waits 0, the second exp2(1) = 2, the third exp2(2) =
// 4; without one the first waits exp2(0) = 1. The cap takes hold from the sixth on, where exp2(5)
// would be 32.
double rest_before(const DownResInfo& next) {
    constexpr double kLongest = 30;
    if (next.RetryTime == 1 && has_backup()) return 0;
    return std::min(std::exp2(next.RetryTime - 1), kLongest);
}

}  // namespace

const engine::Reset DownloadQueue::reset_{m_download_thread_num, m_download_max_retry_time};

DownloadQueue::Quest::Quest(DownResInfo request) : info(std::move(request)) {
    // The callback moves out of the request, so that all askers are in one list and the info that
    // goes to the downloader carries none.
    if (info.Callback) callbacks.push_back(std::exchange(info.Callback, nullptr));
}

void DownloadQueue::Quest::join(Quest other) {
    for (DownloadFileCompleteCallback& callback : other.callbacks) {
        if (std::find(callbacks.begin(), callbacks.end(), callback) == callbacks.end()) {
            callbacks.push_back(std::move(callback));
        }
    }
    // The info is replaced as a whole, with priority, RetryTime and Buffer, so that no content of
    // the older version is continued as the newer one.
    if (other.info.version > info.version) info = std::move(other.info);
}

void DownloadQueue::add(DownResInfo request) {
    Quest quest(std::move(request));
    const std::string& path = quest.info.Path;
    if (const auto found = running_.find(path); found != running_.end()) {
        Running& running = found->second;
        if (quest.info.version <= running.quest.info.version) {
            running.quest.join(std::move(quest));
        } else if (running.newer) {
            running.newer->join(std::move(quest));
        } else {
            running.newer = std::move(quest);
        }
        return;
    }
    if (const auto resting = resting_.find(path); resting != resting_.end()) {
        return resting->second.quest.join(std::move(quest));
    }
    const auto place = places_.find(path);
    if (place == places_.end()) {
        wait(std::move(quest));
    } else if (place->second.background && !is_background(quest.info)) {
        const int priority = quest.info.priority;
        Quest promoted = std::move(waiting_.extract(place->second).mapped());
        promoted.join(std::move(quest));
        // join keeps the older priority unless the version is newer, so the urgent one is set
        // here. wait then overwrites the old entry in places_.
        promoted.info.priority = priority;
        wait(std::move(promoted));
    } else {
        // The quest keeps its turn, whatever priority the new request has.
        waiting_.at(place->second).join(std::move(quest));
    }
}

void DownloadQueue::wait(Quest quest) {
    // Nothing tried again goes back behind all that is urgent.
    const bool background = is_background(quest.info) && quest.info.RetryTime == 0;
    // arrivals_ grows with each call, so equal priorities go out in the order they came, and no
    // two places are equal.
    const Place place{background, quest.info.priority, ++arrivals_};
    places_.insert_or_assign(quest.info.Path, place);
    waiting_.emplace(place, std::move(quest));
}

void DownloadQueue::send(std::map<Place, Quest>::iterator next, WWWDownloader2& downloader) {
    Quest quest = std::move(waiting_.extract(next).mapped());
    // A copy, since the quest that owns the string is moved into running_ below.
    const std::string path = quest.info.Path;
    places_.erase(path);
    downloader.StartRequestGetEx(quest.info);
    // A running quest holds no content; finish puts back what has come so far for the next
    // attempt.
    quest.info.Buffer.reset();
    running_.emplace(path, Running{std::move(quest), {}});
}

void DownloadQueue::wake_rested() {
    std::vector<Quest> rested;
    std::erase_if(resting_, [&](auto& entry) {
        if (engine::Time::real() < entry.second.until) return false;
        rested.push_back(std::move(entry.second.quest));
        return true;
    });
    for (Quest& quest : rested) wait(std::move(quest));
}

void DownloadQueue::update() {
    if (!started_) return;
    wake_rested();
    if (running_.empty() && resting_.empty() && waiting_.empty()) when_idle_();

    // false sorts before true, so the first entry belongs to the background only if nothing urgent
    // waits. An urgent one goes out however many are running.
    if (!waiting_.empty() && !waiting_.begin()->first.background) {
        send(waiting_.begin(), foreground_);
    }
    if (static_cast<int>(running_.size()) < m_download_thread_num) {
        // Background priorities are at least DownloadPRI_VeryLow, so this key sorts before all of
        // them and after everything urgent.
        const auto next = waiting_.lower_bound({.background = true, .priority = 0, .arrival = 0});
        if (next != waiting_.end()) send(next, background_ ? *background_ : foreground_);
    }

    const auto take = [this](DownResInfo result) { finish(std::move(result)); };
    foreground_.OnUpdate(take);
    if (background_) background_->OnUpdate(take);
}

void DownloadQueue::finish(DownResInfo result) {
    VLog::Log("HttpDownloadComplete: {0}", result.Path);
    // Taken out before any callback runs, so that a callback may ask for the same path again, or
    // clear the queue, without disturbing the list that is walked below.
    auto [quest, newer] = std::move(running_.extract(result.Path).mapped());
    if (may_be_tried_again(result) && !quest.callbacks.empty()) {
        ++quest.info.RetryTime;
        quest.info.CountedSize = result.CountedSize;
        quest.info.WasCutOff = result.WasCutOff;
        quest.info.IsForFirst = result.IsForFirst;
        quest.info.Buffer = std::move(result.Buffer);
        // The newer quest has the higher version, so its info replaces the one just prepared, and
        // both groups of askers wait for the newer file.
        if (newer) quest.join(std::move(*newer));
        VLog::Log("[key-path] Retry_Download_Resource: {0}", result.Path);
        if (!result.WasCutOff) return wait(std::move(quest));
        const double until = engine::Time::real() + rest_before(quest.info);
        resting_.emplace(result.Path, Resting{std::move(quest), until});
        return;
    }
    // Queued before the callbacks run, so that one that clears the queue drops this too.
    if (newer) wait(std::move(*newer));
    if (quest.callbacks.empty()) {
        VLog::Log("[key-path] ResService callback error, not in callback queue  {0}", result.Path);
    }
    for (const DownloadFileCompleteCallback& callback : quest.callbacks) (*callback)(result);
}

void DownloadQueue::start() {
    VLog::Log("Use {0} thread to download file", m_download_thread_num);
    foreground_.Start(m_download_thread_num);
    if (background_) background_->Start(background_threads_);
    started_ = true;
}

void DownloadQueue::start_background(int threads) {
    if (!background_) background_ = std::make_unique<WWWDownloader2>(take_in_, servers_);
    // Remembered for start, which brings these threads back after stop_threads.
    background_threads_ = threads;
    background_->Start(threads);
}

void DownloadQueue::stop_threads() {
    foreground_.stop();
    if (background_) background_->stop();
}

void DownloadQueue::shut_down() {
    clear();
    started_ = false;  // the last frame goes on, and would take what is left for failures
    foreground_.OnDestroy();
    if (background_) background_->OnDestroy();
}

void DownloadQueue::clear() {
    when_idle_ = {};
    waiting_.clear();
    resting_.clear();
    places_.clear();
    // The entries themselves stay, since their results still come and finish looks them up by
    // path. Without callbacks they aren't tried again.
    for (auto& [path, running] : running_) {
        running.quest.callbacks.clear();
        running.newer.reset();
    }
}

}  // namespace client
