/*
 * Plays a model's clips by name, on a baked GPU skinning player or on an animator, and calls
 * script functions at given points of a clip. `OnInit` picks one of the two and lists the clips. A
 * request for a clip starts it at once, or leaves a wish for its layer if the clip is still to
 * come. `Update` starts such wishes and then calls the callbacks that are due. `mCurAnimData` is
 * what was asked for last, even if it couldn't start; `wishes_` has, for each layer, what has
 * started or is awaited.
 */
#include "model/anim/anim_manager.h"

#include <algorithm>

#include "core/log/vlog.h"
#include "core/settings/common_const.h"
#include "engine/animation/animator.h"
#include "engine/application/time.h"
#include "engine/nearest_name.h"
#include "model/anim/gpu_skinning_player_component.h"
#include "model/model_data.h"
#include "model/spawn/object_spawn.h"
#include "model/template_factory.h"
#include "render/quality/hard_ware_quality.h"

namespace client {

constexpr double kSecondsBetweenTries = 1;

// Null means that the animator is in use, if there is one. The other methods branch on this.
GPUSkinningPlayer* AnimManager::player() const {
    return mPlayerComponent ? mPlayerComponent->Player() : nullptr;
}

void AnimManager::OnInit(ModelData* entity) {
    if (!entity) return;
    mEntity = entity;
    mClipList.clear();
    Instance& instance = entity->GetInstance();
    mAnimation = instance.ObjAnimation();
    // An animator goes before the baked player. Where the hardware doesn't support the latter, the
    // figure is left with neither, and `CheckAnimation` refuses every name.
    mPlayerComponent = mAnimation ? nullptr : instance.ObjPlayerComponent();
    if (mPlayerComponent && !HardWareQuality::SupportAnimationInstance())
        mPlayerComponent = nullptr;

    // A "_tmp" clip stays off the list, so the baked player refuses it. With an animator,
    // `TryLoadAnimAssetBeforePlay` still lists it once it is asked for.
    const auto list_real = [this](const std::string& name, float length) {
        if (name.find("_tmp") == std::string::npos) list(name, length);
    };
    if (mPlayerComponent) {
        mPlayerComponent->set_enabled(true);
        mPlayerComponent->Init();
        if (const GPUSkinningAnimation* const record = player() ? player()->animation() : nullptr) {
            for (const GPUSkinningClip& clip : record->clips) list_real(clip.name, clip.length);
        }
    } else if (mAnimation && mAnimation->controller()) {
        for (const auto* clip : mAnimation->controller()->clips()) {
            list_real(clip->name(), clip->length());
        }
    }
    // Carries a speed that was set earlier over to the player or animator just picked.
    SetAnimationSpeed(mCurAnimData.AnimationSpeed);
}

// ---- Clips ----

const AnimManager::Clip* AnimManager::listed(std::string_view name) const {
    // The result points into `mClipList`. Don't keep it: `list` may move the entries, and `OnInit`
    // clears them.
    const auto found = std::ranges::find(mClipList, name, &Clip::name);
    return found == mClipList.end() ? nullptr : &*found;
}

void AnimManager::list(const std::string& name, float length) {
    // Of several clips with one name, the first gives the length.
    if (!listed(name)) mClipList.push_back({name, length});
}

engine::AnimationClip* AnimManager::clip_of_animator(std::string_view name) const {
    if (!mAnimation || !mAnimation->controller()) return nullptr;
    for (engine::AnimationClip* clip : mAnimation->controller()->clips()) {
        if (clip->name() == name) return clip;
    }
    return nullptr;
}

bool AnimManager::TryLoadAnimAssetBeforePlay(std::string_view name) {
    TemplateFactory* const factory = mEntity ? mEntity->GetTemplateFactory() : nullptr;
    if (!factory) return false;
    // A changed animation set on the spawner takes the place of the template's clips: the factory
    // isn't asked for the clip then, even if the set can't load it.
    ResValue* const own =
        mEntity->spawner() ? mEntity->spawner()->changed_animation_set().get() : nullptr;
    if (own ? !own->TryLoadAnimAssetBeforePlay(name)
            : !factory->TryLoadAnimAssetBeforePlay(std::string(name))) {
        return false;
    }
    if (!mAnimation) return true;
    // A clip that has come since `OnInit` is listed now, with its length; without that
    // `CheckAnimation` would go on refusing it.
    if (const auto* late = listed(name) ? nullptr : clip_of_animator(name)) {
        list(late->name(), late->length());
    }
    if (factory->CheckNeedRebind()) mAnimation->rebind();
    return true;
}

// More than a query: with an animator it may load the clip and add it to the list. With the baked
// player the list alone decides.
bool AnimManager::CheckAnimation(std::string_view name) {
    if (name.empty()) return false;
    if (player()) return listed(name);
    // The empty state has no bundle, also in a split set.
    if (name == "null") return mAnimation && mEntity->GetTemplateFactory();
    return TryLoadAnimAssetBeforePlay(name) && mAnimation && listed(name);
}

// 0 for a clip that can't be played. The empty state passes the check without having to be listed,
// and then gives 0 too.
float AnimManager::GetAnimateLength(std::string_view name) {
    const Clip* const clip = CheckAnimation(name) ? listed(name) : nullptr;
    return clip ? clip->length : 0;
}

engine::AnimationClip* AnimManager::GetRawAnimationClip(std::string_view name) {
    return TryLoadAnimAssetBeforePlay(name) ? clip_of_animator(name) : nullptr;
}

// ---- Playing ----

bool AnimManager::PlayAnimation(std::string name, float speed, float startTime,
                                AnimWrapMode wrapMode, EAnimCrossFadeType fadeType, float fadeTime,
                                int layer) {
    if (name.empty()) return false;
    if (wrapMode == AnimWrapMode::Default) wrapMode = AnimWrapMode::ClampForever;
    const bool fade =
        fadeType == EAnimCrossFadeType::True || fadeType == EAnimCrossFadeType::Default;
    return ChangeAnimation({std::move(name), speed, wrapMode, fade, startTime, fadeTime, layer});
}

// A loop isn't started anew. One whose clip was still to be downloaded is tried again, but not in
// every frame in which a script asks for it: each try that fails is logged.
bool AnimManager::goes_on_with(const AnimationData& next) {
    // True means that the request is to be dropped. Only a loop asked for over a loop can be, and
    // not while `SetAnimateCrossFade` shows another clip.
    const bool both_loop =
        mCurAnimData.AnimWrapMode == AnimWrapMode::Loop && next.AnimWrapMode == AnimWrapMode::Loop;
    if (!both_loop || !IsInPlayingState(next.AnimationName) || shows_another_) return false;
    const double now = engine::Time::real();
    // A try at 10.0 s sets `mNextTry` to 11.0. Requests until then are dropped untested; the first
    // one after it checks the clip again, and if that has come, false lets `ChangeAnimation` start
    // it.
    if (wishes_[mCurAnimData.layer].has_started() || now < mNextTry) return true;
    mNextTry = now + kSecondsBetweenTries;
    return !CheckAnimation(next.AnimationName);
}

// False only without a model or when a loop goes on. A clip that is missing or unknown still gives
// true and becomes the current one.
bool AnimManager::ChangeAnimation(const AnimationData& next) {
    if (!mEntity || goes_on_with(next)) return false;
    const bool is_there = CheckAnimation(next.AnimationName);
    const bool comes_late = !is_there && lacks_clip(next.AnimationName);
    // This ends a pause, and a later one holds when the clip comes.
    if (mAnimation && (is_there || comes_late)) mAnimation->set_speed(next.AnimationSpeed);
    if (is_there) {
        PlayAnimationImpl(next);
    } else {
        // The last request for a layer wins: it replaces one that was waiting there. An unknown
        // clip empties the wish, so callbacks of the layer's former clip no longer come through
        // it.
        wishes_[next.layer] = comes_late ? Wish{next} : Wish();
        // A script that asks for the same unknown name in every frame gets one warning.
        const bool is_news = next.AnimationName != CurrentAnimName();
        if (is_news && !comes_late) warn_of_unknown(next.AnimationName);
    }
    // Not before this point: `PlayAnimationImpl` and the test for news compare with the name that
    // was current until now.
    mCurAnimData = next;
    mEntity->OnAnimationChanged();
    return true;
}

void AnimManager::warn_of_unknown(std::string_view name) const {
    if (mClipList.empty()) return;  // the figure has none at all
    engine::NearestName meant(name);
    for (const Clip& clip : mClipList) meant.consider(clip.name);
    const TemplateFactory* const factory = mEntity->GetTemplateFactory();
    VLog::LogWarning("{0} has no clip \"{1}\"{2}", factory ? factory->GetTemplateKey() : "A model",
                     name, meant.hint());
}

// Asks the same source as `TryLoadAnimAssetBeforePlay`: the changed set alone if there is one,
// else the factory. With neither, no clip is awaited.
bool AnimManager::lacks_clip(const std::string& name) const {
    if (!mEntity) return false;
    const auto own = mEntity->spawner() ? mEntity->spawner()->changed_animation_set() : nullptr;
    if (own) return !own->GetOneAnimationLoadCompleted(name);
    const TemplateFactory* const factory = mEntity->GetTemplateFactory();
    return factory && factory->lacks_clip(name);
}

void AnimManager::start_late_clips() {
    for (auto& [layer, wish] : wishes_) {
        if (!wish.comes_late() || lacks_clip(wish.clip.AnimationName)) continue;
        // Taken out first, so that a clip that has come but fails the check isn't tried in every
        // frame. The copy is needed because `has_started` empties and refills wishes. It writes to
        // this same layer's entry, so the map doesn't grow during the loop.
        const AnimationData clip = std::exchange(wish, {}).clip;
        if (CheckAnimation(clip.AnimationName)) PlayAnimationImpl(clip);
    }
}

void AnimManager::PlayAnimationImpl(const AnimationData& next) {
    const std::string& name = next.AnimationName;
    // With no current clip there is nothing to fade from, and the new one starts at once.
    const bool fade = next.IsCrossFade && !CurrentAnimName().empty();
    // The baked player is given neither layer nor start time, and fades only while the global
    // switch is on.
    if (GPUSkinningPlayer* const baked = player()) {
        if (fade && CommonConst::GlobalGpuSkinCrossFadeSwitch) {
            baked->CrossFade(name, next.FadeTime);
        } else {
            baked->Play(name);
        }
    } else {
        fade ? mAnimation->cross_fade(name, next.FadeTime, next.layer, next.StartTime)
             : mAnimation->play(name, next.layer, next.StartTime);
    }
    shows_another_ = false;
    has_started(next);
}

// Starts the clip on layer 0 from its beginning, without a fade; speed and wrap mode stay those of
// the last request.
void AnimManager::PlayAnimation(std::string name) {
    if (!CheckAnimation(name)) {
        // The current clip, if it is still to come, is wished for again with all its data, so
        // `Update` starts it later. Any other missing clip is ignored.
        if (IsInPlayingState(name) && lacks_clip(name))
            wishes_[mCurAnimData.layer] = {mCurAnimData};
        return;
    }
    if (player()) {
        player()->Play(name);
    } else {
        mAnimation->play(name, 0, 0);
    }
    shows_another_ = false;
    mCurAnimData.AnimationName = std::move(name);
    mCurAnimData.layer = 0;
    has_started(mCurAnimData);
}

void AnimManager::SetAnimateCrossFade(std::string_view name, float length) {
    if (!CheckAnimation(name)) return;
    // `mCurAnimData` and the wishes stay as they are, and only this flag notes the difference.
    // With "idle" looping and "wave" faded in, a request for "idle" would otherwise pass for a
    // loop that goes on, and be dropped.
    shows_another_ = name != CurrentAnimName();
    // The baked player switches at once, without regard to `length`.
    if (player()) return player()->Play(name);
    mAnimation->cross_fade(name, length, 0);
}

void AnimManager::PauseAnimation() {
    if (player()) player()->Stop();
    // The stored speed isn't touched, since `ResumeAnimation` takes it from there.
    if (mAnimation) mAnimation->set_speed(0);
}

void AnimManager::ResumeAnimation() {
    if (player()) player()->Resume();
    if (mAnimation) mAnimation->set_speed(mCurAnimData.AnimationSpeed);
}

// Sets the animator's speed at once, so a speed other than 0 also ends its pause.
void AnimManager::SetAnimationSpeed(float speed) {
    mCurAnimData.AnimationSpeed = speed;
    if (player()) player()->SetAnimSpeed(speed);
    if (mAnimation) mAnimation->set_speed(speed);
}

float AnimManager::GetCurrentAnimationNormalizedTime() const {
    if (!player() && !mAnimation) VLog::LogError("[AnimManager] GetNormalize Failed!");
    return normalized_time(mCurAnimData.layer);
}

float AnimManager::normalized_time(int layer) const {
    if (player()) return player()->NormalizedTime();
    // A layer that the figure lacks goes by layer 0. With neither player nor animator the time is
    // 0.
    return mAnimation ? mAnimation->normalized_time(has_layer(layer) ? layer : 0) : 0;
}

bool AnimManager::has_layer(int layer) const {
    const auto* const set = mAnimation ? mAnimation->controller() : nullptr;
    // The cast turns a negative layer into a huge number, so it counts as missing.
    return set && std::size_t(layer) < set->layers().size();
}

// ---- Callbacks ----

// A clip that is on two layers goes by the one where it came last. On a layer that the figure lacks
// nothing plays: it goes by the first one's time until the next clip, since scripts wait for its
// end.
void AnimManager::has_started(const AnimationData& clip) {
    // The baked player plays one clip at a time, so all wishes go. With an animator, those for the
    // same clip go, and those on missing layers, which borrow the first layer's time. Entries are
    // emptied, not erased, so loops over the map stay valid.
    for (auto& [other, wish] : wishes_) {
        const bool moved = wish.clip.AnimationName == clip.AnimationName;
        if (player() || moved || !has_layer(other)) wish = {};
    }
    wishes_[clip.layer] = {clip, engine::Time::frame()};
    // Only after the wish is set: its frame is the present one, so `has_ended_above` says no and
    // the callbacks are ready for this play.
    arm_callbacks_of(clip.AnimationName);
}

// Null if nothing was registered for the name. Sharing the list keeps it alive in `call_back` when
// a callback clears the dictionary.
std::shared_ptr<AnimManager::Callbacks> AnimManager::callbacks_of(std::string_view name) const {
    const auto found = mAnimCallBackDic.find(name);
    return found == mAnimCallBackDic.end() ? nullptr : found->second;
}

void AnimManager::arm_callbacks_of(std::string_view name) {
    if (const auto callbacks = callbacks_of(name)) {
        for (AnimCBObject& callback : *callbacks) arm(callback);
    }
}

// Scripts register for a gesture's next play when the last one has ended, too.
bool AnimManager::has_ended_above(std::string_view name) const {
    return std::ranges::any_of(wishes_, [&](const auto& entry) {
        const auto& [layer, wish] = entry;
        // `has_layer` is tested before `state` because it vouches for the animator. With the baked
        // player there is none, and the answer is false. A wish from this frame doesn't count, as
        // the time would still be the former state's.
        return layer > 0 && has_layer(layer) && wish.clip.AnimationName == name &&
               wish.has_started() && wish.frame != engine::Time::frame() &&
               !mAnimation->state(layer).loop && normalized_time(layer) >= 1;
    });
}

void AnimManager::arm(AnimCBObject& callback) const {
    // A callback for a gesture that is already over counts as called, and so waits for the next
    // start to arm it.
    callback.have_already_called = has_ended_above(callback.anim_name);
    callback.round = player() ? player()->Rounds() : 0;
}

// A baked loop's time begins anew with every round, in which slow frames can miss its end. An
// animator takes up a new state in the next frame.
bool AnimManager::is_due(const AnimCBObject& callback, int layer, const Wish& wish) const {
    if (callback.have_already_called || !wish.has_started()) return false;
    if (!player() && (!mAnimation || wish.frame == engine::Time::frame())) return false;
    // Armed in round 3 for time 0.9, a callback may see 0.8 and then, after a slow frame, 0.1 in
    // round 4. With the round added that is 1.1, so it is due. A count that has begun anew below
    // the noted round adds nothing.
    const int rounds = player() ? std::max(0, player()->Rounds() - callback.round) : 0;
    return normalized_time(layer) + float(rounds) >= callback.anim_time;
}

bool AnimManager::RegisterAnimCallback(AnimCBObject callback, bool removeOld) {
    // The second test refuses the empty state, which can pass the first without being listed.
    if (!CheckAnimation(callback.anim_name) || !listed(callback.anim_name)) return false;
    std::shared_ptr<Callbacks>& callbacks = mAnimCallBackDic[callback.anim_name];
    if (!callbacks) {
        callbacks = std::make_shared<Callbacks>();
        // The first registration for a name also arms the current clip's callbacks anew, including
        // those that have been called.
        arm_callbacks_of(CurrentAnimName());
    }
    // Emptied in place, not replaced, so that `call_back` can tell by the pointer that it still
    // has the current list.
    if (removeOld) callbacks->clear();
    arm(callbacks->emplace_back(std::move(callback)));
    return true;
}

// Takes out one callback, the first found with that key; others with the same key stay.
void AnimManager::UnRegisterAnimCallback(std::string_view key) {
    for (const auto& [name, callbacks] : mAnimCallBackDic) {
        const auto found = std::ranges::find(*callbacks, key, &AnimCBObject::key);
        if (found == callbacks->end()) continue;
        callbacks->erase(found);
        return;
    }
}

void AnimManager::ClearAllAnimCallBack() { mAnimCallBackDic.clear(); }

void AnimManager::Update() {
    start_late_clips();
    // A callback can destroy the model. This local reference shows it, and nothing of the manager
    // is touched after that.
    const ModelRef model = mEntity;
    for (const auto& [layer, wish] : wishes_) {
        call_back(layer, wish);
        if (!model) return;
    }
}

void AnimManager::call_back(int layer, const Wish& wish) {
    const std::string& playing = wish.clip.AnimationName;
    const std::shared_ptr<Callbacks> callbacks = callbacks_of(playing);
    if (!callbacks) return;
    const ModelRef model = mEntity;
    // A callback may take any of them out.
    for (std::size_t left = callbacks->size(); (left = std::min(left, callbacks->size())) > 0;) {
        // From the back, so that erasing moves only entries already seen. The index is cut to the
        // size each time: if the callback at index 4 leaves two entries, index 1 is next.
        AnimCBObject& due = (*callbacks)[--left];
        if (!is_due(due, layer, wish)) continue;
        // Set before the call, so that it comes once per play. A looping callback stays listed and
        // comes again when it is armed anew.
        due.have_already_called = true;
        // Copied, because erasing the entry ends `due` before the call.
        const engine::LuaFunction function = due.lua_callback;
        if (!function || due.anim_mode != AnimCBMode::AnimCBLoop) {
            callbacks->erase(callbacks->begin() + static_cast<std::ptrdiff_t>(left));
        }
        function.call();
        // `playing` refers to the wish itself. A callback that starts another clip on this layer
        // changes the name, and the rest of the old clip's callbacks are left alone; clearing the
        // dictionary ends the loop too.
        if (!model || callbacks_of(playing) != callbacks) return;
    }
}

}  // namespace client
