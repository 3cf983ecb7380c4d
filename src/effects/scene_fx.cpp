/*
 * Runs effects that stand in the world as pooled records, from creation to the return of the
 * record. `Create` asks `FxManager` for a particle instance and registers the record there;
 * `Update` waits until the instance is ready, calls the success callbacks, starts play and acts
 * when the time is out. `Destroy`, `leave_map` and a time-out meet in `end`, which clears,
 * unregisters and hands the record to `CSceneFxManager`. Callbacks may call back into the record,
 * so the order of the steps around them matters.
 */
#include "effects/scene_fx.h"

#include "core/settings/common_const.h"
#include "effects/end_record.h"
#include "effects/manager/fx_manager.h"
#include "effects/particle_instance.h"
#include "engine/object/describe.h"

namespace client {

// It starts with the member defaults and not with the values of its `Reset`: until that is called,
// `fxType` is `PlayOnceDestroy`, the zero value, and not `None`.
std::shared_ptr<SceneFxBuildInfo> SceneFx::mSceneBuildInfo = std::make_shared<SceneFxBuildInfo>();

void SceneFx::Create(const SceneFxBuildInfo& buildInfo) {
    release_effect();
    FxRecord::Reset();
    // The old destroy callback is taken out here but called last, so it finds the new effect in
    // place and may refill `buildInfo`, which is no longer read by then.
    const engine::LuaFunction replaced = std::exchange(mDestroyLuaCB, buildInfo.destroyCallBack);
    SpawnPos = buildInfo.spawnPos;
    FxType = buildInfo.fxType;
    mSuccCallBack = buildInfo.mSuccessCallBack;

    FxManager& effects = FxManager::Instance();
    FX = effects.CreateParticleInstance(buildInfo.fxName, SpawnPos, buildInfo.fxWeight,
                                        buildInfo.sucCallBack, buildInfo.forceCreate,
                                        buildInfo.hideFxStrategy, buildInfo.isFitScale);
    if (FX) {
        FX->SetLayer(CommonConst::SceneEffectLayer);
        FX->SetForceLoop(FxType == SceneFxType::PlayLoop);
        // `registered_` outlives a second `Create`, so the record is added once until `end` takes
        // it off.
        if (!std::exchange(registered_, true)) effects.AddSceneFx(shared_from_this());
    }
    replaced.call();
}

void SceneFx::Update() {
    // Nobody else can end one of this type, and it would never time out.
    if (FxType == SceneFxType::PlayOnceDestroy && lost()) return end(false);
    if (!ready()) return;
    if (!mHasCalledLuaCB) {
        if (!survives_lua_callback()) return;
        // The copy keeps the function alive while it runs, even if it calls `Create` and so
        // replaces `mSuccCallBack`. The return puts play off to a later update.
        if (const mSuccessCallBack callback = mSuccCallBack) return callback(shared_from_this());
    }
    if (FX->IsHide()) return;
    if (!mIsPlaying) Play();
    if (!ready() || !IsTimeOut()) return;
    if (FxType == SceneFxType::PlayOnceDestroy) return end(false);
    if (FxType != SceneFxType::PlayOnceHide) return;
    // Once the effect is shown again, `Update` gets past its `IsHide` test and calls `Play` anew,
    // which sets a new time-out.
    mIsPlaying = false;
    SetHideObject(true);
}

void SceneFx::Play() {
    const std::shared_ptr<ParticleInstance> instance = FX;
    if (!instance || !instance->IsCreateComplete()) return;
    mIsPlaying = true;
    instance->Play(FxType == SceneFxType::PlayOnceHide);
    if (FxType == SceneFxType::PlayOnceDestroy || FxType == SceneFxType::PlayOnceHide) {
        // With 3 already played and a life of 2, the time-out is at 5, so a replay gets a full
        // life again.
        TimeOutDate = instance->played_time() + instance->LifeTime();
    }
}

void SceneFx::Clear() {
    release_effect();
    // The field is emptied before the call, so a callback that itself calls `Clear` isn't called a
    // second time.
    std::exchange(mDestroyLuaCB, {}).call();
}

void SceneFx::Destroy() {
    if (FxType != SceneFxType::PlayOnceDestroy) end(true);
}

void SceneFx::leave_map() {
    if (FxType == SceneFxType::PlayOnceDestroy && FX && FX->stands_still()) end(false);
}

void SceneFx::end(bool giveBack) {
    // Holds the record through the callback and the removal, which may drop other references to
    // it.
    const auto alive = shared_from_this();
    Clear();
    if (FX) return;  // its callback has created it anew
    // If the callback has itself ended the record, the nested call has already cleared
    // `registered_`, and the record isn't handed over twice.
    if (!std::exchange(registered_, false)) return;
    FxManager::Instance().RemoveSceneFx(this);
    CSceneFxManager::Instance().DestroySceneFx(*this, giveBack);
}

void SceneFx::Reset() {
    FxRecord::Reset();
    mEffectName.clear();
    mDestroyLuaCB = nullptr;
    mSuccCallBack = nullptr;
}

void SceneFx::SetPosition(Vector3 position) {
    if (FX) FX->set_Pos({position.x, position.y, -position.z});
}

void SceneFx::SetLocalPosition(Vector3 position) {
    if (FX) FX->set_LocalPos(position);
}

engine::Vector3 SceneFx::GetPosition() const { return FX ? FX->Pos() : Vector3(0); }

void SceneFx::describe(engine::Describe<SceneFx>& c) {
    using S = SceneFx;
    using Type = SceneFxType;
    c.base<FxRecord>()
        .enumeration<Type>("SceneFxType", {{"PlayOnceDestroy", Type::PlayOnceDestroy},
                                           {"PlayOnceHide", Type::PlayOnceHide},
                                           {"PlayLoop", Type::PlayLoop},
                                           {"None", Type::None}})
        .property<&mSceneBuildInfo>("mSceneBuildInfo")
        .property<&S::mSuccCallBack>("mSuccCallBack")
        .function<&S::Create>("Create", "buildInfo")
        .function<&S::Destroy>("Destroy")
        .function<&S::Clear>("Clear")
        .function<&S::Play>("Play")
        .function<&S::SetPosition>("SetPosition", "position")
        .function<[](S& fx, float x, float y, float z) {
            fx.SetPosition({x, y, z});
        }>("SetPosition", "x, y, z")
        .function<&S::SetLocalPosition>("SetLocalPosition", "position")
        .function<[](S& fx, float x, float y, float z) {
            fx.SetLocalPosition({x, y, z});
        }>("SetLocalPosition", "x, y, z")
        .function<&S::GetPosition>("GetPosition");
}

void SceneFxBuildInfo::Reset() {
    *this = {};
    fxType = SceneFx::SceneFxType::None;
    fxWeight = FxWeight::DestroyOnLoad;
    hideFxStrategy = FxHideStrategy::HideMiddleLevel;
}

void SceneFxBuildInfo::describe(engine::Describe<SceneFxBuildInfo>& c) {
    using I = SceneFxBuildInfo;
    c.constructor<>()
        .function<&I::Reset>("Reset")
        .property<&I::fxName>("fxName")
        .property<&I::spawnPos>("spawnPos")
        .property<&I::fxType>("fxType")
        .property<&I::fxWeight>("fxWeight")
        .property<&I::sucCallBack>("sucCallBack", "")
        .property<&I::destroyCallBack>("destroyCallBack", "")
        .property<&I::forceCreate>("forceCreate")
        .property<&I::repeatTimes>("repeatTimes")
        .property<&I::hideFxStrategy>("hideFxStrategy")
        .property<&I::isFitScale>("isFitScale")
        .property<&I::mSuccessCallBack>("mSuccessCallBack");
}

CSceneFxManager::CSceneFxManager() : mSceneFxPool(5, 40) {}
CSceneFxManager::~CSceneFxManager() = default;

void CSceneFxManager::DestroySceneFx(SceneFx& sfx, bool giveBack) {
    // `giveBack` is true when `Destroy` was called, and false when the effect ended by itself or
    // with its map.
    end_record(mSceneFxPool, sfx, giveBack);
}

void CSceneFxManager::describe(engine::Describe<CSceneFxManager>& c) {
    c.base<Singleton<CSceneFxManager>>().function<&CSceneFxManager::CreateSceneFx>("CreateSceneFx");
}

}  // namespace client
