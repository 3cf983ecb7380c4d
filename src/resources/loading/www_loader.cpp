/*
 * Brings one bundle onto the device if need be, opens it and tells the batches that wait.
 * LoadBundleRes goes to download or straight to StartLoadRes, where on_downloaded also leads after
 * a success. Opening happens at once or in a routine, by priority, and ends in SetLoadResult,
 * unless comes_again starts one more download. SetLoadResult settles the flags first, then raises
 * done, informs the batch manager and steps the batches.
 */
#include "resources/loading/www_loader.h"

#include <algorithm>

#include "core/settings/common_proxy.h"
#include "core/z_client_proxy.h"
#include "engine/application/time.h"
#include "engine/content/bundle.h"
#include "engine/object/class_info.h"
#include "engine/scene/scene_object.h"
#include "resources/loading/batch_manager.h"
#include "resources/loading/open_bundle.h"
#include "resources/loading/pending_batch.h"
#include "resources/store/res_service.h"

namespace client {
namespace {

void LogErrorWithLuaStack(const std::string& content) { VLog::LuaLog(kError, content + '\n'); }

}  // namespace

const engine::Reset WWWLoader::reset_{printLoadUrl};

WWWLoader::~WWWLoader() {
    if (mAssetBundle && !mHandedOver) mAssetBundle->unload(false);
}

// ---- Taking assets ----

engine::Bundle* WWWLoader::assetBundle() const { return mAssetBundle.get(); }

engine::Object* WWWLoader::Load(std::string_view name) const {
    if (mAssetBundle) return mAssetBundle->load(name);
    VLog::LogError("AssetBundle is null when load from wwwloader, url = {0}, name = {1}", mAssetUrl,
                   name);
    return nullptr;
}

engine::Object* WWWLoader::Load(std::string_view name, const engine::ClassInfo& type) const {
    if (mAssetBundle) return mAssetBundle->load(name, type);
    VLog::LogError(
        "AssetBundle is null when load type from wwwloader, url = {0}, name = {1}, type={2}",
        mAssetUrl, name, type.name());
    return nullptr;
}

std::vector<engine::Object*> WWWLoader::LoadAll() const {
    return mAssetBundle ? mAssetBundle->load_all() : std::vector<engine::Object*>();
}

std::shared_ptr<engine::BundleLoading> WWWLoader::LoadAllAsync() const {
    return mAssetBundle ? mAssetBundle->load_all_async() : nullptr;
}

engine::SceneObject* WWWLoader::Instantiate() const {
    auto* const original = mAssetBundle ? mAssetBundle->main_asset<engine::SceneObject>() : nullptr;
    if (!original) return nullptr;
    engine::SceneObject* const made = engine::copy(original);
    made->set_name(original->name());
    return made;
}

// mAssetBundle stays set, so those who still hold this loader can go on loading from it;
// mHandedOver is what keeps the destructor from unloading the bundle.
engine::Bundle* WWWLoader::ClearWithoutUnLoadBundle() {
    if (!mAssetBundle) return nullptr;
    mHandedOver = true;
    loadRequest = nullptr;
    BatchManager::Instance().stop_sharing(*this);
    return mAssetBundle.get();
}

// ---- Loading ----

void WWWLoader::LoadBundleRes() {
    // mFailed keeps its old value during a new try, so loadedSuccess() stays false until the
    // bundle has come.
    mIsDone = false;
    if (CommonProxy::bPlayResDownload && ResService::Instance().CheckIsNeedUpdate(mAssetUrl)) {
        download();
    } else {
        StartLoadRes();
    }
}

void WWWLoader::download() {
    // Walks a copy, so a change to mWaiting during not_found can't upset the loop.
    for (const auto& batch : std::vector(mWaiting)) batch->not_found(mAssetUrl);
    mDownloading = true;
    // The callback owns the loader, which so outlives the download. The loader holds the callback
    // weakly: that avoids a cycle and lets lost_its_download() notice when it was dropped.
    const auto callback =
        make_download_callback([loader = shared_from_this()](const DownResInfo& result) {
            if (result.Result == DownloadResult::SUCCESS) {
                VLog::Log(
                    "KeyPath, download success by playwithdownload, "
                    "downloadurl = {0}",
                    result.Path);
            }
            loader->on_downloaded(result);
        });
    mDownload = callback;
    ResService::Instance().CreateNewLoadQuest(mAssetUrl, mPRIType, callback,
                                              absence_.was_refused());
}

void WWWLoader::on_downloaded(const DownResInfo& result) {
    mDownloading = false;
    if (result.Result == DownloadResult::SUCCESS) return StartLoadRes();
    absence_.note(result);
    // Read before SetLoadResult, in which others may start a new try that changes absence_.
    const bool is_news = absence_.is_news();
    SetLoadResult(false);
    constexpr const char* kFailed = "Download Resource Failed: {0}";
    is_news ? VLog::LogWarningOrError(kFailed, mAssetUrl) : VLog::Log(kFailed, mAssetUrl);
}

bool WWWLoader::is_to_be_tried_again() const {
    return may_come_later() && !mWaiting.empty() && absence_.is_due();
}

// Once the next try is due, the old answer no longer counts.
bool WWWLoader::is_known_to_be_missing() const {
    return mIsDone && absence_.is_missing() && !absence_.is_due();
}

void WWWLoader::StartLoadRes() {
    absence_ = {};
    if (printLoadUrl) {
        VLog::Log("Load Res [{0:N3}]     =============> {1}", engine::Time::real(), mAssetUrl);
    }
    // These two priorities are read within this call, which holds up the main thread. For the
    // others, the routine's own shared_ptr keeps the loader alive while the bundle opens.
    if (mPRIType == DownloadPRI_FromFile || mPRIType == DownloadPRI_Layout) {
        LoadFromFile();
    } else {
        zClientProxy::StartRoutineFunc(RoutineLoadAssetBundleAsync(shared_from_this()));
    }
}

// The only copy was damaged on the disk, and is dropped.
bool WWWLoader::comes_again() {
    const bool is_lost = !mAssetBundle && CommonProxy::bPlayResDownload &&
                         ResService::Instance().CheckIsNeedUpdate(mAssetUrl);
    // The exchange runs just for a lost bundle, so other calls don't use up the single second
    // chance. A first loss sets mCameAgain and downloads; a second finds it true and is reported
    // as a failure, which prevents an endless round.
    if (!is_lost || std::exchange(mCameAgain, true)) return false;
    download();
    return true;
}

void WWWLoader::LoadFromFile() {
    ResLoadInfo where = ResService::Instance().GetResLoadInfo(mAssetUrl);
    mAssetBundle = open_bundle(where);
    // No result yet: the new download leads to SetLoadResult later.
    if (comes_again()) return;
    if (!where.Exist()) {
        LogErrorWithLuaStack(
            format("Load resource from file failed.\n->Resource Info:[{0}],\n->Other Info:[]",
                   where.ToString()));
    } else if (!mAssetBundle) {
        LogErrorWithLuaStack(
            format("Load resource from file failed, but resource exist\n->URL:[{0}]", mAssetUrl));
    }
    SetLoadResult(mAssetBundle != nullptr);
}

engine::Routine WWWLoader::RoutineLoadAssetBundleAsync(std::shared_ptr<WWWLoader> loader) {
    ResLoadInfo where = ResService::Instance().GetResLoadInfo(loader->mAssetUrl);
    // Tries again as long as drop_damaged_copy returns true; a null opening counts as a failed
    // try.
    do {
        if (const auto opening = open_bundle_async(where)) {
            co_await opening;
            loader->mAssetBundle = opening->bundle();
        }
    } while (!loader->mAssetBundle && drop_damaged_copy(where));
    if (loader->comes_again()) co_return;
    if (!loader->mAssetBundle) {
        LogErrorWithLuaStack(
            format("Load resource async failed.\n->Resource Info:[{0}],\n->Other Info:[]",
                   where.ToString()));
    }
    loader->SetLoadResult(loader->mAssetBundle != nullptr);
}

void WWWLoader::SetLoadResult(bool success) {
    if (printLoadUrl) {
        VLog::Log("Load Res [{0:N3}] End =============> {1}", engine::Time::real(), mAssetUrl);
    }
    const auto kept = shared_from_this();  // those who are told may let go of it
    mIsDone = true;
    mFailed = !success;
    done(*this);
    BatchManager::Instance().OnOneWWWLoaderComplete(*this);
    tell_waiting([this](const PendingBatch& batch) { return !batch.waits_for(*this); });
    // A listener or batch may have begun a new try, which clears mIsDone; the batches left then go
    // on waiting for it.
    if (mIsDone) give_up_unwanted();  // the next try may be minutes away
}

void WWWLoader::give_up_unwanted() { tell_waiting(&PendingBatch::is_given_up); }

// Of A, B and C with B chosen, A and C go back into mWaiting, in order, before B steps. So step()
// finds the list complete and may change it, and told keeps B alive meanwhile.
void WWWLoader::tell_waiting(const std::function<bool(const PendingBatch&)>& which) {
    auto told = std::exchange(mWaiting, {});
    const auto others =
        std::ranges::stable_partition(told, [&](const auto& batch) { return which(*batch); });
    mWaiting.assign(others.begin(), others.end());
    told.erase(others.begin(), others.end());
    for (const auto& batch : told) batch->step();
}

}  // namespace client
