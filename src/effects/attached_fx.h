// `AttachedFX`: an effect that belongs to a model, which updates it and ends it.
//
//     local info = AttachedFX.mStaticBuildInfo
//     info:Reset()
//     info.PSName, info.FxType = "glow", AttachedFX.TAttachedFxType.StaticFx
//     info.StickMode:Set(FxStickMode.TStickMode.UserBone, "Bip_Prop1", Vector3.zero)
//     local glow = hero:AttachFx(info)                  -- until hero:RemoveStaticFx(glow)
//
// Once its object is there, the script's callback is called, then the client's; it plays when its
// delay is over, which doesn't run while it is hidden. Whoever keeps a record in C++ keeps its
// `use()` too: the model may give it back at any time, and another effect gets it.
#pragma once

#include <string>

#include "core/once.h"
#include "core/singleton.h"
#include "effects/fx_record.h"
#include "effects/record_pool.h"
#include "engine/lua/values.h"
#include "model/fx_stick_mode.h"
#include "model/model_ref.h"

namespace client {

struct AttachFxBuildInfo;

class AttachedFX final : public FxRecord, public std::enable_shared_from_this<AttachedFX> {
public:
    enum class TAttachedFxType : int {
        AnimFx,      // until the model's animation changes
        StaticFx,    // loops until it is removed
        PlayOnceFx,  // ends by itself
        None,        // plays as it is written, until it is removed
    };

    static std::shared_ptr<AttachFxBuildInfo> mStaticBuildInfo;  // for anybody to fill
    Once<void(AttachedFX&)> mSuccCallBack;

    void SetHideObject(bool hide) override;

    // Makes it an arc to that object, from its success callback on (`model/draw_bezier_line.h`).
    void SetBezierLine(engine::Transform* target, Vector3 controlPointOffset,
                       Vector3 startPointOffset, Vector3 endPointOffset, int lerpPointCount);

    // ---- The model's ----

    bool Create(ModelData& parent, const AttachFxBuildInfo& buildInfo);
    void Update();
    void leave_dummy();  // for its bone or the top, once the model has another object
    void Clear();
    void Reset() override;

    static void describe(engine::Describe<AttachedFX>& c);

private:
    using Mode = FxStickMode::TStickMode;

    // Where it appears, and what it hangs on.
    struct Anchor {
        Vector3 position;
        engine::Transform* parent = nullptr;
        bool fixed_scale = false;
    };
    std::optional<Anchor> find_anchor(ModelData& model);
    void rise_to_top();

    void start_when_due(const ModelData& model);
    void follow(const ModelData& model);
    void turned(Vector3 world_euler_angles) override;

    TAttachedFxType mFxType = TAttachedFxType::None;
    FxStickMode StickMode;
    ModelRef mModelParent;
    float mPlayDelay = 0, mBreakTime = 0;  // what is left of them
    Vector3 mFixedEulerAngle{0};
    float mBoxHeight = 0;  // of the model's box, within the offset
    bool mIsHided = false, mOnDummy = false;
};

struct AttachFxBuildInfo {
    std::string PSName;
    std::shared_ptr<FxStickMode> StickMode = std::make_shared<FxStickMode>();
    AttachedFX::TAttachedFxType FxType{};
    float PlayDelay = 0;
    float PlayForwardTime = 0;  // unused
    float BreakTime = 0;        // how long a `PartFollow` effect stays on the model
    client::FxWeight FxWeight{};
    engine::LuaFunction SucCallBack;
    bool ForceCreate = false;  // also beyond the budget of particle systems
    FxHideStrategy HideFxStrategy{};
    int RepeatTimes = 0;  // unused

    // Not as a new one: to `None`, `DestroyOnLoad`, `HideMiddleLevel` and no way to stick.
    void Reset();

    static void describe(engine::Describe<AttachFxBuildInfo>& c);
};

class CAttachedFxManager : public Singleton<CAttachedFxManager> {
public:
    CAttachedFxManager();
    ~CAttachedFxManager();

    std::shared_ptr<AttachedFX> CreateAttachedFx() { return mAttachedFxPool.rent(); }
    void DestroyAttachedFx(AttachedFX& afx, bool giveBack);  // clears it first
    int records_in_use() const { return mAttachedFxPool.in_use(); }

private:
    RecordPool<AttachedFX> mAttachedFxPool;
};

}  // namespace client
