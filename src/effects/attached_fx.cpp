/*
 * Puts a particle effect on a model and keeps it there. The stick mode picks a row of `kRules`,
 * which says what the effect hangs on, with which angle it starts and what happens to it
 * afterwards. `Create` copies the settings, finds the anchor and makes the effect; `Update` then
 * runs the callbacks, starts the effect once its delay is over and lets it follow. `StickMode` is
 * the record's own copy and may change in use, so its rule is looked up anew. `DestroyAttachedFx`
 * ends the record.
 */
#include "effects/attached_fx.h"

#include "core/settings/common_const.h"
#include "effects/end_record.h"
#include "effects/manager/fx_manager.h"
#include "effects/model/draw_bezier_line.h"
#include "effects/particle_instance.h"
#include "engine/application/time.h"
#include "engine/object/describe.h"
#include "engine/physics/collider.h"
#include "model/model_data.h"

namespace client {

// One object for whoever uses it, scripts included; what was set stays until it is reset or
// overwritten.
std::shared_ptr<AttachFxBuildInfo> AttachedFX::mStaticBuildInfo =
    std::make_shared<AttachFxBuildInfo>();

namespace {

enum class On { kNothing, kBone, kRoot, kTop };
enum class Start { kAsItIs, kWantedAngle, kCurrentAngle, kAsParent };
// `kMovesAlong` copies the model's position without being its child, `kKeepsAngle` hangs on a bone
// but gets its world angle back, and `kBreaksAway` is a child until its break time is over.
enum class Then { kStays, kMovesAlong, kKeepsAngle, kBreaksAway };

// What each way to stick means, in the order of `FxStickMode::TStickMode`.
struct Rule {
    On on;
    Start start = Start::kAsItIs;
    Then then = Then::kStays;
    bool fixed_scale = false;
};
constexpr Rule kRules[]{
    {On::kNothing, Start::kWantedAngle},                      // Spawn
    {On::kBone, Start::kAsItIs, Then::kStays, true},          // UserBone
    {On::kBone, Start::kAsItIs, Then::kKeepsAngle, true},     // UserBoneNoRotation
    {On::kBone, Start::kAsParent, Then::kStays, true},        // UserBoneFixedZeroRotation
    {On::kRoot},                                              // Follow
    {On::kNothing, Start::kWantedAngle, Then::kMovesAlong},   // FollowNoRotation
    {On::kRoot, Start::kAsItIs, Then::kBreaksAway},           // PartFollow
    {On::kTop},                                               // BoxColiderTop
    {On::kNothing, Start::kCurrentAngle},                     // SpawnNoPerspective
    {On::kNothing, Start::kCurrentAngle, Then::kMovesAlong},  // FollowNoRotationNoPerspective
    {On::kBone},                                              // UserBoneNoFixedLocalScale
    {On::kRoot, Start::kAsItIs, Then::kStays, true},          // FollowFixedLocalScale
    {On::kNothing},                                           // SpawnNoRotation
    {On::kNothing, Start::kAsItIs, Then::kMovesAlong},        // FollowFixedRotaion
};
// A row's place is the mode's value, so a new mode needs its row at the same place.
static_assert(std::size(kRules) == std::size_t(FxStickMode::TStickMode::Unknown));

// Doesn't check the range; `Create` turns away modes past the table before the first look-up.
const Rule& rule_of(const FxStickMode& stick) { return kRules[std::size_t(stick.Mode)]; }

}  // namespace

bool AttachedFX::Create(ModelData& parent, const AttachFxBuildInfo& buildInfo) {
    if (!buildInfo.StickMode || std::size_t(buildInfo.StickMode->Mode) >= std::size(kRules)) {
        return false;
    }
    mModelParent = &parent;
    mPlayDelay = buildInfo.PlayDelay;
    mBreakTime = buildInfo.BreakTime;
    mFxType = buildInfo.FxType;
    // Cloned before `find_anchor`, which may change the mode and the offset; the caller's object
    // keeps its own.
    StickMode.Clone(*buildInfo.StickMode);

    const std::optional<Anchor> anchor = find_anchor(parent);
    if (!anchor) return false;
    SpawnPos = anchor->position;
    FX = FxManager::Instance().CreateParticleInstance(
        buildInfo.PSName, SpawnPos, buildInfo.FxWeight, buildInfo.SucCallBack,
        buildInfo.ForceCreate, buildInfo.HideFxStrategy, false);
    if (!FX) return false;
    if (anchor->fixed_scale) {
        FX->ParentFixedScale(anchor->parent, StickMode.Offset);
    } else if (anchor->parent) {
        FX->Parent(anchor->parent, StickMode.Offset);
    }
    FX->SetForceLoop(mFxType == TAttachedFxType::StaticFx);
    FX->SetLayer(CommonConst::AttachEffectLayer);
    if (parent.hidden()) FX->SetHideObject(true);
    return true;
}

// With an empty body a root mode fails, while the others fall back to the model's position without
// a parent.
std::optional<AttachedFX::Anchor> AttachedFX::find_anchor(ModelData& model) {
    Instance& body = model.GetInstance();
    const auto [on, start, then, fixed_scale] = rule_of(StickMode);
    if (on == On::kRoot && body.Empty()) return std::nullopt;
    if (on == On::kNothing || body.Empty()) return Anchor{model.GetPosition() + StickMode.Offset};
    mOnDummy = (on == On::kBone || on == On::kTop) && !model.IsInstanceObjValid();
    if (on == On::kBone) {
        if (engine::Transform* const bone = body.GetBoneByName(StickMode.BoneName)) {
            return Anchor{bone->position() + StickMode.Offset, bone, fixed_scale};
        }
        // A valid body without that bone turns the mode into `Follow`. On a dummy the mode stays,
        // so that `leave_dummy` can look for the bone again.
        if (!mOnDummy) StickMode.Mode = Mode::Follow;
    }
    if (on == On::kTop) rise_to_top();
    return Anchor{model.GetPosition() + StickMode.Offset, body.GetTransform(),
                  fixed_scale && on == On::kRoot};
}

void AttachedFX::rise_to_top() {
    const engine::BoxCollider* const box = mModelParent->GetInstance().Boxcollider();
    const float height = box ? box->size().y : 0;
    // Adds just the change in height, so a second call doesn't lift twice: an offset of 0.5
    // becomes 2.5 with a box 2 high, and 3.5 when the next body's box is 3 high. No box counts as
    // 0.
    StickMode.Offset.y += height - std::exchange(mBoxHeight, height);
}

void AttachedFX::leave_dummy() {
    if (!mOnDummy || !place()) return;
    Instance& body = mModelParent->GetInstance();
    // While the model still uses a dummy the flag stays set, so a later call tries again.
    mOnDummy = mModelParent->IsUsingDummy();
    if (rule_of(StickMode).on == On::kTop) {
        // Compared before `rise_to_top` changes the offset. An effect that is no longer at its
        // offset was moved and stays where it is, though the offset itself is still brought up to
        // date.
        const bool placed_by_script = FX->LocalPos() != StickMode.Offset;
        rise_to_top();
        if (!placed_by_script) FX->set_LocalPos(StickMode.Offset);
        return;
    }
    engine::Transform* const bone = body.GetBoneByName(StickMode.BoneName);
    if (!bone && !mOnDummy) StickMode.Mode = Mode::Follow;
    place()->set_parent(bone ? bone : body.GetTransform(), false);
    const bool fixed_scale = bone && rule_of(StickMode).fixed_scale;
    if (fixed_scale && !place()->scale_was_set()) FX->set_Scale(Vector3(1));
}

void AttachedFX::Update() {
    if (!mModelParent || !ready()) return;
    const std::uint32_t this_use = use();
    // Callbacks may run code that ends this record or puts it to another use, so the number from
    // the start is compared again after them.
    const auto goes_on = [&] { return use() == this_use && mModelParent && ready(); };
    if (!mHasCalledLuaCB && !survives_lua_callback()) return;
    mSuccCallBack(*this);
    // A hidden record is held back here, so its delay stands still meanwhile.
    if (goes_on() && !mIsHided && !mIsPlaying) start_when_due(*mModelParent);
    if (goes_on()) follow(*mModelParent);
}

void AttachedFX::start_when_due(const ModelData& model) {
    // This share keeps the instance alive to the end of the method, even if `FX` is let go on the
    // way.
    const std::shared_ptr<ParticleInstance> instance = FX;
    mPlayDelay -= engine::Time::delta();
    if (mPlayDelay > 0) {
        if (instance->IsActive()) instance->Stop();
        return;
    }
    const Start start = rule_of(StickMode).start;
    if (start == Start::kWantedAngle) place()->set_euler_angles(model.GetWantedEulerAngle());
    if (start == Start::kCurrentAngle) {
        place()->set_euler_angles(model.GetWantedEulerAngleWithoutAdjustAngle());
    }
    if (start == Start::kAsParent) place()->set_local_rotation(engine::kNoRotation);

    mIsPlaying = true;
    instance->Play(false);
    if (model.hidden()) SetHideObject(true);  // its time passes unseen
    if (mFxType == TAttachedFxType::PlayOnceFx && !instance->IsUsingFakeObject()) {
        // `mPlayDelay` is 0 or less here and tells how late the start is. With 0.02 left and a
        // frame of 0.03 it is -0.01, so the effect ends 0.01 earlier, as if it had begun on time.
        TimeOutDate = instance->played_time() + std::min(0.0f, mPlayDelay) + instance->LifeTime();
    }
}

void AttachedFX::follow(const ModelData& model) {
    switch (rule_of(StickMode).then) {
        case Then::kStays:
            break;
        case Then::kMovesAlong:
            FX->set_Pos(model.GetPosition() + StickMode.Offset);
            break;
        case Then::kKeepsAngle:
            place()->set_euler_angles(mFixedEulerAngle);
            break;
        case Then::kBreaksAway:
            // A break time of 0.1 with frames of 0.04 leaves 0.06, 0.02 and -0.02, so the effect
            // breaks away in the third. The rule of `Spawn` is to stay, so this case isn't reached
            // again.
            mBreakTime -= engine::Time::delta();
            if (mBreakTime > 0) break;
            StickMode.Mode = Mode::Spawn;
            FX->UnParent();
            break;
    }
}

void AttachedFX::turned(Vector3 world_euler_angles) { mFixedEulerAngle = world_euler_angles; }

void AttachedFX::SetHideObject(bool hide) {
    mIsHided = hide;
    FxRecord::SetHideObject(hide);
}

void AttachedFX::SetBezierLine(engine::Transform* target, Vector3 controlPointOffset,
                               Vector3 startPointOffset, Vector3 endPointOffset,
                               int lerpPointCount) {
    if (!FX) return;
    FX->SetBezierLine(
        {target, lerpPointCount, controlPointOffset, startPointOffset, endPointOffset});
}

void AttachedFX::Clear() {
    mSuccCallBack = nullptr;
    release_effect();
}

void AttachedFX::Reset() {
    FxRecord::Reset();
    mFxType = TAttachedFxType::None;
    mModelParent = nullptr;
    mFixedEulerAngle = Vector3(0);
    // Left over, the old height would be taken off the next model's offset in `rise_to_top`.
    mBoxHeight = 0;
    mIsHided = mOnDummy = false;
}

void AttachedFX::describe(engine::Describe<AttachedFX>& c) {
    using Type = TAttachedFxType;
    c.base<FxRecord>()
        .enumeration<Type>("TAttachedFxType", {{"AnimFx", Type::AnimFx},
                                               {"StaticFx", Type::StaticFx},
                                               {"PlayOnceFx", Type::PlayOnceFx},
                                               {"None", Type::None}})
        .function<&AttachedFX::SetBezierLine>(
            "SetBezierLine",
            "target, controlPointOffset, startPointOffset, endPointOffset, lerpPointCount")
        .property<&mStaticBuildInfo>("mStaticBuildInfo");
}

void AttachFxBuildInfo::Reset() {
    // This share keeps the stick mode alive while the whole struct is overwritten. The same object
    // goes back in and is then reset, so whoever holds it sees the reset values.
    const std::shared_ptr<FxStickMode> kept = StickMode;  // scripts may hold it
    *this = {.PSName = "",
             .StickMode = kept ? kept : std::make_shared<FxStickMode>(),
             .FxType = AttachedFX::TAttachedFxType::None,
             .FxWeight = client::FxWeight::DestroyOnLoad,
             .SucCallBack = nullptr,
             .HideFxStrategy = FxHideStrategy::HideMiddleLevel};
    StickMode->Reset();
}

void AttachFxBuildInfo::describe(engine::Describe<AttachFxBuildInfo>& c) {
    using I = AttachFxBuildInfo;
    c.constructor<>()
        .function<&I::Reset>("Reset")
        .property<&I::PSName>("PSName")
        .property<&I::StickMode>("StickMode")
        .property<&I::FxType>("FxType")
        .property<&I::PlayDelay>("PlayDelay")
        .property<&I::PlayForwardTime>("PlayForwardTime")
        .property<&I::BreakTime>("BreakTime")
        .property<&I::FxWeight>("FxWeight")
        .property<&I::SucCallBack>("SucCallBack", "")
        .property<&I::ForceCreate>("ForceCreate")
        .property<&I::HideFxStrategy>("HideFxStrategy")
        .property<&I::RepeatTimes>("RepeatTimes");
}

CAttachedFxManager::CAttachedFxManager() : mAttachedFxPool(10, 50) {}
CAttachedFxManager::~CAttachedFxManager() = default;

void CAttachedFxManager::DestroyAttachedFx(AttachedFX& afx, bool giveBack) {
    // Lets go of the callback and the effect before the record may go back to the pool.
    afx.Clear();
    end_record(mAttachedFxPool, afx, giveBack);
}

}  // namespace client
