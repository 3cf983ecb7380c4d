// `SceneFx`: an effect that stands in the world by itself.
//
//     local info = SceneFx.mSceneBuildInfo
//     info:Reset()
//     info.fxName, info.spawnPos, info.fxType = "hit", place, SceneFx.SceneFxType.PlayOnceDestroy
//     CSceneFxManager.GetInstance():CreateSceneFx():Create(info)
//
// It starts with the first frame in which its object is there, after the callbacks of success. A
// hidden one neither starts nor ends. Callbacks may end it, or create it anew.
#pragma once

#include <functional>
#include <string>

#include "core/singleton.h"
#include "effects/fx_record.h"
#include "effects/record_pool.h"
#include "engine/lua/values.h"

namespace client {

struct SceneFxBuildInfo;

class SceneFx final : public FxRecord, public std::enable_shared_from_this<SceneFx> {
public:
    enum class SceneFxType : int {
        PlayOnceDestroy,  // ends by itself, also when it can't be loaded, and only so
        PlayOnceHide,     // plays again whenever it is shown
        PlayLoop,
        None,  // plays as it is written, until it is destroyed
    };
    using mSuccessCallBack = std::function<void(std::shared_ptr<SceneFx>)>;

    static std::shared_ptr<SceneFxBuildInfo> mSceneBuildInfo;  // for anybody to fill
    mSuccessCallBack mSuccCallBack;                            // is called a frame before it plays

    void Create(const SceneFxBuildInfo& buildInfo);  // in place of the effect that it has
    void Play();
    void Clear();    // ends the effect; the record is still the caller's
    void Destroy();  // and gives the record back
    SceneFxType GetFxType() const { return FxType; }

    // For whoever makes many and wants to tell them apart; empty unless set.
    const std::string& GetEffectName() const { return mEffectName; }
    void SetEffectName(std::string name) { mEffectName = std::move(name); }

    void SetPosition(Vector3 position);  // with z negated, as scripts count it
    void SetLocalPosition(Vector3 position);
    Vector3 GetPosition() const;

    void Update();
    void leave_map();  // one that plays once ends with it while it is paused
    void Reset() override;

    static void describe(engine::Describe<SceneFx>& c);

private:
    void end(bool giveBack);

    SceneFxType FxType = SceneFxType::PlayOnceDestroy;
    std::string mEffectName;
    engine::LuaFunction mDestroyLuaCB;
    bool registered_ = false;
};

struct SceneFxBuildInfo {
    std::string fxName;
    engine::Vector3 spawnPos{0};
    SceneFx::SceneFxType fxType{};
    FxWeight fxWeight{};
    engine::LuaFunction sucCallBack, destroyCallBack;
    bool forceCreate = false;  // also beyond the budget of particle systems
    int repeatTimes = 0;       // unused
    FxHideStrategy hideFxStrategy{};
    bool isFitScale = false;
    SceneFx::mSuccessCallBack mSuccessCallBack;

    void Reset();  // not as a new one: to `None`, `DestroyOnLoad` and `HideMiddleLevel`

    static void describe(engine::Describe<SceneFxBuildInfo>& c);
};

class CSceneFxManager : public Singleton<CSceneFxManager> {
public:
    CSceneFxManager();
    ~CSceneFxManager();

    std::shared_ptr<SceneFx> CreateSceneFx() { return mSceneFxPool.rent(); }
    void DestroySceneFx(SceneFx& sfx, bool giveBack);
    int records_in_use() const { return mSceneFxPool.in_use(); }

    static void describe(engine::Describe<CSceneFxManager>& c);

private:
    RecordPool<SceneFx> mSceneFxPool;
};

}  // namespace client
