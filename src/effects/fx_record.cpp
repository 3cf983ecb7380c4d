/*
 * Passes what scripts ask of an effect on to the ParticleInstance held in FX, and drops the
 * request when there is none. The getters answer from the same pointer, with a fixed reply for a
 * missing effect. Letting go of an effect counts use_ up, by which FxPass and
 * survives_lua_callback notice that the record has moved on to something else. The list of calls
 * for scripts is in describe, which leaves the forms of SetLightningEffect to the template
 * Lightning.
 */
#include "effects/fx_record.h"

#include "effects/manager/fx_manager.h"
#include "effects/model/chain_lighting_fx.h"
#include "effects/particle_instance.h"
#include "engine/application/time.h"
#include "engine/object/describe.h"
#include "engine/scene/scene_object.h"
#include "render/effects/image_effect_manager.h"

namespace client {
namespace {

void aim(BoltSettings& bolt, engine::Vector3 dstPos) { bolt.targetPos = dstPos; }

void aim(BoltSettings& bolt, engine::Transform* targetTra, engine::Vector3 offset) {
    bolt.targetTrans = targetTra;
    bolt.offsetPos = offset;
}

// The three forms of `SetLightningEffect` for one kind of target.
template <typename... Target>
struct Lightning {
    // Target is either one Vector3, or a Transform pointer with an offset. The bolt starts without
    // a target, and the types in the pack pick the aim that fills in the fields for that kind, so
    // those of the other kind stay empty.
    static void tapering(FxRecord& fx, Target... target, engine::Color clr, float startWidth,
                         float endWidth, int segmentFac, float noiseFac) {
        BoltSettings bolt{{}, nullptr, {}, clr, startWidth, endWidth, segmentFac, noiseFac};
        aim(bolt, target...);
        fx.SetLightningEffect(bolt);
    }

