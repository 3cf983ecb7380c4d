/*
 * Keeps a set of animations that several templates share, and adds clips to it when they are first
 * played. TryLoadAnimAssetBeforePlay finds a clip's bundle and tries to load it at once, and
 * HandleLoadClipComplete passes the clip to the listed factories and records it. If the bundle has
 * to be downloaded first, the batch's callback leads back to HandleLoadClipComplete. Factories are
 * listed weakly, so the set doesn't keep them alive.
 */
#include "model/spawn/res_value.h"

#include "core/data/json_helper.h"
#include "core/log/vlog.h"
#include "core/util/util.h"
#include "engine/animation/animator_controller.h"
#include "model/template_factory.h"
#include "resources/loading/batch_manager.h"
#include "resources/loading/sync_res_loader.h"

namespace client {

TextsByName parse_texts_by_name(std::string_view json) {
    return JsonHelper::ToObject<TextsByName>(json);
}

engine::OverrideController* ResValue::override_controller() {
    // Made at the first call from the first animator controller in the list and reused afterwards.
    // Null when the list has none.
    for (std::size_t i = 0; i < objs.size() && !overrideController; ++i) {
        if (const auto* original = engine::as<engine::AnimatorController>(objs[i].object())) {
            overrideController = engine::make<engine::OverrideController>(*original);
        }
    }
    return static_cast<engine::OverrideController*>(overrideController.object());
}

const std::string* ResValue::bundle_of(std::string_view animName) const {
    const auto found = anim2BundleName.find(animName);
    return found == anim2BundleName.end() ? nullptr : &found->second;
}

bool ResValue::GetAnimationLoadCompleted() const {
    // With three clips listed and two loaded, 2 >= 3 is false. A set that lists none is complete
    // from the start.
    return loadCompletedAnim.size() >= anim2BundleName.size();
}

bool ResValue::GetOneAnimationLoadCompleted(std::string_view animName) const {
    return !bundle_of(animName) || loadCompletedAnim.contains(animName);
}

void ResValue::AddReferenceFac(const std::shared_ptr<TemplateFactory>& factory) {
    if (!factory) return;
    // Removing it first keeps a factory from being listed twice, which would give it each clip
    // twice. Expired entries go at the same time.
    RemoveReferenceFac(*factory);
    referenceFactory.push_back(factory);
    factory->SetDependAnimation(shared_from_this());
}

void ResValue::RemoveReferenceFac(const TemplateFactory& factory) {
    std::erase_if(referenceFactory, [&](const std::weak_ptr<TemplateFactory>& listed) {
        return listed.expired() || listed.lock().get() == &factory;
    });
}

bool ResValue::TryLoadAnimAssetBeforePlay(std::string_view animName) {
    if (GetAnimationLoadCompleted() || loadCompletedAnim.contains(animName)) return true;
    const std::string* const bundle = bundle_of(animName);
    if (!bundle) return false;
    const std::string name(animName);
    bool needDownload = false;
    auto* const clip =
        SyncResLoader::LoadAnimationClipFromBundleInternal(name, *bundle, needDownload);
    return HandleLoadClipComplete(clip, name, *bundle, needDownload, true);
}

bool ResValue::HandleLoadClipComplete(engine::AnimationClip* clip, const std::string& animName,
                                      const std::string& bundleName, bool needDownload,
                                      bool check) {
    if (loadCompletedAnim.contains(animName)) return true;
    if (!clip) {
        if (needDownload) {
            VLog::LogWarning(
                "Split animation need download, check it. bundleName = {0}, animationName = {1}",
                bundleName, animName);
            download(animName, bundleName);
        }
        return false;
    }
    bool success = true;
    for (const auto& listed : referenceFactory) {
        // There is no early exit, so every living factory gets the clip even after one has failed.
        // Without any, success stays true and the clip is kept.
        if (const auto factory = listed.lock())
            success &= factory->AddAnimClipToAllSceneObject(clip);
    }
    if (check && !success) {
        // The name isn't recorded as loaded, so the next play tries again.
        engine::destroy_now(clip);
        VLog::LogWarning("HandleLoadClipComplete add clip failed. animName = {0}, success = {1}",
                         animName, false);
        return true;
    }
    // No template may have the set at this moment, and the next one must find the clip in place.
    if (auto* shared = override_controller()) shared->set_override(clip->name() + "_tmp", clip);
    loadCompletedAnim.insert(animName);
    objs.push_back(clip);
    return true;
}

void ResValue::download(const std::string& animName, const std::string& bundleName) {
    // One download for each clip at a time, however often it is played meanwhile.
    if (!downloading_.insert(animName).second) return;
    BatchManager& loads = BatchManager::Instance();
    const auto set = weak_from_this();
    WWWLoaderBatch batch = loads.CreateBatchLoader(
        "LateAnimationClip",
        [set, animName](WWWLoaderBatch batch) {
            const auto self = set.lock();
            if (!self) return;
            // Before the batch is checked, so that a clip whose download failed can be requested
            // again.
            self->downloading_.erase(animName);
            if (!batch.CheckBatchValid()) return;
            auto* const clip =
                batch.dependentLoaderQueue()[0]->Load<engine::AnimationClip>(animName);
            // With needDownload false, a clip that is missing from the bundle ends here and
            // doesn't start another download.
            self->HandleLoadClipComplete(clip, animName, "", false, true);
        },
        {.patient = [set] { return !set.expired(); }});
    loads.AddDependentLoaderToBatch(batch, Util::GetAssetPath(bundleName), DownloadPRI_Common);
    batch.CmpInsertElementToBatch();
}

void ResValue::unload(ResCacheType type) {
    if (type == ResCacheType::ObjectType) return;
    engine::destroy_now(obj.object());
    engine::destroy_now(overrideController.object());
    // Clips that were added after the set was loaded are in this list too.
    for (const engine::AnyRef& asset : objs) engine::destroy_now(asset.object());
}

}  // namespace client
