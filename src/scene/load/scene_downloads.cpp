// How a client that doesn't hold every file gets those of a map, and the rest.

#include <algorithm>

#include "core/settings/client_info.h"
#include "core/util/util.h"
#include "resources/store/res_service.h"
#include "resources/update/download_manager.h"
#include "scene/load/scene_bundles.h"
#include "scene/load/terrain_helper.h"

namespace client {

// Upper bound for the background download: a request for 40 threads becomes 16, and a negative one
// becomes 0.
constexpr int kMostThreads = 16;

// Reads only the map's manifest and answers from it. The callback is called in both cases: with
// the paths, or with no argument when the manifest couldn't be loaded.
void TerrainHelper::GetSceneDependRes(const std::string& sceneName, LuaFunction callback) {
    load_alone("LoadManifest", in_map(sceneName, sceneName), false, DownloadPRI_Common,
               [sceneName, callback](WWWLoaderBatch batch) {
                   if (keep_if_valid(batch)) {
                       return callback.call(all_paths_of_map(manifest_in(batch), sceneName));
                   }
                   VLog::Log("[KeyPath] Load Manifest Error {0}", sceneName);
                   callback.call();
               });
}

void TerrainHelper::AddSceneResInfo(const std::string& res) {
    // The path is normalised before the search, so that two spellings which come out alike are
    // noted once.
    std::string path = with_single_slashes(Util::GetAssetPath(res));
    if (std::ranges::find(mTmpResEnsureList, path) != mTmpResEnsureList.end()) return;
    mTmpResEnsureList.push_back(std::move(path));
}

// True means that a download has begun, whose end `DownloadCompleted` reports to the callback. On
// false nothing was started and nobody is called from here, so the caller has to go on by itself.
bool TerrainHelper::DownloadSceneRes(LuaFunction callback) {
    VLog::Log("[key-path] [ChangeScene]download resource in scene loading start");
    SceneResDownLoadCallback = std::move(callback);
    if (!CommonProxy::bSceneResDownload || CommonProxy::IsFullPackage()) return false;

    std::vector<std::string> files;
    // `CheckAll` takes the whole remaining list, `CheckUI` only paths that contain "/gui/", and
    // another type takes none of it. The noted files are then added, except for `CheckAll`.
    if (const auto& remaining = ResService::Instance().remainFileList()) {
        std::ranges::copy_if(*remaining, std::back_inserter(files), [&](const std::string& file) {
            return checkType == CheckAll ||
                   (checkType == CheckUI && file.find("/gui/") != file.npos);
        });
    }
    if (checkType != CheckAll) std::ranges::copy(mTmpResEnsureList, std::back_inserter(files));
    return CheckResource(files);
}

bool TerrainHelper::CheckResource(const std::vector<std::string>& res) {
    std::vector<std::string> lacking;
    const std::int64_t size = ResService::Instance().BatchEnsureFileList(res, lacking);
    if (size == 0) return false;
    // The type is copied now, because the member may have changed by the time the download ends.
    // The reference is tested in the callback, since this object may be gone by then.
    DownloadManager::Instance().AddBatchDownload(
        lacking, size, [self = engine::Ref(this), checked = checkType](DownloadResult result) {
            if (self) self->DownloadCompleted(result == DownloadResult::SUCCESS, checked);
        });
    return true;
}

void TerrainHelper::DownloadCompleted(bool success, ResCheckType checked) {
    // What failed, or was noted meanwhile, is for the next download.
    std::erase_if(mTmpResEnsureList, [](const std::string& path) {
        return !ResService::Instance().CheckIsNeedUpdate(path);
    });
    VLog::Log(success ? "KeyPath: Download scene resource complete !!!"
                      : "KeyPath: Download scene resource failed !!!");
    // Only a successful download of everything makes this a full client. With `bSceneResDownload`
    // off, later calls of `DownloadSceneRes` return false at once and the size and speed getters
    // give 0.
    if (success && checked == CheckAll && !CommonProxy::IsFullPackage()) {
        ClientInfo::SetIsFullPackage(true);
        CommonProxy::bSceneResDownload = CommonProxy::bPlayResDownload = false;
        ResService::Instance().set_remainFileList(std::nullopt);
        StopDownLoadResSilence();
    }
    if (autoStopDownLoadResSilence) StopDownLoadResSilence();
    // The member is emptied before the call, so a callback that starts another download can store
    // its own without losing it here.
    std::exchange(SceneResDownLoadCallback, nullptr).call(success);
}

float TerrainHelper::GetSceneResDownloadedSize() const {
    return CommonProxy::bSceneResDownload ? DownloadManager::Instance().GetShowDownSize() : 0;
}

float TerrainHelper::GetSceneResTotalSize() const {
    return CommonProxy::bSceneResDownload ? DownloadManager::Instance().GetTotalDownSize() : 0;
}

float TerrainHelper::GetSceneResDownloadSpeed() const {
    return CommonProxy::bSceneResDownload ? DownloadManager::Instance().GetShowDownSpeed() : 0;
}

void TerrainHelper::StartDownloadResSilence(int threadNum) {
    VLog::Log("KeyPath: StartDownLoadResSilence !!!");
    ResService::Instance().StartDownLoadResSilence(std::clamp(threadNum, 0, kMostThreads));
}

void TerrainHelper::StopDownLoadResSilence() {
    VLog::Log("KeyPath: StopDownLoadResSilence !!!");
    ResService::Instance().StopDownLoadResSilence();
}

}  // namespace client
