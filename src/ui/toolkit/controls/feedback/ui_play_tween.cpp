/*
 * Starts the tweens of a group together and reports once when they have all ended. `Play` gathers
 * them in `playing_`, and `OnTweenFinished` strikes out one at a time until no living one is left.
 * A new `Play` replaces the list, so tweens that only belonged to the earlier run no longer count.
 * Handlers may call back into this component while it works, which is why it uses copies and
 * checks `playing_` again at the end.
 */
#include "ui/toolkit/controls/feedback/ui_play_tween.h"

#include "engine/object/describe.h"
#include "ui/toolkit/controls/notifications.h"
#include "ui/toolkit/controls/tweens/ui_tweener.h"
#include "ui/toolkit/tools/wdgt_tools.h"

namespace client {

SceneObject& UIPlayTween::target() const { return tweenTarget ? *tweenTarget : object(); }

void UIPlayTween::react(Event event, bool state) {
    if (triggers(AnimationOrTween::kCues, trigger, event, state)) Play(state);
}

void UIPlayTween::Play(bool forward) {
    const Ref<SceneObject> played = &target();
    // `DoNothing` gives up on an inactive object, `EnableThenPlay` switches it on first, and
    // `IgnoreDisabledState` goes on with it inactive.
    if (!played->active()) {
        if (ifDisabledOnPlay == EnableCondition::DoNothing) return;
        if (ifDisabledOnPlay == EnableCondition::EnableThenPlay)
            WDGTTools::SetActive(played.get(), true);
        // Switching the object on may run code that destroys it.
        if (!played) return;
    }
    playing_.clear();
    for (UITweener* tween : includeChildren ? played->components_in_children<UITweener>()
                                            : played->components<UITweener>()) {
        // The list is complete before the first tween starts; otherwise one that ended at once
        // would look like the last.
        if (tween->tweenGroup == tweenGroup) playing_.emplace_back(tween);
    }
    // Goes through a copy, since a tween that ends during the loop changes `playing_`, and its
    // handlers may start another run.
    for (const Ref<UITweener>& tween : std::vector(playing_)) {
        if (!tween) continue;
        // Read before the tween is started, because playing may enable it and hide that it was at
        // rest.
        const bool anew = resetOnPlay || (resetIfDisabled && !tween->enabled());
        // Added before playing, so that an end which comes at once is not missed.
        tween->AddOnFinished({this, "OnTweenFinished"}, true);
        if (playDirection == Direction::Toggle) {
            tween->Toggle();
        } else {
            tween->Play(forward != (playDirection == Direction::Reverse));
        }
        if (anew) tween->ResetToBeginning();
    }
}

void UIPlayTween::OnTweenFinished() {
    const Ref<UITweener> finished = UITweener::current;
    // Nothing erased means that the tween isn't part of the current run, or was already counted.
    if (!finished || std::erase(playing_, finished) == 0) return;
    // Destroyed tweens leave empty references, which must not hold up the end: with three tweens
    // of which one is destroyed, the second finish is the last.
    if (std::ranges::any_of(playing_, [](const auto& tween) { return bool(tween); })) return;
    playing_.clear();

    // Taken before the handlers run, as they may change the setting or turn the tween round.
    // `DisableAfterForward` is 1 and matches a direction of 1; `DoNotDisable` is 0.
    const bool switches_off = int(disableWhenFinished) == finished->direction();
    const Ref<SceneObject> played = &target();
    const AsCurrent notifying(current, this);
    EventDelegate::Execute(onFinished);
    if (eventReceiver && !callWhenFinished.empty())
        eventReceiver->send_message(std::string(callWhenFinished));
    // A handler that has started a new run has filled `playing_` again, and the object must then
    // stay on.
    if (switches_off && playing_.empty()) WDGTTools::SetActive(played.get(), false);
}

void UIPlayTween::describe(engine::Describe<UIPlayTween>& c) {
    using P = UIPlayTween;
    describe_events(c)
        .stored<&P::eventReceiver>("eventReceiver")
        .stored<&P::callWhenFinished>("callWhenFinished")
        .property<&P::current>("current")
        .operation<&P::Play>("Play", "forward")
        .handler<&P::OnTweenFinished>("OnTweenFinished");
    c.setting<&P::tweenTarget>("tweenTarget")
        .setting<&P::tweenGroup>("tweenGroup")
        .setting<&P::trigger>("trigger")
        .setting<&P::playDirection>("playDirection")
        .setting<&P::resetOnPlay>("resetOnPlay")
        .setting<&P::resetIfDisabled>("resetIfDisabled")
        .setting<&P::ifDisabledOnPlay>("ifDisabledOnPlay")
        .setting<&P::disableWhenFinished>("disableWhenFinished")
        .setting<&P::includeChildren>("includeChildren")
        .setting<&P::onFinished>("onFinished");
}

}  // namespace client
