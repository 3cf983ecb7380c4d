// `WWWLoader`: one asset bundle, on its way and then open, shared by all who need it.
//
//     if (auto* window = loader->Load<engine::SceneObject>("window")) show(copy(window));
//
// The batch manager makes one for each bundle path; everybody else gets it from a finished batch
// (see `www_loader_batch.h`). The bundle stays open as long as somebody holds the loader's pointer,
// and some frames longer. What was taken from it stays in any case. One that couldn't be downloaded
// may still come, when somebody asks for it again. Main thread.
#pragma once

#include <functional>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "engine/application/event.h"
#include "engine/object/object.h"
#include "engine/reset.h"
#include "resources/asset_pri.h"
#include "resources/loading/absence.h"

namespace engine {
class Bundle;
class BundleLoading;
class Routine;
class SceneObject;
}  // namespace engine

namespace client {

class PendingBatch;
struct DownResInfo;

class WWWLoader : public std::enable_shared_from_this<WWWLoader> {
public:
    static inline bool printLoadUrl = false;  // logs the begin and the end of every load
    // One has come to its end; without a bundle if it has failed.
    static inline engine::Event<const WWWLoader&> done;

    WWWLoader(std::string url, AssetPRI priority) : mAssetUrl(std::move(url)), mPRIType(priority) {}
    ~WWWLoader();

    const std::string& url() const { return mAssetUrl; }
    AssetPRI assetPRIType() const { return mPRIType; }
    bool isDone() const { return mIsDone; }
    // True until it has failed, so also before it is done; then false until it has come after all.
    bool loadedSuccess() const { return !mFailed; }
    // It has failed, but only for now (`absence.h`).
    bool may_come_later() const { return mIsDone && absence_.may_end(); }
    engine::Bundle* assetBundle() const;

    // Null when the bundle isn't open, which is logged, or has no such asset.
    engine::Object* Load(std::string_view name) const;
    engine::Object* Load(std::string_view name, const engine::ClassInfo& type) const;
    template <typename T>
    T* Load(std::string_view name) const {
        return static_cast<T*>(Load(name, engine::class_of<T>()));
    }
    std::vector<engine::Object*> LoadAll() const;
    std::shared_ptr<engine::BundleLoading> LoadAllAsync() const;  // null without a bundle

    // A copy of the bundle's main asset, named like it; null when that is no scene object.
    engine::SceneObject* Instantiate() const;

    // Hands the bundle over to the caller, who unloads it some day. Who asks for its path from now
    // on gets one of their own.
    engine::Bundle* ClearWithoutUnLoadBundle();

private:
    friend class BatchManager;
    friend class PendingBatch;

    void LoadBundleRes();
    void download();
    void on_downloaded(const DownResInfo& result);
    bool is_to_be_tried_again() const;
    bool is_known_to_be_missing() const;  // so the next to ask needn't find out
    void give_up_unwanted();
    void tell_waiting(const std::function<bool(const PendingBatch&)>& which);
    bool lost_its_download() const { return mDownloading && mDownload.expired(); }
    void StartLoadRes();
    void LoadFromFile();
    bool comes_again();
    static engine::Routine RoutineLoadAssetBundleAsync(std::shared_ptr<WWWLoader> loader);
    void SetLoadResult(bool success);

    const std::string mAssetUrl;
    const AssetPRI mPRIType;
    engine::Ref<engine::Bundle> mAssetBundle;
    bool mIsDone = false;
    bool mFailed = false;
    bool mHandedOver = false;
    bool mDownloading = false;
    bool mCameAgain = false;
    std::weak_ptr<const void> mDownload;  // the callback, which whoever drops the download drops
    Absence absence_;
    std::vector<std::shared_ptr<PendingBatch>> mWaiting;

    // Batches complete only after all assets are loaded, on another thread.
    bool NeedLoadAssetsAsyc = false;
    std::shared_ptr<engine::BundleLoading> loadRequest;

    std::uint32_t mUnLoadFrame = 0;  // the first frame in which nobody held it
    static const engine::Reset reset_;
};

}  // namespace client
