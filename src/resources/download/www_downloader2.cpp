#include "resources/download/www_downloader2.h"

#include <filesystem>

#include "core/files/file_helper_ex.h"
#include "core/files/files.h"
#include "core/log/vlog.h"
#include "core/settings/client_info.h"
#include "core/settings/common_proxy.h"
#include "core/text/text.h"
#include "core/util/util.h"
#include "net/http/http_address.h"
#include "net/http/http_client.h"
#include "resources/download/growing_digest.h"
#include "resources/download/partial_file.h"

namespace client {
namespace {

// Whether this is the content that was asked for. Without the check, whatever came is.
bool accept(DownResInfo& info, const std::string& md5) {
    if (!WWWDownloader2::BCheckMd5) {
        info.md5 = md5;
        return true;
    }
    const std::string wanted = in_lower_case(info.md5);
    if (md5 == wanted) return true;
    VLog::Log("[KeyPath]md5 error    path[{0}]   need_to_public_md5[{1}] really_download_md5[{2}]",
              info.Path, wanted, md5);
    return false;
}

bool is_in_place(const DownResInfo& info) {
    const std::string& place = info.OutputPath;
    if (!WWWDownloader2::BCheckMd5 || !file_exists(place)) return false;
    const auto size = static_cast<std::int64_t>(std::filesystem::file_size(place));
    return (info.size == 0 || info.size == size) &&
           CommonProxy::Md5file(place) == in_lower_case(info.md5);
}

bool succeeded(const HttpResponse& answer, const DownResInfo& info) {
    if (answer.error.empty()) return true;
    VLog::Log("http request WebException {0} error {1}", info.Path, answer.error);
    return false;
}

}  // namespace

const engine::Reset WWWDownloader2::reset_{threadStackSize, sizeAllowResumeDownload, BCheckMd5};

void WWWDownloader2::Start(int threads) {
    {
        const std::lock_guard guard(stop_lock_);
        if (stop_.stop_requested()) stop_ = engine::StopSource();
    }
    pool_.start(threads, static_cast<std::size_t>(threadStackSize));
    VLog::Log("key-path>>>>HttpRequest Start With {0} Thread", threads);
}

void WWWDownloader2::stop() {
    pool_.stop();
    const std::lock_guard guard(stop_lock_);
    stop_.request_stop();
}

void WWWDownloader2::OnDestroy() {
    VLog::Log("WWWDownloader2 OnDestroy");
    break_off();
}

void WWWDownloader2::break_off() {
    stop();
    end_.request_stop();
}

engine::StopToken WWWDownloader2::stop_token() {
    const std::lock_guard guard(stop_lock_);
    return stop_.get_token();
}

void WWWDownloader2::StartRequestGetEx(DownResInfo request) {
    Task task{.info = std::move(request),
              .url = {},
              .time_limit = std::chrono::seconds(CommonProxy::ResDownloadTimeoutSecond)};
    const bool from_backup = task.info.RetryTime > 0 && !ClientInfo::resRootBak.empty();
    task.url = Util::GetHTTPDownloadPath(task.info.Path, task.info.version, from_backup);
    VLog::Log("[key-path]WWWDownloader2 Request Enqueue {0}", mask_address(task.url));
    pool_.request(std::move(task));
}

void WWWDownloader2::OnUpdate(const std::function<void(DownResInfo)>& take) {
    pool_.deliver(1, take);
}

void WWWDownloader2::work(int worker) {
    VLog::Log("HttpRequest Thread {0} Start", worker);
    while (std::optional<Task> task = pool_.next(worker)) {
        task->info.Result = download(*task);
        VLog::Log("WWWDownloader2 Response Enqueue url: {0} ThreadId:{1}", task->info.Path, worker);
        pool_.finish(std::move(task->info));
    }
    VLog::Log("[KeyPath] Download thread {0} stop", worker);
}

DownloadResult WWWDownloader2::download(Task& task) {
    try {
        refuse_parent_segments(task.info.OutputPath);
        return is_continued(task.info) ? fetch_large(task) : fetch_small(task);
    } catch (const std::exception& error) {
        VLog::Log("http request Exception {0} error {1}", task.info.Path, error.what());
        return DownloadResult::FAILED;
    }
}

DownloadResult WWWDownloader2::fetch_small(Task& task) {
    DownResInfo& info = task.info;
    if (is_in_place(info)) {
        info.Buffer = read_file(info.OutputPath);
    } else {
        HttpResponse answer = http_fetch({.url = task.url,
                                          .time_limit = task.time_limit,
                                          .stop = end_.get_token(),
                                          .received = [this](std::size_t n) { received_ += n; }});
        if (!succeeded(answer, info)) return DownloadResult::FAILED;
        if (!accept(info, CommonProxy::MD5Buffer(answer.body))) {
            return DownloadResult::MD5_NOT_MATCH;
        }
        VLog::Log("dstPath1:{0}", info.OutputPath);
        VLog::Log("pak:{0}", info.Path);
        if (!FileHelperEx::WriteFile(answer.body, info.OutputPath, false)) {
            VLog::LogError("write to file failed\t\tpath[{0}]\tdstPath[{1}]", info.Path,
                           info.OutputPath);
            return DownloadResult::FAILED;
        }
        info.Buffer = std::move(answer.body);
    }
    info.size = static_cast<std::int64_t>(info.Buffer->size());
    done_ += info.size;
    // An archive counts once it is unpacked.
    return info.FileType == FileType::NormalFile ? record(info) : DownloadResult::SUCCESS;
}

DownloadResult WWWDownloader2::fetch_large(Task& task) {
    DownResInfo& info = task.info;
    if (is_in_place(info)) {
        done_ += info.size;
        return record(info);
    }

    if (!FileHelperEx::CreateParentDirectory(info.OutputPath)) return DownloadResult::FAILED;
    PartialFile partial(info.OutputPath, info.version);
    if (partial.size() > info.size) partial.drop();
    const bool continued = partial.size() > 0;
    done_ += partial.size();
    const std::optional<std::string> md5 = fetch_rest(task, partial);
    if (!md5) return DownloadResult::FAILED;
    if (!accept(info, *md5)) {
        partial.drop();
        // The half that was there may have been of something else.
        return continued ? fetch_large(task) : DownloadResult::MD5_NOT_MATCH;
    }
    partial.put_in_place();
    return record(info);
}

std::optional<std::string> WWWDownloader2::fetch_rest(const Task& task,
                                                      const PartialFile& partial) {
    std::optional<GrowingDigest> digest;
    if (partial.size() < task.info.size) {
        const auto count = [&](std::size_t length) {
            received_ += length;
            done_ += length;
            if (!digest) digest.emplace(partial.path());
            digest->grew();
        };
        const HttpResponse answer = http_fetch_to_file({.url = task.url,
                                                        .time_limit = task.time_limit,
                                                        .stop = stop_token(),
                                                        .received = count},
                                                       partial.path());
        if (!succeeded(answer, task.info)) return {};
    }
    return digest ? digest->digits() : CommonProxy::Md5file(partial.path());
}

DownloadResult WWWDownloader2::record(const DownResInfo& info) {
    return record_(info) ? DownloadResult::SUCCESS : DownloadResult::FAILED;
}

}  // namespace client
