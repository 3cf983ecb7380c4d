// `UIPlayTween`: on its trigger, plays the tweens of one group on an object. The trigger's false
// state (hover out, release, deselect, toggle off) plays them the other way.
//
// When the last of them has finished it runs `onFinished`, sends `callWhenFinished`, and then
// switches the object off if `disableWhenFinished` names the way that they went.
#pragma once

#include <string>
#include <vector>

#include "ui/toolkit/controls/feedback/animation_or_tween.h"
#include "ui/toolkit/input/event_delegate.h"

namespace client {

class UITweener;

class UIPlayTween : public TriggeredControl {
public:
    using Trigger = AnimationOrTween::Trigger;
    using Direction = AnimationOrTween::Direction;
    using EnableCondition = AnimationOrTween::EnableCondition;
    using DisableCondition = AnimationOrTween::DisableCondition;

    static inline Ref<UIPlayTween> current;  // whose `onFinished` is running

    Ref<SceneObject> tweenTarget;  // its own object, unless set
    int tweenGroup = 0;
    bool includeChildren = false;
    Trigger trigger = Trigger::OnClick;
    Direction playDirection = Direction::Forward;
    bool resetOnPlay = false;      // each begins anew
    bool resetIfDisabled = false;  // those do that aren't running
    EnableCondition ifDisabledOnPlay = EnableCondition::DoNothing;
    DisableCondition disableWhenFinished = DisableCondition::DoNotDisable;

    EventDelegate::List onFinished;
    Ref<SceneObject> eventReceiver;
    std::string callWhenFinished;

    void Play(bool forward);

    void enable() override { follow_toggle(true); }
    void disable() override { follow_toggle(false); }

    static void describe(engine::Describe<UIPlayTween>& c);

private:
    void react(Event event, bool state) override;
    void OnTweenFinished();
    SceneObject& target() const;

    std::vector<Ref<UITweener>> playing_;
};

}  // namespace client
