// `ActiveAnimation`: plays an `Animation` or an `Animator` forward or backward, in real time, and
// tells when it has arrived.
//
//     ActiveAnimation::Play(door, "open", ActiveAnimation::Direction::Reverse);
//
// `Play` adds it to the animated object, where it stays. It steps the player itself, and leaves
// that switched off, so that the objects stay where the clip has ended. Turned round half-way, it
// goes back from where it is. At the end it disables itself, runs `onFinished`, sends
// `callWhenFinished`, and switches the object off if the disable condition names the way that it
// went.
#pragma once

#include <string>
#include <string_view>

#include "ui/toolkit/controls/feedback/animation_or_tween.h"
#include "ui/toolkit/input/event_delegate.h"

namespace engine {
class ClipPlayer;
}

namespace client {

class ActiveAnimation : public engine::Component {
public:
    using Direction = AnimationOrTween::Direction;
    using EnableCondition = AnimationOrTween::EnableCondition;
    using DisableCondition = AnimationOrTween::DisableCondition;

    static inline Ref<ActiveAnimation> current;  // whose `onFinished` is running

    EventDelegate::List onFinished;
    Ref<SceneObject> eventReceiver;
    std::string callWhenFinished;

    // Without a name: the animation's own clip, or the state that the animator is in. Null when
    // nothing is played: there is no player, or its object is inactive and may not be played so.
    static ActiveAnimation* Play(
        engine::ClipPlayer* player, std::string_view clipName, Direction playDirection,
        EnableCondition enableBeforePlay = EnableCondition::DoNothing,
        DisableCondition disableCondition = DisableCondition::DoNotDisable);

    // To the end and to the start of the way that it goes. The next frame step tells of an end.
    void Finish() { show(mLastDirection == Direction::Forward ? 1 : 0); }
    void Reset() { show(mLastDirection == Direction::Forward ? 0 : 1); }

    void update() override;

    static void describe(engine::Describe<ActiveAnimation>& c);

private:
    void show(float share);
    bool arrived() const;

    Ref<engine::ClipPlayer> player_;
    Direction mLastDirection = Direction::Reverse;  // so the first `Toggle` goes forward
    DisableCondition mDisableDirection = DisableCondition::DoNotDisable;
    bool under_way_ = false;
};

}  // namespace client
