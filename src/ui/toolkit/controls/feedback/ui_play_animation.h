// `UIPlayAnimation`: on its trigger, plays a clip through `ActiveAnimation`. The trigger's false
// state (hover out, release, deselect, toggle off) plays it the other way.
//
// With a trigger that has both states, hover or press, dragging its object off itself and back
// counts as leaving and coming again.
#pragma once

#include <string>

#include "ui/toolkit/controls/feedback/animation_or_tween.h"
#include "ui/toolkit/input/event_delegate.h"

namespace engine {
class Animation;
class Animator;
}  // namespace engine

namespace client {

class UIPlayAnimation : public TriggeredControl {
public:
    using Trigger = AnimationOrTween::Trigger;
    using Direction = AnimationOrTween::Direction;
    using EnableCondition = AnimationOrTween::EnableCondition;
    using DisableCondition = AnimationOrTween::DisableCondition;

    static inline Ref<UIPlayAnimation> current;  // whose `onFinished` is running

    // The animator goes first. Without either, the first on or below its object is taken.
    Ref<engine::Animation> target;
    Ref<engine::Animator> animator;
    std::string clipName;
    Trigger trigger = Trigger::OnClick;
    Direction playDirection = Direction::Forward;
    bool resetOnPlay = false;     // it begins anew
    bool clearSelection = false;  // if its object is the selected one
    bool dragHighlight = false;   // other objects that are dragged over it count too
    EnableCondition ifDisabledOnPlay = EnableCondition::DoNothing;
    DisableCondition disableWhenFinished = DisableCondition::DoNotDisable;
    EventDelegate::List onFinished;

    UIPlayAnimation() : TriggeredControl(Highlight::kHovers) {}

    void Play(bool forward);
    void PlayForward() { Play(true); }
    void PlayReverse() { Play(false); }

    void enable() override;
    void start() override;
    void disable() override { follow_toggle(false); }

    static void describe(engine::Describe<UIPlayAnimation>& c);

private:
    void react(Event event, bool state) override;
    void find_player();
    bool has_both_states() const;
    void OnDrop(SceneObject* dropped);
    void OnAnimationFinished();
};

}  // namespace client
