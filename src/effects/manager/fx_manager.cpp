/*
 * Runs the manager's regular work: it updates the effects in the scene, ends queued objects one
 * per update, and clears pools and templates. Objects to be ended gather in mObjectToDestroy,
 * which spreads the cost over frames, while ClearAllCache empties it in one go. Effects are walked
 * through pass_, which holds its own pointers, so an effect may leave mSceneFxList during its own
 * update. The constructor connects the texture decoder to EffectBundles and to this manager.
 */
#include "effects/manager/fx_manager.h"

#include <algorithm>

#include "effects/manager/effect_bundles.h"
#include "effects/particle_instance.h"
#include "effects/scene_fx.h"
#include "engine/application/time.h"
#include "engine/object/describe.h"
#include "engine/scene/scene_object.h"
#include "resources/pictures/webp_convert.h"

namespace client {

const engine::Reset FxManager::reset_{hide_all_effects};

FxManager::Root::Root(const char* name, float position) : name_(name), position_(position) {
    transform();
}

// Makes the object again if it has gone, so callers should ask for the transform each time instead
// of keeping it. The one position value serves for all three axes.
engine::Transform& FxManager::Root::transform() {
    if (!object_) {
        object_ = SceneObject::create(name_);
        object_->keep_across_scenes();
        object_->transform().set_local_position(Vector3(position_));
    }
    return object_->transform();
}

FxManager::FxManager()
    : mLastClearTime(engine::Time::real()),
      mFxObjectPool([this](SceneObject* shed) { PushSceneObjectToDestroy(shed); }, 80),
      mParticleInstancePool(15, 100) {
    WebPConvert::HandleFxTextureCallBack = EffectBundles::HandleFxTextureCallBack;
    // The hook belongs to WebPConvert and not to this object, so it asks for the shared manager
    // instead of capturing this one.
    WebPConvert::effect_complete = [](const TexDecoderResult& result) {
        shared()->DecodeCallBack(result.KeyName);
    };
}

FxManager::~FxManager() = default;

void FxManager::OnUpdate() {
    // Holds the manager until the end of the call, since an update may run scripts that let go of
    // it while pass_ is still in use.
    const auto alive = shared();
    pass_.over(mSceneFxList, [](SceneFx& effect) { effect.Update(); });
    engine::destroy(PopSceneObjectToDestroy());
}

void FxManager::leave_map() {
    const auto alive = shared();
    pass_.over(mSceneFxList, [](SceneFx& effect) { effect.leave_map(); });
}

void FxManager::PoolUpdate() {
    mFxObjectPool.Update();
    // With the flag set, outdated templates are not cleared from here; the pool is still updated.
    if (!mIsOnlyChangeSceneRelease) TryClearOutDataTemplate();
}

// The order matters: templates are queued as they are erased, so the queue is emptied last, or
// they would wait for later updates. Without the flag, the main role's reserve and the templates
// marked DontDestroyOnLoad stay.
void FxManager::ClearAllCache(bool clearHighWeightResource) {
    if (clearHighWeightResource) ClearMainRoleSceneObjectsPool();
    mFxObjectPool.ClearAllCache();
    std::erase_if(effects_, [&](const auto& entry) {
        const Effect& effect = entry.second;
        const bool spared =
            !clearHighWeightResource && effect.weight == FxWeight::DontDestroyOnLoad;
        // CanClearTemplate has its say even when high weights are cleared too.
        if (spared || !effect.CanClearTemplate()) return false;
        PushSceneObjectToDestroy(effect.made.go.get());
        return true;
    });
    // The queue is swapped for an empty one first, so the loop doesn't walk a map that could
    // change under it.
    for (const auto& [id, object] : std::exchange(mObjectToDestroy, {})) {
        engine::destroy_now(object.get());
    }
}

void FxManager::AddSceneFx(std::shared_ptr<SceneFx> sfx) { mSceneFxList.push_back(std::move(sfx)); }

bool FxManager::RemoveSceneFx(const SceneFx* sfx) {
    // Compares addresses, so it finds this very record and not one of the same effect. False means
    // that it wasn't listed.
    const auto found = std::ranges::find(mSceneFxList, sfx, &std::shared_ptr<SceneFx>::get);
    if (found == mSceneFxList.end()) return false;
    mSceneFxList.erase(found);
    return true;
}

void FxManager::describe(engine::Describe<FxManager>& c) {
    using M = FxManager;
    using Strategy = FxHideStrategy;
    c.base<Singleton<M>>()
        .enumeration<FxWeight>("FxWeight", {{"DontDestroyOnLoad", FxWeight::DontDestroyOnLoad},
                                            {"DestroyOnLoad", FxWeight::DestroyOnLoad},
                                            {"UI", FxWeight::UI}})
        .enumeration<Strategy>("FxHideStrategy", {{"HideHighLevel", Strategy::HideHighLevel},
                                                  {"HideMiddleLevel", Strategy::HideMiddleLevel},
                                                  {"NotHide", Strategy::NotHide},
                                                  {"NotPlay", Strategy::NotPlay}})
        .property<&M::use_ASTC_packaging_effects>("use_ASTC_packaging_effects")
        .property<&M::FakeSceneObjectName>("FakeSceneObjectName")
        .property<&M::HighLevelEffectPostFixName>("HighLevelEffectPostFixName")
        .property<&M::MidLevelEffectPostFixName>("MidLevelEffectPostFixName")
        .property<&M::HighLevelEffectPoolName>("HighLevelEffectPoolName")
        .property<&M::MidLevelEffectPoolName>("MidLevelEffectPoolName")
        .property<&mIsOnlyChangeSceneRelease>("mIsOnlyChangeSceneRelease")
        .function<&M::GetAllDepenciesByPrefabName>("GetAllDepenciesByPrefabName", "bundle")
        .function<[](M& self, const std::string& name, LuaFunction done, FxWeight weight,
                     std::optional<Strategy> strategy) {
            // Scripts may leave the strategy out, which then means NotHide.
            return self.PreLoadMainRoleFxTemplate(name, std::move(done), weight,
                                                  strategy.value_or(Strategy::NotHide));
        }>("PreLoadMainRoleFxTemplate", "name, done(), weight, strategy")
        .function<&M::PreLoadCommonFxTemplate>("PreLoadCommonFxTemplate",
                                               "name, sucCallBack(), createWeight")
        .function<&M::ClearMainRoleSceneObjectsPool>("ClearMainRoleSceneObjectsPool")
        .function<&M::GetFxInstanceRoot>("GetFxInstanceRoot")
        .function<&M::SendEffectInitMessage>("SendEffectInitMessage", "url");
}

}  // namespace client
