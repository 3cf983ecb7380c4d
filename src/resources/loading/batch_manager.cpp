/*
 * Shares one loader per bundle path among all batches that ask for it. A new loader starts at once
 * or goes to the wait list, and each finished one makes room for the next. A batch whose loaders
 * are done either finishes at once or queues for OnLateUpdate, which also tries failed downloads
 * again and closes released bundles. Who still needs a loader is read from its use count, so a
 * stray copy of the pointer keeps its bundle open.
 */
#include "resources/loading/batch_manager.h"

#include <algorithm>

#include "core/log/vlog.h"
#include "core/settings/common_const.h"
#include "core/z_client_proxy.h"
#include "engine/application/application.h"
#include "engine/application/time.h"
#include "engine/scene/routine.h"
#include "resources/loading/pending_batch.h"
#include "resources/loading/scene_switch.h"

namespace client {
namespace {

constexpr int kFramesAfterPause = 2;
constexpr int kUnloadsPerFrame = 2;

}  // namespace

// Starting at minus kFramesAfterPause lets batches complete at once from frame 0 on: 0 - (-2) >=
// 2.
BatchManager::BatchManager() : mResumeFrameCount(-kFramesAfterPause) {
    pause_listener_ = engine::Application::paused.add([this](bool paused) {
        VLog::Log("OnApplicationPause = {0}", paused);
        paused_ = paused;
        if (!paused) mResumeFrameCount = engine::Time::frame();
    });
}

BatchManager::~BatchManager() {
    engine::Application::paused.remove(pause_listener_);
    // Loaders and the batches that wait for them hold each other.
    for (const auto& [path, loader] : mWWWAssetLoaderQueueTotalDict) loader->mWaiting.clear();
}

// After a resume in frame 100, frames 100 and 101 still say no and 102 is the first to say yes.
bool BatchManager::CanBatchCallBack() const {
    return !paused_ && engine::Time::frame() - mResumeFrameCount >= kFramesAfterPause;
}

// ---- Batches ----

WWWLoaderBatch BatchManager::CreateBatchLoader(std::string name, BatchComplete complete,
                                               BatchOptions options) {
    return WWWLoaderBatch(
        std::make_shared<PendingBatch>(std::move(name), std::move(complete), std::move(options)));
}

WWWLoader* BatchManager::AddDependentLoaderToBatch(WWWLoaderBatch& batch,
                                                   const std::string& assetUrl,
                                                   AssetPRI assetPRIType, bool loadAllAsync) {
    if (!batch || assetUrl.empty()) return nullptr;
    const auto load = batch.load_;
    // A path that is known already keeps its loader with the priority of whoever asked first; only
    // NeedLoadAssetsAsyc can still be switched on.
    const auto [place, is_new] = mWWWAssetLoaderQueueTotalDict.try_emplace(assetUrl);
    if (is_new) place->second = std::make_shared<WWWLoader>(assetUrl, assetPRIType);
    const Loader loader = place->second;
    loader->NeedLoadAssetsAsyc |= loadAllAsync;
    load->loaders.push_back(loader);
    // The patient wait for its next try, unless that may be minutes away. Others have it tried at
    // once. Nobody storms the server.
    const bool waits = load->waits_for(*loader);
    const bool wants_try = loader->may_come_later() && !loader->absence_.was_just_noted() &&
                           (!waits || loader->absence_.is_missing());
    // A finished loader won't report again, so its step is counted here, or the batch would never
    // be complete.
    if (loader->isDone() && !waits && !wants_try) {
        load->step();
        return loader.get();
    }
    // The batch has to be on the list before begin, because the loader may finish within that call
    // and would then miss it.
    loader->mWaiting.push_back(load);
    if (is_new || wants_try) begin(loader);
    return loader.get();
}

void BatchManager::on_loaded(std::shared_ptr<PendingBatch> batch) {
    if (batch->options.immediateCallBack && CanBatchCallBack()) {
        zClientProxy::StartRoutineFunc(PendingBatch::finish(std::move(batch)));
    } else {
        mWaitCallBackBatchQueue.push_back(std::move(batch));
    }
}

// Loaders that are done and can't come later are left out. If that leaves none, the batch is empty
// and done gets false, which is why the emptiness is tested before all_of, true for an empty list.
void BatchManager::when_downloaded(const WWWLoaderBatch::Loaders& failed,
                                   std::function<bool()> wanted, Once<void(bool)> done) {
    WWWLoaderBatch batch = CreateBatchLoader(
        "WhenDownloaded",
        [done = std::move(done)](WWWLoaderBatch batch) mutable {
            const auto& loaders = batch.dependentLoaderQueue();
            done(!loaders.empty() && std::ranges::all_of(loaders, &WWWLoader::loadedSuccess));
        },
        {.immediateCallBack = true,
         .patient = std::move(wanted),
         .bears_refusals_for = kAsLongAsWanted});
    for (const Loader& loader : failed) {
        if (loader->isDone() && !loader->may_come_later()) continue;
        AddDependentLoaderToBatch(batch, loader->url(), loader->assetPRIType());
    }
    batch.CmpInsertElementToBatch();
}

void BatchManager::TryReleaseBatchImmediate(WWWLoaderBatch batch) {
    if (!batch) return;
    std::vector<std::string> paths;
    for (const Loader& loader : batch.dependentLoaderQueue()) paths.push_back(loader->url());
    // The batch has to let go of its loaders before they are counted. A use count of 1 then means
    // that only the dictionary holds one; those still waiting or loading are held by their lists
    // too and stay.
    batch = {};
    for (const std::string& path : paths) {
        const auto found = mWWWAssetLoaderQueueTotalDict.find(path);
        if (found == mWWWAssetLoaderQueueTotalDict.end() || found->second.use_count() > 1) continue;
        mWWWAssetLoaderQueueTotalDict.erase(found);
    }
}

void BatchManager::forget_open_bundles() {
    std::erase_if(mWWWAssetLoaderQueueTotalDict, [](const auto& entry) {
        return entry.second->isDone() && entry.second->mWaiting.empty();
    });
}

void BatchManager::restart_downloads() {
    // Goes through a copy, since a loader that finishes within LoadBundleRes takes itself off the
    // list.
    for (const Loader& loader : std::vector(mWWWAssetLoaderQueueLoadingList)) {
        if (!loader->lost_its_download()) continue;
        loader->mDownloading = false;
        loader->LoadBundleRes();
    }
}

// ---- Loaders ----

int BatchManager::opening() const {
    return static_cast<int>(
        std::ranges::count(mWWWAssetLoaderQueueLoadingList, false, &WWWLoader::mDownloading));
}

void BatchManager::begin(const Loader& loader) {
    if (opening() < CommonConst::MaxConcurrentWWWCnt) return start(loader);
    // One that is tried again was done before. Left so, a batch that asks for it while it waits
    // could count it as finished.
    loader->mIsDone = false;
    mWWWAssetLoaderQueueWaitList.push_back(loader);
}

void BatchManager::start(const Loader& loader) {
    // Listed before it loads, because one that finishes within LoadBundleRes is taken off the list
    // there and then.
    mWWWAssetLoaderQueueLoadingList.push_back(loader);
    loader->LoadBundleRes();
}

void BatchManager::OnOneWWWLoaderComplete(const WWWLoader& loader) {
    std::erase_if(mWWWAssetLoaderQueueLoadingList,
                  [&](const Loader& loading) { return loading.get() == &loader; });
    start_waiting();
}

void BatchManager::start_waiting() {
    // One that finishes within its start comes here again: the loop below goes on anyway.
    if (starting_) return;
    struct Starting {
        explicit Starting(bool& flag) : flag(flag) { flag = true; }
        ~Starting() { flag = false; }
        bool& flag;
    } const now(starting_);

    std::vector<Loader>& waiting = mWWWAssetLoaderQueueWaitList;
    while (!waiting.empty() && opening() < CommonConst::MaxConcurrentWWWCnt &&
           mOneFrameCompleteWWWCount <= CommonConst::MaxOneFrameCompleteWWWCount) {
        ++mOneFrameCompleteWWWCount;
        // The lowest AssetPRI value goes first, and among equals the one that has waited longest.
        const auto first = std::ranges::min_element(waiting, {}, &WWWLoader::assetPRIType);
        const Loader loader = std::move(*first);
        // Taken off the list before its start, which may call back into the manager and add to the
        // same list.
        waiting.erase(first);
        start(loader);
    }
}

void BatchManager::stop_sharing(const WWWLoader& loader) {
    const auto found = mWWWAssetLoaderQueueTotalDict.find(loader.url());
    // After forget_open_bundles the path may belong to a newer loader, which has to stay when the
    // older one reports.
    if (found != mWWWAssetLoaderQueueTotalDict.end() && found->second.get() == &loader) {
        mWWWAssetLoaderQueueTotalDict.erase(found);
    }
}

// ---- Each frame ----

void BatchManager::OnLateUpdate() {
    // Goes before start_waiting, so that a retry that finds no free place can still get one in
    // this frame.
    try_downloads_again();
    mOneFrameCompleteWWWCount = 0;
    start_waiting();
    if (CanBatchCallBack()) unload_released();
    for (int i = 0; i < CommonConst::BatchCallBackCntEachFrame; ++i) {
        if (mWaitCallBackBatchQueue.empty()) break;
        auto batch = std::move(mWaitCallBackBatchQueue.front());
        mWaitCallBackBatchQueue.pop_front();
        zClientProxy::StartRoutineFunc(PendingBatch::finish(std::move(batch)));
    }
}

void BatchManager::try_downloads_again() {
    // Collected first, because begin can end in callbacks that add to the dictionary. The second
    // check skips those that giving up the unwanted has settled meanwhile.
    std::vector<Loader> due;
    for (const auto& [path, loader] : mWWWAssetLoaderQueueTotalDict) {
        if (loader->is_to_be_tried_again()) due.push_back(loader);
    }
    for (const Loader& loader : due) {
        loader->give_up_unwanted();
        if (loader->is_to_be_tried_again()) begin(loader);
    }
}

void BatchManager::unload_released() {
    const std::uint32_t frame = engine::Time::frame();
    int unloaded = 0;
    std::erase_if(mWWWAssetLoaderQueueTotalDict, [&](const auto& entry) {
        const Loader& loader = entry.second;
        if (loader.use_count() > 1 || loader->is_known_to_be_missing()) return false;
        // Notes the frame in which the loader was found unheld. With a delay of 30 frames, one
        // noted in frame 100 goes in frame 130 at the earliest.
        if (loader->mUnLoadFrame == 0) loader->mUnLoadFrame = frame;
        const auto waited = static_cast<int>(frame - loader->mUnLoadFrame);
        if (waited < CommonConst::BundleDelayUnLoadFrame) return false;
        // The counter rises also for those that have to stay: with five due, two are closed and
        // three wait for later frames, while during a scene load all five go.
        return ++unloaded <= kUnloadsPerFrame || is_loading_scene();
    });
    if (unloaded > 0) zClientProxy::UnloadUnusedAssets(1);
}

}  // namespace client
