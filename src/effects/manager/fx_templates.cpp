// How an effect's template comes to be, and how it expires.

#include <algorithm>

#include "core/log/vlog.h"
#include "core/settings/common_const.h"
#include "core/util/util.h"
#include "core/z_client_proxy.h"
#include "effects/manager/effect_bundles.h"
#include "effects/manager/fx_manager.h"
#include "effects/particle_instance.h"
#include "engine/application/time.h"
#include "engine/scene/scene_object.h"
#include "render/quality/hard_ware_quality.h"
#include "resources/loading/batch_manager.h"
#include "resources/pictures/tex_decoder.h"
#include "resources/shaders/all_shader_load_manager_ex.h"
#include "resources/store/config_file.h"

namespace client {

// ---- effect.json ----

void FxManager::ReadEffectDependencyConfig() {
    VLog::Log("FxManager ReadEffectDependencyConfig");
    // Content that has aged takes its templates, spares and shared textures with it, so that later
    // requests load from the new content.
    if (age_.has_passed()) forget_templates();
    // If the file yields nothing, the list becomes empty; the former one isn't kept.
    FxdependInfo = read_config("effect.json", EffectDependInfo::parse).value_or(EffectDependInfo());
}

// What plays goes on with the old content. Reserved places stay, and fill up as they are used.
void FxManager::forget_templates() {
    // Only `made` is emptied, never the record itself: its weight and those that wait on it must
    // survive.
    for (auto& [name, effect] : effects_) {
        // A template can be there while `loading` is still set, between `AddTemplate` and
        // `DecodeCallBack`. It stays, because `DecodeCallBack` has yet to serve those that wait
        // from it.
        if (!effect.loading) engine::destroy(std::exchange(effect.made, {}).go.get());
    }
    for (auto& [key, object] : mMainRoleEffectSceneObjects) {
        engine::destroy(std::exchange(object, {}).get());
    }
    mFxObjectPool.ClearAllCache();
    ReleaseAllCacheEffectTexture();
}

std::optional<FxManager::Names> FxManager::GetShaderDependencyConfig() const {
    const auto found = FxdependInfo.m_ResourcesInfo.find("Shader");
    if (found == FxdependInfo.m_ResourcesInfo.end()) return std::nullopt;
    return found->second;
}

// Asking for the shaders also reads the dependency list again, and with it may forget every
// template that isn't loading.
std::optional<std::vector<std::string>> AllShaderLoadManagerEx::read_effect_shaders() {
    FxManager::Instance().ReadEffectDependencyConfig();
    return FxManager::Instance().GetShaderDependencyConfig();
}

// Takes the name of a bundle, not of an effect: for the effect "a" the key is "a_prefab", as in
// `CreateLoaderBatch`.
FxManager::Names FxManager::GetAllDepenciesByPrefabName(const std::string& bundle) const {
    return FxdependInfo.GetAllDepenList(bundle);
}

// ---- Asking for a template ----

FxManager::Effect* FxManager::find(const std::string& name) {
    // The pointer outlasts insertions into the map but not the erasing of its record. Look it up
    // again after anything that may run a script.
    const auto found = effects_.find(name);
    return found == effects_.end() ? nullptr : &found->second;
}

bool FxManager::PreLoadCommonFxTemplate(const std::string& name, LuaFunction sucCallBack,
                                        FxWeight createWeight) {
    // The empty key means that no copy is reserved when the load ends.
    return PreLoadFxTemplateInternal(name, std::move(sucCallBack), createWeight, "");
}

// The key depends on the strategy, so the reserved copy only serves requests that lead to the same
// pool name.
bool FxManager::PreLoadMainRoleFxTemplate(const std::string& name, LuaFunction sucCallBack,
                                          FxWeight createWeight, FxHideStrategy strategy) {
    return PreLoadFxTemplateInternal(name, std::move(sucCallBack), createWeight,
                                     GetFxPoolName(name, strategy));
}

bool FxManager::PreLoadFxTemplateInternal(const std::string& name, LuaFunction sucCallBack,
                                          FxWeight createWeight,
                                          const std::string& mainRoleInstanceKey) {
    if (name.empty()) return false;
    Effect& effect = effects_[name];
    // The new weight counts even if the answer is false, so a second preload can still change
    // whether the template may expire.
    effect.weight = createWeight;
    if (effect.made.go || effect.preload) return false;
    // The optional itself marks a preload as pending. If an instance has already started the load,
    // `CreateLoaderBatch` returns at once and that load calls the callback when it ends.
    effect.preload = std::move(sucCallBack);
    CreateLoaderBatch(name, mainRoleInstanceKey);
    return true;
}

// Records are reused, so the key in the pool isn't enough. If an instance has ended and its record
// now serves another one, `PSKey` differs and the entry counts as gone.
ParticleInstance* FxManager::still_waiting(const LoadingEffectInfo& entry) const {
    ParticleInstance* const instance = mParticleInstancePool.GetObjByKey(entry.hashCode);
    return instance && instance->PSKey() == entry.psKey ? instance : nullptr;
}

// The record must exist already, as `at` throws otherwise.
void FxManager::wait_for_template(const std::string& name, ParticleInstance& instance) {
    Effect& effect = effects_.at(name);
    // A failed load leaves its waiting list for the next one. Before a new load starts, entries
    // whose instances have ended are dropped, else the list would grow with each failure.
    if (!effect.loading) {
        std::erase_if(effect.waiting, [this](const auto& entry) { return !still_waiting(entry); });
    }
    effect.waiting.push_back({mParticleInstancePool.KeyOf(&instance), instance.PSKey()});
    CreateLoaderBatch(name, "");
}

// ---- Loading it ----

void FxManager::CreateLoaderBatch(const std::string& name, const std::string& mainRoleInstanceKey) {
    // One load at a time for each name. Only `TryCallPreLoadCompleteCallBack` clears the flag, so
    // every way a load can end must lead there, or the name could never be loaded again.
    if (std::exchange(effects_.at(name).loading, true)) return;
    const Names dependencies = FxdependInfo.GetAllDepenList(name + "_prefab");
    BatchManager& loads = BatchManager::Instance();
    // The callback holds copies of the list and the key, since it may run long after this call has
    // returned.
    WWWLoaderBatch batch =
        loads.CreateBatchLoader(name, [dependencies, mainRoleInstanceKey](WWWLoaderBatch batch) {
            zClientProxy::StartRoutineFunc(
                RoutineDelegateAddTemplete(std::move(batch), dependencies, mainRoleInstanceKey));
        });
    // For the effect "a/b" the first path is made from "effect/a/b_prefab.kessab"; dependencies
    // get the same folder and ending, but no "_prefab".
    const auto add = [&](const std::string& bundle) {
        const std::string path = Util::GetAssetPath("effect/" + bundle + ".kessab");
        loads.AddDependentLoaderToBatch(batch, path, DownloadPRI_Common);
    };
    add(name + "_prefab");
    for (const std::string& dependency : dependencies) add(dependency);
    batch.CmpInsertElementToBatch();
}

void FxManager::load_when_downloaded(const WWWLoaderBatch& failed) {
    const std::string name = failed.GetBatchName();
    Effect* const effect = find(name);
    // One watch on the download for each name is enough, however many loads fail meanwhile.
    if (!effect || std::exchange(effect->downloading_later, true)) return;
    // Both callbacks run later, so they keep just the name and look up the manager and the record
    // anew. An effect is worth the download only while some instance still waits for it.
    const auto is_waited_for = [name] {
        const std::shared_ptr<FxManager> self = shared();
        const Effect* const effect = self->find(name);
        return effect && std::ranges::any_of(effect->waiting, [&](const LoadingEffectInfo& entry) {
                   return self->still_waiting(entry) != nullptr;
               });
    };
    const auto load = [name](bool came) {
        Effect* const effect = shared()->find(name);
        if (!effect) return;
        // Cleared whether or not the bundles came, so that a later failure can set up a new watch.
        effect->downloading_later = false;
        // Another request may have made the template in the meantime; if one is just loading it,
        // `CreateLoaderBatch` does nothing.
        if (came && !effect->made.go) shared()->CreateLoaderBatch(name, "");
    };
    BatchManager::Instance().when_downloaded(failed.dependentLoaderQueue(), is_waited_for, load);
}

// The parameters are values because the routine goes on in later frames, when references to the
// caller's variables would dangle.
engine::Routine FxManager::RoutineDelegateAddTemplete(WWWLoaderBatch batch, Names dependencies,
                                                      std::string mainRoleInstanceKey) {
    // Keeps the manager alive across the frames in which the routine is suspended.
    const std::shared_ptr<FxManager> self = shared();
    const std::string name = batch.GetBatchName();
    if (!batch.CheckBatchValid()) {
        // The preload's callback is called after a failure too. `loading` is cleared before the
        // download is watched, or the load that follows it would be turned away.
        self->TryCallPreLoadCompleteCallBack(name, "");
        co_return self->load_when_downloaded(batch);
    }

    // With the setting at 0, "EtcEffect/fire" is still direct, while "fire" goes through the
    // decoder.
    const bool direct =
        self->use_ASTC_packaging_effects == 1 || name.find("EtcEffect/") != std::string::npos;
    // The batch is moved from here, which is why its name was copied first. The preparation is
    // spread over frames, one portion in each.
    EffectBundles bundles(std::move(batch), std::move(dependencies), direct);
    while (!bundles.prepare_some()) co_await engine::next_frame();

    if (SceneObject* const object = bundles.Instantiate()) {
        self->AddTemplate(name, *object, std::move(mainRoleInstanceKey));
    } else {
        VLog::LogWarning("Error: Effect Prefab Gameobject is null!!: {0}", name);
    }
    // Also without a template: the decoder mustn't keep what it was given.
    if (direct) {
        // Nothing is left to decode, so the load ends here and now, with or without a template.
        self->DecodeCallBack(name);
    } else {
        TexDecoder::Instance().StartMultiDecode(name, TexDecodePriority::PARTICLE);
    }
}

void FxManager::AddTemplate(const std::string& name, SceneObject& object,
                            std::string mainRoleInstanceKey) {
    // Must be read before the object is switched off below; `was_switched_on` reports it.
    const bool was_on = object.active_self();
    ParticleInstance::DisableAllAnimation(object);
    object.set_active(false);
    object.set_name(name);
    ParticleInstance::put_on_layer(object, CommonConst::EffectLayer);
    Effect& effect = effects_[name];
    // The name already has a template, so the second object becomes a spare instead of replacing
    // it.
    if (effect.made.go) {
        return AddSceneObjectToPool(name, object);
    }
    object.transform().set_parent(&template_root_.transform());
    effect.made = {&object, EffectDecodeLevel::begin, std::move(mainRoleInstanceKey), was_on};
    // Starts the time to live. With `last_use` still at -1, the next check could take the new
    // template for long unused.
    effect.use();
}

void FxManager::DecodeCallBack(const std::string& name) {
    Effect* const effect = find(name);
    if (!effect) return;
    // Without a template the waiting list is left alone, so that the next load can serve it.
    if (!effect->made.go) return TryCallPreLoadCompleteCallBack(name, "");
    // Must come before the instances are served, as `CloneFromTemplate` returns null while the
    // level is `begin`.
    effect->made.decodedLevel = EffectDecodeLevel::end;
    const std::string key = effect->made.mainRoleInstanceKey;
    // The list is taken out first, so an instance that begins to wait during the loop can't
    // disturb it. Entries whose instances have ended are skipped.
    for (const LoadingEffectInfo& entry : std::exchange(effect->waiting, {})) {
        if (ParticleInstance* const instance = still_waiting(entry)) LoadBundleSuccess(*instance);
    }
    TryCallPreLoadCompleteCallBack(name, key);
}

// The last step of every load: the script may ask for anything, or clear everything.
void FxManager::TryCallPreLoadCompleteCallBack(const std::string& name, const std::string& key) {
    Effect* const effect = find(name);
    if (!effect) return;
    // The flag and the callback are both reset before the script runs, so that it can ask for the
    // same name again. The local copy of the callback also survives if the script clears the
    // record.
    effect->loading = false;
    const std::optional<LuaFunction> callback = std::exchange(effect->preload, {});
    if (!callback) return;
    // The copy is reserved before the callback, so the script can already use it there.
    if (!key.empty()) reserve_copy(name, key);
    callback->call();
}

void FxManager::reserve_copy(const std::string& name, const std::string& key) {
    SceneObject* const copy = CloneFromTemplate(name);
    // A copy that the reserve doesn't take goes to the queue for destruction, else it would stay
    // under the pool's root.
    if (copy && !AddMainRoleSceneObjectToPool(key, *copy)) PushSceneObjectToDestroy(copy);
}

// ---- Using it ----

void FxManager::Effect::use() {
    last_use = engine::Time::real();
    // Lets the next check for expiry move `last_use` up to its own time.
    used = true;
}

bool FxManager::IsLoading(const std::string& name) const {
    const auto found = effects_.find(name);
    return found != effects_.end() && found->second.loading;
}

bool FxManager::IsDecodedEnd(const std::string& name) const {
    const auto found = effects_.find(name);
    // True also without a template, so this alone doesn't mean that there is something to copy.
    // The level `ignore` counts as ended.
    return found == effects_.end() || !found->second.made.go ||
           found->second.made.decodedLevel != EffectDecodeLevel::begin;
}

bool FxManager::was_switched_on(const std::string& name) const {
    const auto found = effects_.find(name);
    return found == effects_.end() || found->second.made.was_on;
}

engine::SceneObject* FxManager::CloneFromTemplate(const std::string& name) {
    Effect* const effect = find(name);
    if (!effect || !effect->made.go || !IsDecodedEnd(name)) return nullptr;
    // Each copy counts as a use and puts off the expiry.
    effect->use();
    SceneObject* const copy = engine::copy(effect->made.go.get(), &pool_root_.transform());
    copy->set_name(name);
    return copy;
}

void FxManager::TryClearOutDataTemplate() {
    const HardWareQuality::QualityInfo& quality = HardWareQuality::GetQualityInfo();
    const double now = engine::Time::real();
    // Looks only once per `mFxUpdateFrequency`, since it goes through all instances and effects.
    if (!(now - mLastClearTime > quality.mFxUpdateFrequency)) return;
    mLastClearTime = now;
    for (const auto& [key, instance] : mAllParticleInstance) {
        Effect* const playing = instance->IsUsingFakeObject() ? nullptr : find(instance->PSName());
        if (playing) playing->used = true;  // it is to leave a spare
    }
    const auto& reserve = mMainRoleEffectSceneObjects;
    for (auto& [name, effect] : effects_) {
        const std::string high = name + HighLevelEffectPoolName;
        // A reserved place counts even while its object is missing, because `contains` asks only
        // for the key.
        const bool spares = mFxObjectPool.IsContainCacheInfo(name) ||
                            mFxObjectPool.IsContainCacheInfo(high) || reserve.contains(name) ||
                            reserve.contains(high) ||
                            reserve.contains(name + MidLevelEffectPoolName);
        // While there are spares, `used` stays set and protects the template. The time to live
        // starts at the first check without them: with a live time of 60 and that check at 40, a
        // check at 90 keeps the template and one at 100 ends it.
        if (!spares && std::exchange(effect.used, false)) effect.last_use = now;
        if (effect.used || effect.weight == FxWeight::DontDestroyOnLoad) continue;
        if (now - effect.last_use < quality.mFxTemplateLiveTime || !effect.CanClearTemplate())
            continue;
        // The record remains without a template, so the next request loads it again.
        engine::destroy(std::exchange(effect.made, {}).go.get());
        zClientProxy::UnloadUnusedAssets(1);
    }
}

// ---- Textures ----

engine::Texture* FxManager::TryGetCacheTexture(const std::string& key) const {
    const auto found = mEffectShareTexture.find(key);
    return found == mEffectShareTexture.end() ? nullptr : found->second.get();
}

void FxManager::AddTextureToCache(const std::string& key, engine::Texture* tex) {
    // The first texture under a name wins; a later one is neither stored nor clamped. An entry
    // whose texture is gone counts as missing and is replaced.
    if (!tex || key.empty() || TryGetCacheTexture(key)) return;
    if (key.ends_with("_clamp")) tex->set_wrap(engine::WrapMode::kClamp);
    mEffectShareTexture[key] = tex;
}

void FxManager::ReleaseAllCacheEffectTexture() { mEffectShareTexture.clear(); }

}  // namespace client
