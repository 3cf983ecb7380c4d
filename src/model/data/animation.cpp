// A model's gates in front of its animation manager.

#include "core/log/vlog.h"
#include "engine/animation/animation_clip.h"
#include "engine/object/describe.h"
#include "engine/reset.h"
#include "model/anim/anim_manager.h"
#include "model/model_data.h"
#include "model/model_effects.h"
#include "model/template_factory.h"

namespace client {
namespace {

// Used for the animations that `start_animation` plays and for `SetAnimation`. Callers that need
// another fade go through `SetAnimation2`.
constexpr float kFadeTime = 0.3f;

// The number at the end of callback keys. It is shared by all models, so two models that register
// for the same animation still get different keys.
std::uint32_t AnimEventId = 0;
const engine::Reset reset{AnimEventId};

}  // namespace

// Runs when a real object, not a dummy, has been put in place. What plays is settled in this
// order: the born animation, then whatever the manager restores, then "stat" if there is still
// nothing.
void ModelData::start_animation() {
    // Playing may end the model. The reference tells so afterwards, before any member is touched
    // again.
    const ModelRef self = this;
    const auto play = [this](const std::string& name, AnimWrapMode wrap) {
        mAnimationManager->PlayAnimation(name, 1, 0, wrap, EAnimCrossFadeType::False, kFadeTime, 0);
    };
    // The name is taken out before it is played, so the born animation runs once in a model's life
    // and not again when its object is exchanged later.
    if (!life_.mBornAnimName.empty())
        play(std::exchange(life_.mBornAnimName, {}), AnimWrapMode::Once);
    if (!self) return;
    RestoreCurAnimation();
    // An empty name means that nothing is current. Without this test the idle loop would cut off
    // the born or the restored animation.
    if (GetCurrentAnimationName().empty() && mAnimationManager->CheckAnimation("stat")) {
        play("stat", AnimWrapMode::Loop);
    }
}

bool ModelData::SetAnimation2(const std::string& animName, AnimWrapMode wrapMode,
                              EAnimCrossFadeType type, float startTime, float fadeTime,
                              std::optional<int> layer) {
    // Neither an empty model nor a dummy takes animations this way: the caller gets false, and the
    // request isn't kept for later.
    if (life_.shown != Shown::kReal) return false;
    // The record owns the animation manager. Holding the record keeps the manager in existence
    // until its call has returned, even if the model ends meanwhile.
    const auto kept = shared_from_this();
    return mAnimationManager->PlayAnimation(animName, 1, startTime, wrapMode, type, fadeTime,
                                            layer.value_or(0));
}

bool ModelData::SetAnimation(const std::string& animName, AnimWrapMode wrapMode,
                             EAnimCrossFadeType type, float startTime, std::optional<int> layer) {
    return SetAnimation2(animName, wrapMode, type, startTime, kFadeTime, layer);
}

// Goes straight to the manager, without the test for a real object that `SetAnimation2` makes.
void ModelData::PlayAnimation(const std::string& animName) {
    mAnimationManager->PlayAnimation(animName);
}

void ModelData::SetAnimateCrossFade(const std::string& anim_name, float length) {
    mAnimationManager->SetAnimateCrossFade(anim_name, length);
}

void ModelData::RestoreCurAnimation() { mAnimationManager->RestoreCurAnimation(); }
void ModelData::PauseAnimation() { mAnimationManager->PauseAnimation(); }
void ModelData::ResumeAnimation() { mAnimationManager->ResumeAnimation(); }
void ModelData::SetAnimationSpeed(float speed) { mAnimationManager->SetAnimationSpeed(speed); }

std::string ModelData::GetCurrentAnimationName() const {
    return mAnimationManager->GetCurrenAnimationName();
}

float ModelData::GetCurrentAnimationNormalizedTime() {
    return mAnimationManager->GetCurrentAnimationNormalizedTime();
}

bool ModelData::IsInAnimationPlayingState(const std::string& animName) const {
    return mAnimationManager->IsInPlayingState(animName);
}

// A length of 0 is also the answer while nothing or a dummy is shown, so it doesn't prove that the
// animation is missing.
float ModelData::GetAnimateLength(const std::string& anim_name) {
    return life_.shown == Shown::kReal ? mAnimationManager->GetAnimateLength(anim_name) : 0;
}

engine::AnimationClip* ModelData::GetRawAnimationClip(const std::string& animName) {
    return mAnimationManager->GetRawAnimationClip(animName);
}

// Without a factory the answer is true, so a caller that waits for it isn't held up.
bool ModelData::GetAllAnimationLoadCompleted() {
    const TemplateFactory* const factory = GetTemplateFactory();
    return !factory || factory->GetAllAnimationLoadCompleted();
}

// Gives the key that `UnRegisterAnimCallback` takes. There is no key without an object, a name or
// a callback, or when the manager refuses the registration.
std::optional<std::string> ModelData::RegisterAnimCallback(const std::string& anim_name,
                                                           LuaFunction callback, AnimCBMode mode,
                                                           float time,
                                                           std::optional<bool> removeOldEvent) {
    if (!IsInstanceObjValid()) {
        VLog::LogWarning("RegisterAnimCallback: Invalid InstanceObj, sceneKey = {0}, {1}",
                         GetSceneKey(), GetVisualInfo());
        return std::nullopt;
    }
    if (anim_name.empty() || !callback) return std::nullopt;
    // With the counter at 4, registering for "run" gives "run#5". A registration that the manager
    // then refuses has used up its number, so numbers may have gaps but don't come twice in a row.
    const std::string key = format("{0}#{1}", anim_name, ++AnimEventId);
    const bool accepted = mAnimationManager->RegisterAnimCallback(
        {anim_name, time, mode, std::move(callback), key}, removeOldEvent.value_or(false));
    return accepted ? std::optional(key) : std::nullopt;
}

// True says that the model has an object, not that the key was known.
bool ModelData::UnRegisterAnimCallback(const std::string& key) {
    if (!IsInstanceObjValid()) return false;
    mAnimationManager->UnRegisterAnimCallback(key);
    return true;
}

void ModelData::OnAnimationChanged() {
    // The copy keeps the effects in existence during the call, even if the model lets go of them
    // in it.
    if (const auto told = effects) told->animation_changed();
}

void ModelData::describe_animation(engine::Describe<ModelData>& c) {
    using Self = ModelData;
    // The strings are what scripts see: the function's name, then its arguments. Some differ from
    // the C++ side, as `AnimWrapMode`, which is "WrapMode" to scripts, so renaming a C++ type
    // needn't touch them, while changing a string breaks its callers.
    c.function<&Self::SetAnimation>("SetAnimation", "animName, wrapMode, type, startTime, layer")
        .function<&Self::SetAnimation2>("SetAnimation2",
                                        "animName, wrapMode, type, startTime, fadeTime, layer")
        .function<&Self::PlayAnimation>("PlayAnimation", "animName")
        .function<&Self::SetAnimateCrossFade>("SetAnimateCrossFade", "animName, length")
        .function<&Self::SetBornAnimName>("SetBornAnimName", "name")
        .function<&Self::PauseAnimation>("PauseAnimation")
        .function<&Self::ResumeAnimation>("ResumeAnimation")
        .function<&Self::SetAnimationSpeed>("SetAnimationSpeed", "speed")
        .function<&Self::GetCurrentAnimationName>("GetCurrentAnimationName")
        .function<&Self::GetCurrentAnimationNormalizedTime>("GetCurrentAnimationNormalizedTime")
        .function<&Self::IsInAnimationPlayingState>("IsInAnimationPlayingState", "animName")
        .function<&Self::GetAnimateLength>("GetAnimateLength", "animName")
        .function<&Self::GetRawAnimationClip>("GetRawAnimationClip", "animName")
        .function<&Self::GetAllAnimationLoadCompleted>("GetAllAnimationLoadCompleted")
        .function<&Self::RegisterAnimCallback>("RegisterAnimCallback",
                                               "animName, callback(), mode, time, removeOldEvent")
        .function<&Self::UnRegisterAnimCallback>("UnRegisterAnimCallback", "key")
        // As numbers, its two values are the times that they stand for.
        .enumeration<AnimCBTime>(
            "AnimCBTime", {{"AnimStart", AnimCBTime::AnimStart}, {"AnimEnd", AnimCBTime::AnimEnd}})
        .enumeration<AnimCBMode>("AnimCBMode", {{"AnimCBNone", AnimCBMode::AnimCBNone},
                                                {"AnimCBOnce", AnimCBMode::AnimCBOnce},
                                                {"AnimCBLoop", AnimCBMode::AnimCBLoop}})
        .enumeration<AnimWrapMode>("WrapMode", {{"Default", AnimWrapMode::Default},
                                                {"Once", AnimWrapMode::Once},
                                                {"Loop", AnimWrapMode::Loop},
                                                {"PingPong", AnimWrapMode::PingPong},
                                                {"ClampForever", AnimWrapMode::ClampForever}})
        .enumeration<EAnimCrossFadeType>("EAnimCrossFadeType",
                                         {{"False", EAnimCrossFadeType::False},
                                          {"True", EAnimCrossFadeType::True},
                                          {"Default", EAnimCrossFadeType::Default}});
}

}  // namespace client
