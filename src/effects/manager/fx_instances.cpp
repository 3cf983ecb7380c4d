// Where an instance's object comes from, and where it goes.

#include "core/log/vlog.h"
#include "effects/manager/fx_manager.h"
#include "effects/particle_instance.h"
#include "engine/scene/scene_object.h"
#include "render/quality/hard_ware_quality.h"

namespace client {
namespace {

using State = ParticleInstance::State;

}  // namespace

// ---- Instances ----

std::string FxManager::GetFxPoolName(const std::string& name, FxHideStrategy strategy) const {
    // Objects with details left out get pools of their own, so one is not handed out where the
    // full effect was asked for. The other strategies share the plain name.
    if (strategy == FxHideStrategy::HideHighLevel) return name + HighLevelEffectPoolName;
    if (strategy == FxHideStrategy::HideMiddleLevel) return name + MidLevelEffectPoolName;
    return name;
}

// Returns null for an empty name or when the pool lends nothing. Otherwise the instance gets an
// object at once, real or not, so callers can place it before the template is there. Only a
// loading instance waits; the others are registered here, and a loading one later in
// LoadBundleSuccess.
std::shared_ptr<ParticleInstance> FxManager::CreateParticleInstance(
    const std::string& name, Vector3 pos, FxWeight createrWeight, LuaFunction sucCallBack,
    bool forceCreate, FxHideStrategy strategy, bool fixScale) {
    std::shared_ptr<ParticleInstance> instance =
        name.empty() ? nullptr : mParticleInstancePool.rent();
    if (!instance) return nullptr;
    const bool for_ui = createrWeight == FxWeight::UI;
    instance->begin({name, GetFxPoolName(name, strategy), strategy, for_ui, for_ui && fixScale},
                    std::move(sucCallBack));
    // An effect that is already known keeps its first weight, whatever this request says.
    effects_.try_emplace(name, Effect{createrWeight});

    State state = State::kPlaceholder;
    SceneObject* object = nullptr;
    // Hiding all effects outweighs everything else. Otherwise UI effects and forced ones skip the
    // check of the particle budget, and the rest remain placeholders when it is exceeded.
    if (!hide_all_effects && (for_ui || forceCreate || IsSystemLeisure())) {
        // The cheapest source that fits comes first: the reserve, then the pool, then a clone of
        // the template. Only when all three fail does the instance have to load.
        object = GetMainRoleObjectFromPool(instance->PSPoolName());
        if (!object) object = GetSceneObjectFromPool(instance->PSPoolName());
        if (!object) object = CloneFromTemplate(name);
        state = object ? State::kReal : State::kLoading;
    }
    if (!object) {
        object = SceneObject::create(FakeSceneObjectName);
        object->set_active(false);
    }
    RecoverSceneObject(*object, pos);
    instance->take(*object, state);
    if (state == State::kLoading) {
        wait_for_template(name, *instance);
    } else {
        AddActiveParticleCount(*instance);
    }
    return instance;
}

// Expects the template to be made already; without it an error is logged and the instance keeps
// its placeholder. Registration comes after LoadResourceComplete, because count_real passes over
// an instance that still uses a fake object.
void FxManager::LoadBundleSuccess(ParticleInstance& instance) {
    instance.SetActive(false);     // until it plays
    if (instance.Empty()) return;  // it has ended with what it hung on
    Effect* const effect = find(instance.PSName());
    if (!effect || !effect->made.go) {
        return VLog::LogError("Error:Load effect failed! name: {0}", instance.PSName());
    }
    effect->use();
    instance.LoadResourceComplete(*effect->made.go);
    AddActiveParticleCount(instance);
}

// The instance goes back to its pool last, since leave_spare still reads its names and the
// counting needs its key.
void FxManager::DestroyParticleInstance(ParticleInstance& instance) {
    SubActiveParticleCount(instance);
    engine::destroy(instance.UnCast());
    if (!instance.IsUsingFakeObject()) leave_spare(instance);
    mParticleInstancePool.GiveBackObject(mParticleInstancePool.KeyOf(&instance));
}

void FxManager::leave_spare(const ParticleInstance& instance) {
    const std::string& key = instance.PSPoolName();
    const auto slot = mMainRoleEffectSceneObjects.find(key);
    const bool reserved = slot != mMainRoleEffectSceneObjects.end();
    // A key with a slot in the reserve gets a spare only while that slot is empty; a key without
    // one only if the instance allows caching. The spare is a fresh clone, not the object that was
    // just used.
    if (reserved ? bool(slot->second) : !instance.ObjectCanBeCache()) return;
    SceneObject* const spare = CloneFromTemplate(instance.PSName());
    if (!spare) return;
    if (reserved) {
        AddMainRoleSceneObjectToPool(key, *spare);
    } else {
        AddSceneObjectToPool(key, *spare);
    }
}

// ---- Counting them ----

bool FxManager::IsSystemLeisure() const {
    // A count equal to the balance still passes: with a balance of 100, another effect may start
    // at 100 but not at 101.
    return GetTotalActiveParticleSystemCount() <= HardWareQuality::GetParticleBalanceCount();
}

int FxManager::GetTotalActiveParticleSystemCount() const {
    int count = 0;
    for (const auto& [key, instance] : mAllParticleInstance) {
        const SceneObject* const object = instance->InstanceObject();
        // Inactive objects add nothing, so a placeholder or a hidden effect takes no share of the
        // budget.
        if (object && object->active()) count += instance->ActiveParticleSystemCnt();
    }
    return count;
}

// Call it once per instance: a second emplace changes nothing, but count_real would count again.
// Placeholders are entered too, though not as real.
void FxManager::AddActiveParticleCount(ParticleInstance& instance) {
    mAllParticleInstance.emplace(mParticleInstancePool.KeyOf(&instance), &instance);
    count_real(instance, 1);
}

void FxManager::SubActiveParticleCount(const ParticleInstance& instance) {
    // What erase returns tells whether the instance was registered, so the totals go down only for
    // one that was added. One that ends while loading was not, and with its fake object it causes
    // no warning.
    if (mAllParticleInstance.erase(mParticleInstancePool.KeyOf(&instance))) {
        count_real(instance, -1);
    } else if (!instance.IsUsingFakeObject()) {
        VLog::LogWarning(
            "Warning: SubActiveParticleCount failed, instance already not in dictionary. "
            "psName={0}",
            instance.PSName());
    }
}

void FxManager::count_real(const ParticleInstance& instance, int change) {
    if (instance.IsUsingFakeObject()) return;
    mTotalNonFakeEffectCount += change;
    const std::string& key = instance.PSPoolName();
    // A new key starts from 0, and the pool is told the count after the change.
    mFxObjectPool.CalShrinkSpeed(key, mNonFakeEffectDic[key] += change);
}

// ---- The main role's reserve ----

// The next one is made at once: the template may be gone by the end of this one.
engine::SceneObject* FxManager::GetMainRoleObjectFromPool(const std::string& key) {
    const auto slot = mMainRoleEffectSceneObjects.find(key);
    if (slot == mMainRoleEffectSceneObjects.end() || !slot->second) return nullptr;
    // The slot has to be emptied first, because AddMainRoleSceneObjectToPool refuses a filled one
    // and the copy would be left without an owner.
    SceneObject* const object = std::exchange(slot->second, {}).get();
    SceneObject* const next = engine::copy(object);
    next->set_name(object->name());
    AddMainRoleSceneObjectToPool(key, *next);
    return object;
}

// The first object keeps the slot; on false the new one is untouched and remains the caller's. The
// entry made here also marks the key as reserved for leave_spare, even after its object is taken.
bool FxManager::AddMainRoleSceneObjectToPool(const std::string& key, SceneObject& go) {
    Object& slot = mMainRoleEffectSceneObjects[key];
    if (slot) return false;
    slot = &go;
    go.transform().set_parent(&reserve_root_.transform(), false);
    return true;
}

// The keys go with the objects, so later effects of these names count as unreserved until one is
// added again.
void FxManager::ClearMainRoleSceneObjectsPool() {
    for (const auto& [key, object] : std::exchange(mMainRoleEffectSceneObjects, {})) {
        engine::destroy_now(object.get());
    }
}

// ---- The pool, and the queue of what ends ----

engine::SceneObject* FxManager::GetSceneObjectFromPool(const std::string& key) {
    SceneObject* const object = mFxObjectPool.TryHitCache(key);
    if (Effect* const effect = object ? find(key) : nullptr) effect->use();
    return object;
}

void FxManager::AddSceneObjectToPool(const std::string& key, SceneObject& obj) {
    obj.transform().set_parent(&pool_root_.transform(), false);
    // An object that the pool refuses is queued to be destroyed.
    if (!mFxObjectPool.AddCache(key, &obj)) PushSceneObjectToDestroy(&obj);
}

void FxManager::RecoverSceneObject(SceneObject& go, Vector3 pos) {
    go.transform().set_parent(&instance_root_.transform(), false);
    // The position is set after the change of parent, so that the change can't shift it.
    go.transform().set_position(pos);
}

engine::SceneObject* FxManager::GetFxInstanceRoot() { return &instance_root_.transform().object(); }

void FxManager::PushSceneObjectToDestroy(SceneObject* go) {
    // The id keeps an object from being queued twice: one that is already there is destroyed at
    // once. Null is ignored.
    if (go && !mObjectToDestroy.emplace(go->id(), go).second) engine::destroy_now(go);
}

engine::SceneObject* FxManager::PopSceneObjectToDestroy() {
    if (mObjectToDestroy.empty()) return nullptr;
    return mObjectToDestroy.extract(mObjectToDestroy.begin()).mapped().get();
}

}  // namespace client
