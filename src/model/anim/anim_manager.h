// `AnimManager`: plays a model's animations by name, on the animator of its object or, for a baked
// one, on its `GPUSkinningPlayer`. It calls scripts back at points of an animation.
//
// It remembers what it was last asked for, also when that couldn't be played, so that a new object
// can go on with it. A clip of a split set is loaded when it is first needed; if it has to be
// downloaded, it is played when it comes, unless its layer was asked for another by then.
//
// Each layer goes on, and calls back, while a clip of another one is current.
//
// Each model has one, and calls `OnInit` whenever it gets an object. Before that nothing is played.
// Only `Update` runs scripts; they may do anything to the model but free its record.
#pragma once

#include <map>
#include <memory>
#include <string>
#include <vector>

#include "engine/lua/values.h"

namespace engine {
class AnimationClip;
class Animator;
}  // namespace engine

namespace client {

class GPUSkinningPlayer;
class GPUSkinningPlayerComponent;
class ModelData;

// Whether a clip loops is up to its state. This only keeps a loop from being started anew.
enum class AnimWrapMode : int { Default = 0, Once = 1, Loop = 2, PingPong = 4, ClampForever = 8 };
enum class EAnimCrossFadeType : int { False, True, Default };  // the last two fade
enum class AnimCBTime : int { AnimStart, AnimEnd };
// The last one is called once each time that its animation is started, the others once.
enum class AnimCBMode : int { AnimCBNone, AnimCBOnce, AnimCBLoop };

struct AnimCBObject {
    std::string anim_name;
    float anim_time = 0;  // normalised
    AnimCBMode anim_mode = AnimCBMode::AnimCBNone;
    engine::LuaFunction lua_callback;
    std::string key;
    bool have_already_called = false;
    int round = 0;  // of a baked loop, in which it began to wait
};

struct AnimationData {
    std::string AnimationName;
    float AnimationSpeed = 1;
    client::AnimWrapMode AnimWrapMode = client::AnimWrapMode::Default;
    bool IsCrossFade = false;
    float StartTime = 0;  // normalised; seconds for a fade
    float FadeTime = 0;
    int layer = 0;
};

class AnimManager {
public:
    void OnInit(ModelData* entity);
    void Reset() { *this = {}; }
    void Update();  // calls the callbacks that are due

    // False only without a model or a name, and for the loop that plays already.
    bool PlayAnimation(std::string name, float speed, float startTime, AnimWrapMode wrapMode,
                       EAnimCrossFadeType fadeType, float fadeTime, int layer);
    bool ChangeAnimation(const AnimationData& next);
    void PlayAnimation(std::string name);  // from its start
    void RestoreCurAnimation() { PlayAnimation(CurrentAnimName()); }
    void SetAnimateCrossFade(std::string_view name, float length);  // it doesn't become current

    void PauseAnimation();
    void ResumeAnimation();
    void SetAnimationSpeed(float speed);

    bool CheckAnimation(std::string_view name);     // whether it can be played now
    float GetAnimateLength(std::string_view name);  // in seconds; else 0
    engine::AnimationClip* GetRawAnimationClip(std::string_view name);
    bool TryLoadAnimAssetBeforePlay(std::string_view name);

    const std::string& CurrentAnimName() const { return mCurAnimData.AnimationName; }
    const std::string& GetCurrenAnimationName() const { return CurrentAnimName(); }
    float GetCurrentAnimationNormalizedTime() const;
    bool IsInPlayingState(std::string_view name) const { return CurrentAnimName() == name; }

    // False when the model has no such clip. For one that has ended on an upper layer it waits for
    // the next play.
    bool RegisterAnimCallback(AnimCBObject callback, bool removeOld);
    void UnRegisterAnimCallback(std::string_view key);
    void ClearAllAnimCallBack();

private:
    using Callbacks = std::vector<AnimCBObject>;
    struct Clip {
        std::string name;
        float length;
    };
    // The last clip that was asked of a layer; without a name there is none.
    struct Wish {
        AnimationData clip;
        std::int64_t frame = -1;  // in which it started

        bool has_started() const { return frame >= 0; }
        bool comes_late() const { return !clip.AnimationName.empty() && !has_started(); }
    };

    GPUSkinningPlayer* player() const;
    const Clip* listed(std::string_view name) const;
    void list(const std::string& name, float length);
    engine::AnimationClip* clip_of_animator(std::string_view name) const;
    void PlayAnimationImpl(const AnimationData& next);
    bool goes_on_with(const AnimationData& next);
    bool lacks_clip(const std::string& name) const;
    void warn_of_unknown(std::string_view name) const;
    void start_late_clips();
    float normalized_time(int layer) const;
    bool has_layer(int layer) const;
    void has_started(const AnimationData& clip);
    std::shared_ptr<Callbacks> callbacks_of(std::string_view name) const;
    void arm_callbacks_of(std::string_view name);
    void arm(AnimCBObject& callback) const;
    bool is_due(const AnimCBObject& callback, int layer, const Wish& wish) const;
    void call_back(int layer, const Wish& wish);
    bool has_ended_above(std::string_view name) const;

    ModelData* mEntity = nullptr;
    // At most one of the two.
    engine::Ref<engine::Animator> mAnimation;
    engine::Ref<GPUSkinningPlayerComponent> mPlayerComponent;

    AnimationData mCurAnimData;
    bool shows_another_ = false;  // it was faded into one that isn't current
    double mNextTry = 0;          // real time
    std::vector<Clip> mClipList;
    std::map<std::string, std::shared_ptr<Callbacks>, std::less<>> mAnimCallBackDic;
    std::map<int, Wish> wishes_;  // by layer; a baked figure has but one
};

}  // namespace client
