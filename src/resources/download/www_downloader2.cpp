/*
 * Takes each request through one path: StartRequestGetEx turns it into a Task with its addresses,
 * a worker looks for the file on the disk, and failing that fetches it through memory or into a
 * partial file. Successes go through arrive, where one worker hands them on in groups to take_in_,
 * while failures go straight to finish. Both end in the pool, from which OnUpdate gives them to
 * the main thread. stop_ breaks off large files and is renewed by Start; end_ breaks off the rest
 * too, for good.
 */
#include "resources/download/www_downloader2.h"

#include <filesystem>
#include <limits>

#include "core/files/file_helper_ex.h"
#include "core/files/files.h"
#include "core/log/vlog.h"
#include "core/settings/client_info.h"
#include "core/settings/common_proxy.h"
#include "core/text/text.h"
#include "core/util/util.h"
#include "engine/application/disk.h"
#include "net/http/http_address.h"
#include "net/http/http_client.h"
#include "resources/download/download_server.h"
#include "resources/download/growing_digest.h"
#include "resources/download/incoming_body.h"
#include "resources/download/partial_file.h"

namespace client {
namespace {

using Clock = DownloadServer::Clock;

// Whether this is the content that was asked for. Without the check, whatever came is.
bool accept(DownResInfo& info, const std::string& md5, const std::string& url) {
    if (!WWWDownloader2::BCheckMd5) {
        // The digest of what came takes the place of the listed one, so that arrive records the
        // file with the digest it really has.
        info.md5 = md5;
        return true;
    }
    const std::string wanted = in_lower_case(info.md5);
    if (md5 == wanted) return true;
    VLog::Log("[KeyPath]md5 error    path[{0}]   need_to_public_md5[{1}] really_download_md5[{2}]",
              info.Path, wanted, md5);
    http_distrust(url);
    return false;
}

// Such as a hotel's login, which comes in place of any file. No content of the game begins so.
bool is_web_page(std::string_view content) {
    // A byte order mark and white space before the first tag are skipped. Empty content gives npos
    // and counts as no page.
    const std::size_t begin = content.find_first_not_of("\xEF\xBB\xBF \t\r\n");
    return begin != content.npos && content[begin] == '<';
}

// fetch_large moves a finished file to this path and is_there looks for it here, so one that
// wasn't taken in before the client ended is found again.
std::string whole_beside(const DownResInfo& info) {
    return path_beside(info.OutputPath, IncomingBody::kEnding);
}

}  // namespace

const engine::Reset WWWDownloader2::reset_{threadStackSize, sizeAllowResumeDownload,
                                           downloadBufferSize, BCheckMd5};

void WWWDownloader2::Start(int threads) {
    {
        const std::lock_guard guard(stop_lock_);
        // A stop that was requested can't be taken back. Without a new source, large files would
        // break off at once after a restart.
        if (stop_.stop_requested()) stop_ = engine::StopSource();
    }
    pool_.start(threads, static_cast<std::size_t>(threadStackSize));
    VLog::Log("key-path>>>>HttpRequest Start With {0} Thread", threads);
}

void WWWDownloader2::stop() {
    pool_.stop();
    // end_ isn't touched here: requests of small files hold its token and so may come to their
    // end.
    const std::lock_guard guard(stop_lock_);
    stop_.request_stop();
}

void WWWDownloader2::OnDestroy() {
    VLog::Log("WWWDownloader2 OnDestroy");
    break_off();
}

void WWWDownloader2::break_off() {
    stop();
    // Unlike stop_, this source isn't renewed, so small requests and digests stay broken off even
    // if Start is called again.
    end_.request_stop();
}

// The lock is needed because Start may replace the source on the main thread while a worker asks
// for its token.
engine::StopToken WWWDownloader2::stop_token() {
    const std::lock_guard guard(stop_lock_);
    return stop_.get_token();
}

void WWWDownloader2::StartRequestGetEx(DownResInfo request) {
    Task task{.info = std::move(request),
              .time_limit = std::chrono::seconds(CommonProxy::ResDownloadTimeoutSecond)};
    DownResInfo& info = task.info;
    if (!BCheckMd5) info.ListedSize.reset();  // whatever comes is taken
    const auto url = [&info](bool backup) {
        return Util::GetHTTPDownloadPath(info.Path, info.version, backup);
    };
    task.first_url = url(false);
    if (!ClientInfo::resRootBak.empty()) task.backup_url = url(true);
    // The mark from the last try moves into the task and is cleared, so that this try sets its
    // own.
    task.first_is_away = std::exchange(info.WasCutOff, false);
    // With a backup, a request with RetryTime 0 goes to the first server and one with RetryTime 1
    // to the backup, unless IsForFirst sends it back to the first. choose_server may still change
    // this.
    task.asks_first = task.backup_url.empty() || info.RetryTime == 0 || info.IsForFirst;
    VLog::Log("[key-path]WWWDownloader2 Request Enqueue {0}", mask_address(task.url()));
    pool_.request(std::move(task));
}

void WWWDownloader2::OnUpdate(const std::function<void(DownResInfo)>& take) {
    pool_.deliver(1, take);
}

void WWWDownloader2::work(int worker) {
    VLog::Log("HttpRequest Thread {0} Start", worker);
    while (std::optional<Task> task = pool_.next(worker)) {
        task->info.Result = download(*task);
        if (task->info.Result == DownloadResult::SUCCESS) {
            arrive(std::move(*task), worker);
        } else {
            finish(std::move(task->info), worker);
        }
    }
    VLog::Log("[KeyPath] Download thread {0} stop", worker);
}

void WWWDownloader2::arrive(Task task, int worker) {
    std::unique_lock guard(arrived_lock_);
    arrived_.push_back(std::move(task));
    // Another worker is at it and will find this task, since the list and the flag change under
    // the same lock. If B and C come while A is being recorded, their workers return here at once
    // and the next round takes both as one group.
    if (std::exchange(taking_in_, true)) return;
    while (!arrived_.empty()) {
        std::vector<Task> group = std::exchange(arrived_, {});
        // Recording can take long. Without the lock, others can add their files meanwhile and go
        // on downloading.
        guard.unlock();
        std::vector<Arrival> files;
        for (const Task& one : group) {
            const DownResInfo& info = one.info;
            files.push_back({.path = info.Path,
                             .beside = one.whole,
                             .place = info.OutputPath,
                             .version = info.version,
                             .md5 = info.md5,
                             .has_row = one.has_row});
        }
        take_in_(files);
        // files was filled in the order of group, so the same index means the same file in both.
        for (std::size_t i = 0; i < group.size(); ++i) {
            if (!files[i].taken_in) group[i].info.Result = DownloadResult::FAILED;
            finish(std::move(group[i].info), worker);
        }
        // The list has to be looked at and the flag cleared under one lock. Otherwise a task added
        // in between would wait until some later file came.
        guard.lock();
    }
    taking_in_ = false;
}

void WWWDownloader2::finish(DownResInfo info, int worker) {
    VLog::Log("WWWDownloader2 Response Enqueue url: {0} ThreadId:{1}", info.Path, worker);
    pool_.finish(std::move(info));
}

DownloadResult WWWDownloader2::download(Task& task) {
    // A small archive counts only once it is unpacked.
    task.has_row = is_continued(task.info) || task.info.FileType == FileType::NormalFile;
    try {
        refuse_parent_segments(task.info.OutputPath);
        if (!is_there(task)) return fetch(task);
        // A small file is handed on with its content, as fetch_small does it; a large one stays on
        // the disk.
        if (!is_continued(task.info)) task.info.Buffer = read_file(task.whole);
        count(task.info, task.info.size);
        return DownloadResult::SUCCESS;
    } catch (const std::exception& error) {
        // Whatever is thrown on the way, by the file system for instance, becomes a failed request
        // here and doesn't end the worker's thread.
        VLog::Log("http request Exception {0} error {1}", task.info.Path, error.what());
        return DownloadResult::FAILED;
    }
}

// CountedSize is the most that was counted so far. If it is 300, a size of 500 adds 200, and a
// later 400 after a new beginning adds nothing.
std::int64_t WWWDownloader2::count(DownResInfo& info, std::int64_t size) {
    const std::int64_t more = std::max<std::int64_t>(size - info.CountedSize, 0);
    info.CountedSize += more;
    done_ += more;
    return more;
}

bool WWWDownloader2::is_there(Task& task) const {
    DownResInfo& info = task.info;
    for (const std::string& path : {info.OutputPath, whole_beside(info)}) {
        // With the check off there is no digest to prove what lies there, so the file is fetched.
        if (!BCheckMd5 || !file_exists(path)) continue;
        const auto size = static_cast<std::int64_t>(std::filesystem::file_size(path));
        // The size is compared first, which spares reading a file that can't match. A size of 0
        // means that it isn't known, and the digest alone decides.
        if ((info.size == 0 || info.size == size) &&
            digest_of(path, end_.get_token()) == in_lower_case(info.md5)) {
            info.size = size;
            task.whole = path;
            return true;
        }
    }
    return false;
}

HttpRequest WWWDownloader2::request_for(const Task& task, engine::StopToken stop) {
    const std::optional<std::int64_t>& listed = task.info.ListedSize;
    // Refers to the task and its server, so fetch has to set the server first and the task has to
    // outlive the request. It is also passed on as a function, since the server's patience may
    // change while the request runs.
    const auto patience = [&task] {
        return task.server->patience(task.time_limit, task.info.RetryTime);
    };
    // Without a listed size, the free space is the limit. Leaving https is allowed only while the
    // digest is checked, since that judges the content whichever way it came.
    return {.url = task.url(),
            .time_limit = patience(),
            .patience = patience,
            .longest = listed ? *listed : free_space(Util::GetWritablePath("/")),
            .may_leave_https = BCheckMd5,
            .buffer_size = downloadBufferSize,
            .stop = std::move(stop)};
}

// Of what goes on behind its listed size, the digest tells whether the file was whole there.
bool WWWDownloader2::succeeded(const HttpResponse& answer, Task& task) {
    DownResInfo& info = task.info;
    // After a timeout at the backup, the next request is meant for the first server.
    info.IsForFirst = answer.timed_out && !task.asks_first;
    if (answer.timed_out) {
        task.server->kept_silent(answer.longest_wait, info.RetryTime);
    } else if (answer.status / 100 == 2) {
        task.server->has_sent(answer.longest_wait);
    }
    info.WasRefused = info.WasCutOff = false;
    if (answer.error.empty() || (answer.is_too_long && info.ListedSize)) return true;
    // So the server, or what stands before it, says itself.
    const bool is_away = answer.status / 100 == 5 || answer.status == 429;
    // So a 404 is a refusal, while 503 and 429 count as cut off, as does a connection that is lost
    // in the middle of a 200.
    info.WasRefused = answer.status >= 300 && !is_away;
    info.WasCutOff = is_away || (answer.was_cut_off && !info.WasRefused);
    VLog::Log("http request WebException {0} error {1}", info.Path, answer.error);
    return false;
}

// Where it belongs, or else the other one; or else the first in any case.
void WWWDownloader2::choose_server(Task& task) {
    DownResInfo& info = task.info;
    // Without a backup, asks_first is already true. A request marked for the first server stays
    // there too, and the mark is used up.
    if (task.backup_url.empty() || std::exchange(info.IsForFirst, false)) return;
    if (task.asks_first && servers_.first.takes_next()) return;
    // Getting here with asks_first set means that the first server takes no more at present, so
    // the backup would only stand in for it.
    task.first_is_away |= task.asks_first;
    // One small file that it lacks says little about the next, and that is all there is.
    const bool may_stand_in = Clock::now() >= servers_.backup_is_behind_until.load() ||
                              (!is_continued(info) && servers_.first.is_silent());
    // The first server is asked after all if the backup may not stand in or takes nothing either.
    // A plain retry at the backup, with first_is_away unset, doesn't depend on may_stand_in.
    task.asks_first = (task.first_is_away && !may_stand_in) || !servers_.backup.takes_next();
}

DownloadResult WWWDownloader2::fetch(Task& task) {
    choose_server(task);
    task.server = task.asks_first ? &servers_.first : &servers_.backup;
    DownResInfo& info = task.info;
    const DownloadResult result = is_continued(info) ? fetch_large(task) : fetch_small(task);
    const bool is_old = result == DownloadResult::MD5_NOT_MATCH;
    if (!task.asks_stand_in() || !(is_old || info.WasRefused)) return result;
    // That the backup lacks it doesn't bring the first server back.
    info.WasCutOff = info.IsForFirst = true;
    // The next try costs as much.
    const std::chrono::seconds worth_it(std::max<std::int64_t>(2 * (info.size >> 20), 20));
    if (is_old) servers_.backup_is_behind_until = Clock::now() + worth_it;
    return DownloadResult::FAILED;
}

DownloadResult WWWDownloader2::fetch_small(Task& task) {
    constexpr std::int64_t kWorthGoingOn = 1 << 18;
    DownResInfo& info = task.info;
    IncomingBody body(info.OutputPath, sizeAllowResumeDownload);
    // What an earlier try had received is the beginning of this one, and the request goes on
    // behind it.
    if (info.Buffer) body.add(*std::exchange(info.Buffer, std::nullopt));
    const std::int64_t found = body.size();
    const auto take = [&](std::span<const std::uint8_t> piece) {
        received_ += std::ssize(piece);
        body.add(piece);
    };
    HttpRequest request = request_for(task, end_.get_token());
    // What has its listed size is whole, however the answer ended: the digest decides.
    const std::int64_t whole = info.ListedSize.value_or(std::numeric_limits<std::int64_t>::max());
    while (body.size() < whole) {
        request.held = body.size();
        if (succeeded(http_fetch(request, take), task)) break;
        // Asking again at once needs 256 KiB more than before, or the whole file. If 100 KiB were
        // held and 400 are there now, it goes on; with 200 it ends, and the content waits in
        // Buffer for the next request.
        if (body.size() < std::min(request.held + kWorthGoingOn, whole)) {
            info.Buffer = body.take_content();
            return DownloadResult::FAILED;
        }
    }
    if (!accept(info, body.digits(), task.url())) {
        wasted_ += body.size();
        // What was there may have been of something else.
        if (found > 0) return fetch_small(task);
        const std::optional<Bytes> content = body.take_content();
        // Together with MD5_NOT_MATCH, this is what Absence takes for a login page.
        info.WasRefused = content && is_web_page(as_text(*content));
        return DownloadResult::MD5_NOT_MATCH;
    }
    VLog::Log("dstPath1:{0}", info.OutputPath);
    VLog::Log("pak:{0}", info.Path);
    try {
        task.whole = body.leave_beside();
    } catch (const std::system_error& error) {
        VLog::LogError("WriteFile error   file[{0}]   error[{1}]", info.OutputPath, error.what());
        VLog::LogError("write to file failed\t\tpath[{0}]\tdstPath[{1}]", info.Path,
                       info.OutputPath);
        return DownloadResult::FAILED;
    }
    info.Buffer = body.take_content();
    info.size = body.size();
    kept_ += count(info, info.size);
    return DownloadResult::SUCCESS;
}

DownloadResult WWWDownloader2::fetch_large(Task& task) {
    DownResInfo& info = task.info;
    if (!FileHelperEx::CreateParentDirectory(info.OutputPath)) return DownloadResult::FAILED;
    PartialFile partial(info.OutputPath, info.version);
    // More than the listed size can't be the beginning of this file.
    if (partial.size() > info.size) partial.cut_to(0);
    const std::int64_t found = partial.size();
    count(info, found);
    // Noted after the found bytes were counted, so that a failed check takes back from kept_ just
    // what this call has added.
    const std::int64_t counted = info.CountedSize;
    const std::optional<std::string> md5 = fetch_rest(task, partial);
    if (!md5) return DownloadResult::FAILED;
    if (!accept(info, *md5, task.url())) {
        kept_ -= info.CountedSize - counted;
        // The half that was there may have been of something else. But a hotel's page says nothing
        // about it, nor does a backup that has other content.
        constexpr std::int64_t kLongestPage = 1 << 18;
        // Has to come before sound is changed, as it measures what the last request brought: a few
        // KB that ended well but left the file too short look like a page.
        info.WasRefused = partial.size() < info.size && partial.size() - task.sound < kLongestPage;
        if (partial.size() >= info.size) task.sound = task.asks_stand_in() ? found : 0;
        wasted_ += partial.size() - task.sound;
        partial.cut_to(task.sound);
        // Say 30 of 100 MB were found and the first server's rest didn't match: all is cut and
        // fetched again. That call finds nothing, so it can't repeat itself once more.
        return found > task.sound ? fetch_large(task) : DownloadResult::MD5_NOT_MATCH;
    }
    task.whole = whole_beside(info);
    partial.move_to(task.whole);
    return DownloadResult::SUCCESS;
}

std::optional<std::string> WWWDownloader2::fetch_rest(Task& task, const PartialFile& partial) {
    // Neither other files nor the client's end should have to wait for more to reach the disk.
    constexpr std::size_t kMostUnwritten = 16 << 20;
    std::optional<GrowingDigest> digest;
    HttpRequest request = request_for(task, stop_token());
    request.received = [&, unwritten = std::size_t{0}](std::size_t length) mutable {
        received_ += length;
        kept_ += count(task.info, partial.size());
        // Begun with the first bytes that come, so that the digest keeps up with the download and
        // little is left to read at its end.
        if (!digest) digest.emplace(partial.path(), end_.get_token());
        digest->grew();
        if ((unwritten += length) < kMostUnwritten) return;
        engine::begin_writing_out(partial.path());
        unwritten = 0;
    };
    while (partial.size() < task.info.size) {
        // Kept for fetch_large, which cuts back to here if the last answer wasn't part of the
        // file.
        task.sound = partial.size();
        if (succeeded(http_fetch_to_file(request, partial.path()), task)) break;
        // No growth ends the try; any growth is worth another request at the same server.
        if (partial.size() == task.sound) return {};
    }
    // If the partial file had its full size already, no request was made and it is read now.
    return digest ? digest->digits() : digest_of(partial.path(), end_.get_token());
}

}  // namespace client
