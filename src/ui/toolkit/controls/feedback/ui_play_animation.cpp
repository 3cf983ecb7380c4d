/*
 * Maps trigger events to a direction and hands the clip to `ActiveAnimation`, which does the
 * playing. `react` filters events, with drags handled apart from the cue table, and passes their
 * state to `Play` as forward or not. `Play` finds the player, settles the direction and hooks
 * `OnAnimationFinished` to the end of the clip, from where `onFinished` is run. Other code can run
 * in the middle of `Play`, so it checks that this component still exists.
 */
#include "ui/toolkit/controls/feedback/ui_play_animation.h"

#include "engine/animation/animation.h"
#include "engine/animation/animator.h"
#include "engine/object/describe.h"
#include "ui/toolkit/controls/feedback/active_animation.h"
#include "ui/toolkit/controls/notifications.h"
#include "ui/toolkit/input/ui_camera.h"

namespace client {

void UIPlayAnimation::enable() {
    follow_toggle(true);
    TriggeredControl::enable();
}

void UIPlayAnimation::start() {
    TriggeredControl::start();
    find_player();
    if (animator) animator->set_enabled(false);  // or its first state would play unasked
}

// One that is set, of either kind, stops both searches, so an animator below never displaces a
// chosen `target`. `Play` calls this again, as it may come before `start`.
void UIPlayAnimation::find_player() {
    if (!target && !animator) animator = object().component_in_children<engine::Animator>(true);
    if (!target && !animator) target = object().component_in_children<engine::Animation>(true);
}

// The one-sided triggers, such as `OnHoverTrue`, are left out: a drag in and out needs a state to
// play forward and one to play back.
bool UIPlayAnimation::has_both_states() const {
    return trigger == Trigger::OnHover || trigger == Trigger::OnPress;
}

void UIPlayAnimation::react(Event event, bool state) {
    if (event == Event::kDragOver) {
        const auto& touch = UICamera::currentTouch;
        // Dragging the object itself counts even without `dragHighlight`, which only lets in other
        // objects.
        const bool itself = touch && touch->dragged.get() == &object();
        if (has_both_states() && (itself || dragHighlight)) Play(state);
    } else if (triggers(AnimationOrTween::kCues, trigger, event, state)) {
        Play(state);
    }
}

void UIPlayAnimation::OnDrop(SceneObject* dropped) {
    // The drop ends a drag that had counted as a hover, so the clip is played back. An object
    // dropped on itself is passed over.
    if (active() && has_both_states() && dragHighlight && dropped != &object()) Play(false);
}

void UIPlayAnimation::Play(bool forward) {
    const Ref<UIPlayAnimation> alive = this;
    if (clearSelection && UICamera::selectedObject() == &object()) {
        UICamera::set_selectedObject(nullptr);
        // Deselecting may run handlers that destroy this component.
        if (!alive) return;
    }
    find_player();
    engine::ClipPlayer* player = animator.get();
    if (!player) player = target.get();
    // `Toggle` disregards `forward`. Otherwise `Reverse` swaps the two: with it, `forward` true
    // gives true != true, so `Reverse`, and `forward` false gives `Forward`.
    const Direction direction = playDirection == Direction::Toggle ? Direction::Toggle
                                : forward != (playDirection == Direction::Reverse)
                                    ? Direction::Forward
                                    : Direction::Reverse;
    ActiveAnimation* const playing =
        ActiveAnimation::Play(player, clipName, direction, ifDisabledOnPlay, disableWhenFinished);
    if (!playing || !alive) return;
    // Has to follow `ActiveAnimation::Play`, because `Reset` goes by the direction under way: to
    // share 0 when forward, to share 1 when in reverse.
    if (resetOnPlay) playing->Reset();
    EventDelegate::Add(playing->onFinished, {this, "OnAnimationFinished"}, true);
}

void UIPlayAnimation::OnAnimationFinished() {
    const AsCurrent notifying(current, this);
    EventDelegate::Execute(onFinished);
}

void UIPlayAnimation::describe(engine::Describe<UIPlayAnimation>& c) {
    using P = UIPlayAnimation;
    describe_events(c)
        .stored<&P::dragHighlight>("dragHighlight")
        .property<&P::current>("current")
        .operation<&P::Play>("Play", "forward")
        .operation<&P::PlayForward>("PlayForward")
        .operation<&P::PlayReverse>("PlayReverse")
        .handler<&P::OnDrop>("OnDrop")
        .handler<&P::OnAnimationFinished>("OnAnimationFinished");
    c.setting<&P::target>("target")
        .setting<&P::animator>("animator")
        .setting<&P::clipName>("clipName")
        .setting<&P::trigger>("trigger")
        .setting<&P::playDirection>("playDirection")
        .setting<&P::resetOnPlay>("resetOnPlay")
        .setting<&P::clearSelection>("clearSelection")
        .setting<&P::ifDisabledOnPlay>("ifDisabledOnPlay")
        .setting<&P::disableWhenFinished>("disableWhenFinished")
        .setting<&P::onFinished>("onFinished");
}

}  // namespace client