    static void describe(engine::Describe<FxRecord>& c) {
        constexpr std::string_view kName = "SetLightningEffect";
        const auto names = [](std::string_view at_point, std::string_view at_object) {
            return sizeof...(Target) == 1 ? at_point : at_object;
        };
        c.function<[](FxRecord& fx, Target... to) { tapering(fx, to..., {}, 0, 0, 0, 0); }>(
            kName, names("target", "target, offset"));
        c.function<[](FxRecord& fx, Target... to, engine::Color clr, float width, int segments,
                      float noise) { tapering(fx, to..., clr, width, width, segments, noise); }>(
            kName, names("target, color, width, segments, noise",
                         "target, offset, color, width, segments, noise"));
        // Mind the number of arguments when adding a form: a point with two widths takes six, and
        // so does an object with its offset and one width. Only the types tell these two apart.
        c.function<[](FxRecord& fx, Target... to, engine::Color clr, float start, float end,
                      int segments, float noise) {
            tapering(fx, to..., clr, start, end, segments, noise);
        }>(kName, names("target, color, startWidth, endWidth, segments, noise",
                        "target, offset, color, startWidth, endWidth, segments, noise"));
    }
};

}  // namespace

engine::SceneObject* FxRecord::GetSceneObject() const {
    return FX ? FX->InstanceObject() : nullptr;
}

engine::Transform* FxRecord::place() const { return FX ? FX->GetTransform() : nullptr; }

bool FxRecord::ready() const { return FX && FX->IsCreateComplete() && !FX->Empty(); }

// The comparison is strict: with a TimeOutDate of 2, an effect that has played for 2.0 stays and
// one at 2.1 is out. Reset leaves the date at 0, so it has to be set before the effect plays for
// any time.
bool FxRecord::IsTimeOut() const { return !FX || (mIsPlaying && FX->played_time() > TimeOutDate); }

// An effect that still loads already has a placeholder object, so having one proves little. When
// creation is incomplete and the manager no longer loads that name, nothing more will come.
bool FxRecord::lost() const {
    return !GetSceneObject() ||
           (!FX->IsCreateComplete() && !FxManager::Instance().IsLoading(FX->PSName()));
}

// FX must be set on entry. The callback may release the effect and even give the record a new one;
// the compared use_ catches that, where a look at FX alone would take the new effect for the old.
bool FxRecord::survives_lua_callback() {
    const std::uint32_t before = use_;
    mHasCalledLuaCB = true;
    FX->CallLuaSucCallBack();
    return use_ == before && ready();
}

// FX is emptied before the instance is told to go, so whatever that sets off finds a record
// without an effect and can't release it twice. The local pointer holds the instance until the
// call returns.
void FxRecord::release_effect() {
    ++use_;
    if (const auto instance = std::exchange(FX, nullptr)) instance->DestroyOrCacheObject();
}

// Leaves use_ alone: it has to go on counting from one use to the next, or a pass could take a
// record for its former self.
void FxRecord::Reset() {
    SpawnPos = Vector3(0);
    TimeOutDate = 0;
    mIsPlaying = mHasCalledLuaCB = false;
}

void FxRecord::SetRotate(Vector3 axis, float angle, Space relativeTo) {
    if (!place()) return;
    FX->rotate(axis, angle, relativeTo);
    // The turn was relative, so the resulting angles are read back from the transform.
    turned(place()->euler_angles());
}

void FxRecord::SetAbsoluteZ(float angle) {
    if (!place()) return;
    // The angle goes into the second component and the others become 0, so an earlier tilt is
    // lost.
    place()->set_euler_angles({0, angle, 0});
    turned({0, angle, 0});
}

void FxRecord::LookAtTarget(Vector3 worldPosTarget, bool onlyParent) {
    if (FX) FX->LookAtTarget(worldPosTarget, onlyParent);
}

void FxRecord::SetScale(float scale) {
    if (!FX) return;
    FX->set_Scale(Vector3(scale));
    FX->SetScale(scale);
}

void FxRecord::SetLocalScaleForAllChild(Vector3 scale) {
    if (FX) FX->SetLocalScaleForAllChild(scale);
}

void FxRecord::SetLayer(int layer) {
    if (FX) FX->SetLayer(layer);
}

void FxRecord::SetHideObject(bool hide) {
    // The copied pointer holds the instance through the call, even if FX is released meanwhile.
    if (const auto instance = FX) instance->SetHideObject(hide);
}

void FxRecord::SetOptimizeAnimationActive(bool flag) {
    if (FX) FX->SetOptimizeAnimationActive(flag);
}

void FxRecord::EnableEmission(bool flag) {
    if (FX) FX->EnableEmission(flag);
}

void FxRecord::Pause() {
    if (FX) FX->Pause();
}

void FxRecord::Resume() {
    if (FX) FX->Resume();
}

void FxRecord::SetPlaySpeed(float speed) {
    if (FX) FX->SetPlaySpeed(speed);
}

void FxRecord::SetLightningEffect(const BoltSettings& bolt) {
    if (FX) FX->SetLightningEffect(bolt);
}

void FxRecord::SetMaskDistortionEffect(std::string_view nodeName, float timeFactor, float strength,
                                       float delayTime, float duration, bool useAlphaMask,
                                       const std::string& noiseTexture, float maskDownSample,
                                       float mainDownSample) {
    // The screen effect is switched on only after the instance has accepted the node name.
    if (!FX || !FX->set_distortion_mask(nodeName)) return;
    ImageEffectManager::MaskScreenDistortionEffect(true, timeFactor, strength, delayTime, duration,
                                                   useAlphaMask, noiseTexture, maskDownSample,
                                                   mainDownSample);
}

bool FxRecord::IsFxHideByPerformance() const {
    if (!FX) VLog::LogWarning("IsFxHideByPerformance: fx instance is null");
    return !FX || FX->IsUsingFakeObject();
}

FxHideStrategy FxRecord::GetHideAdvanceEffect() const {
    if (!FX) VLog::LogWarning("GetHideAdvanceEffect: fx instance is null");
    // NotHide is also the reply without an effect; only the logged warning tells the two apart.
    return FX ? FX->GetHideAdvanceEffect() : FxHideStrategy::NotHide;
}

void FxRecord::describe(engine::Describe<FxRecord>& c) {
    using R = FxRecord;
    c.function<&R::GetSceneObject>("GetSceneObject")
        .function<&R::SetRotate>("SetRotate", "axis, angle, relativeTo")
        .function<&R::SetRotateZ>("SetRotateZ", "angle")
        .function<&R::SetAbsoluteZ>("SetAbsoluteZ", "angle")
        .function<&R::LookAtTarget>("LookAtTarget", "worldPosTarget, onlyParent")
        .function<&R::SetScale>("SetScale", "scale")
        .function<&R::SetLocalScaleForAllChild>("SetLocalScaleForAllChild", "scale")
        .function<&R::SetLayer>("SetLayer", "layer")
        .function<&R::SetHideObject>("SetHideObject", "hide")
        .function<&R::SetOptimizeAnimationActive>("SetOptimizeAnimationActive", "flag")
        .function<&R::EnableEmission>("EnableEmission", "flag")
        .function<&R::Pause>("Pause")
        .function<&R::Resume>("Resume")
        .function<&R::SetPlaySpeed>("SetPlaySpeed", "speed")
        .function<&R::SetMaskDistortionEffect>(
            "SetMaskDistortionEffect",
            "nodeName, timeFactor, strength, delayTime, duration, useAlphaMask, noiseTexture, "
            "maskDownSample, mainDownSample")
        .function<&R::IsFxHideByPerformance>("IsFxHideByPerformance")
        .function<&R::GetHideAdvanceEffect>("GetHideAdvanceEffect");
    Lightning<Vector3>::describe(c);
    Lightning<engine::Transform*, Vector3>::describe(c);
}

}  // namespace client
