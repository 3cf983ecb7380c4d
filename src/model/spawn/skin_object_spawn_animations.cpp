// The animation set of a skinned model, whole or split.
#include <algorithm>

#include "core/log/vlog.h"
#include "core/settings/common_const.h"
#include "core/util/util.h"
#include "core/z_client_proxy.h"
#include "engine/animation/animator.h"
#include "engine/application/time.h"
#include "engine/content/bundle.h"
#include "engine/content/text_asset.h"
#include "engine/scene/scene_object.h"
#include "model/spawn/model_resource_manager.h"
#include "model/spawn/skin_object_spawn.h"
#include "resources/loading/batch_manager.h"

namespace client {
namespace {

constexpr ResCacheType kSet = ResCacheType::AnimationType;
// The share of `Time::real()` that the clips of a split set may take before the routine waits for
// the next frame. It is compared after a clip is done, so at least one clip gets through each
// time.
constexpr double kClipTimeInFrame = 0.005;

ModelResourceManager& cache() { return ModelResourceManager::GetInstance(); }

}  // namespace

void SkinObjectSpawn::request_animation_set(Load& load) {
    if (cache().TryGetCacheAnim(kept_set_name())) {
        // Nothing is requested for a cached set; `LoadBone` attaches it once the skeleton is
        // there. The dependency is recorded already now.
        AddAnimDependResKey();
    } else {
        load.add(AssetType::AnimationAsset, mAnimName);
    }
}

void SkinObjectSpawn::AddAnimDependResKey() {
    // One load can come here twice, from `request_animation_set` and again from `AddAnimClip`, but
    // the set must be recorded only once. `begin_with` empties the list for the next load.
    if (std::ranges::count(mAlreadyAddAnimDependList, mAnimName) > 0) return;
    mAlreadyAddAnimDependList.push_back(mAnimName);
    AddDependResKey(kSet, mAnimName);
}

void SkinObjectSpawn::AddAnimClip(const std::shared_ptr<ResValue>& set) {
    if (mAlreadyDestroyed) return;
    SceneObject* const object = mTemplateSceneObject.get();
    if (!set || !object) {
        return VLog::LogError(
            "AddAnimClip failed, this.mAlreadyDestroyed={0}, animList={1}, animName={2}, "
            "gameobjet={3}",
            false, set ? set->objs.size() : 0, mAnimName, object ? object->name() : "");
    }
    // The factory's other models keep their set.
    if (IsChangingElement()) {
        mChangedAnimation = set;
    } else {
        set->AddReferenceFac(mTemplateFactory);
    }
    AddAnimDependResKey();

    auto* animator = object->component<engine::Animator>();
    if (!animator) animator = object->add_component<engine::Animator>();
    // A controller that the skeleton brought along is kept. The set's own can be null when its
    // assets have none, hence the second check.
    if (!animator->controller()) animator->set_controller(set->override_controller());
    if (!animator->controller()) {
        VLog::LogWarning("[KeyPath] Load animatiorController failed, AnimName:{0}, trace:{1}",
                         mAnimName, Util::GetStackTraceModelName());
    }
}

// ---- A whole set ----

engine::Routine SkinObjectSpawn::RoutineLoadAnimAsset(Self self, const WWWLoader* loader) {
    const bool on_thread = self->is_paced() && CommonConst::OpenAsyncLoadAnimation;
    std::vector<engine::Object*> assets;
    if (on_thread && !cache().TryGetCacheAnim(self->kept_set_name())) {
        const auto loading = loader->LoadAllAsync();
        if (loading) co_await loading;
        // `LoadAllAsync` may give nothing to wait for. The list then stays empty, and the load at
        // once further down takes its place.
        if (loading) assets = loading->assets();
        if (assets.empty()) {
            VLog::LogWarning("CoroutineLoadAnimAsset failed {0}, {1}, {2}, {3}", self->mTemplateKey,
                             0, bool(loading), loader->LoadAll().size());
        }
    }
    // Asked again because another spawner may have cached the same set during the wait. Its entry
    // is then used, and the assets loaded here don't replace it.
    std::shared_ptr<ResValue> set = cache().TryGetCacheAnim(self->kept_set_name());
    if (!set) {
        if (assets.empty()) assets = loader->LoadAll();
        set = cache().SetResCache(assets, kSet, self->kept_set_name(), self->mEntityType);
    }
    self->AddAnimClip(set);
    if (self->is_paced() && !on_thread) co_await engine::next_frame();
}

// ---- A split set ----

void SkinObjectSpawn::LoadBreakUpAnimInfo(const WWWLoader& loader, engine::TextAsset& info) {
    // Copied before the asset is destroyed, since the text is still to be parsed.
    const std::string text = info.text();
    engine::destroy_now(&info);
    if (mAlreadyDestroyed) return AllAssetsLoadComplete();

    std::shared_ptr<ResValue> set = cache().GetResCache(kSet, kept_set_name());
    const bool is_new = !set;
    if (is_new) {
        TextsByName bundles;
        try {
            bundles = parse_texts_by_name(text);
        } catch (const std::exception& failure) {
            VLog::LogError("{0}: animinfo: {1}", loader.url(), failure.what());
            // Nothing has been cached yet, so a text that can't be parsed leaves no half-made set
            // for other spawners.
            return load_failed();
        }
        set = cache().SetResCache(loader.LoadAll(), kSet, kept_set_name(), mEntityType);
        // The names must be in place before the loop below, which asks the set for the bundle of
        // each clip.
        set->SetAnim2BundleName(std::move(bundles));
    }
    AddAnimClip(set);

    const auto clips = std::make_shared<std::vector<ClipRequest>>();
    for (const std::string& name : mPreLoadAnims) {
        // The order of the two checks matters: a clip that the set doesn't know counts as
        // completed, so `bundle_of` isn't null where it is dereferenced. With "stat" and "walk"
        // wanted and only "stat" in the set, one clip is requested.
        if (!set->GetOneAnimationLoadCompleted(name) && !set->bundle_of(name)->empty()) {
            clips->push_back({name, nullptr});
        }
    }
    // A set that was cached with its first clips complete is not made to wait for others that this
    // look wants.
    if (clips->empty() || (!is_new && set->GetPreLoadAnimCompleted())) {
        return AllAssetsLoadComplete();
    }
    // False until the second batch is through. Another spawner that finds the set in the cache
    // meanwhile requests its missing clips too, and doesn't report completion too early. After a
    // failed batch it stays false.
    set->SetPreLoadAnimCompleted(false);
    WWWLoaderBatch batch = BatchManager::Instance().CreateBatchLoader(
        "BreakUpAnimLoadBatch",
        [self = shared(this), clips](WWWLoaderBatch batch) {
            zClientProxy::StartRoutineFunc(
                RoutineHandleLoadBreakUpAnimAsset(self, std::move(batch), std::move(*clips)));
        },
        batch_options());
    // The callback shares `clips` because the loaders are only filled in here, after it was made.
    for (ClipRequest& clip : *clips) {
        clip.loader = &request(batch, Util::GetAssetPath(*set->bundle_of(clip.name)));
    }
    batch.CmpInsertElementToBatch();
}

engine::Routine SkinObjectSpawn::RoutineHandleLoadBreakUpAnimAsset(Self self, WWWLoaderBatch batch,
                                                                   std::vector<ClipRequest> clips) {
    if (!self->goes_on_with(batch)) co_return;
    // The set may have left the cache while the clips were loading. There is nothing to fill then,
    // but the load still completes.
    if (const auto set = cache().GetResCache(kSet, self->kept_set_name())) {
        double since = engine::Time::real();
        for (const auto& [name, loader] : clips) {
            // Another spawner may have brought the clip since it was requested.
            if (set->GetOneAnimationLoadCompleted(name)) continue;
            set->HandleLoadClipComplete(loader->Load<engine::AnimationClip>(name), name, "", false,
                                        true);
            // If each clip takes 0.002, the first two go on at 0.002 and 0.004, and the third, at
            // 0.006, waits for the next frame.
            if (self->mRapidCreate || engine::Time::real() - since <= kClipTimeInFrame) continue;
            co_await engine::next_frame();
            // The clock starts again after the wait; otherwise the frame that passed would count,
            // and the next clip would wait as well.
            since = engine::Time::real();
        }
        set->SetPreLoadAnimCompleted(true);
    }
    self->AllAssetsLoadComplete();
}

}  // namespace client
