/*
 * Plays the clip when an event matches the trigger, when the component is enabled or disabled, or
 * when `Play` is called. These ways meet in `sound`, which checks for a disabled button. Hover and
 * press states are remembered so that a repeated "true" event doesn't sound twice.
 */
#include "ui/toolkit/controls/feedback/ui_play_sound.h"

#include "engine/audio/audio_clip.h"
#include "engine/object/describe.h"
#include "ui/toolkit/input/ui_button.h"
#include "ui/toolkit/tools/wdgt_tools.h"

namespace client {

void UIPlaySound::Play() {
    // Checked here and not in `sound`, because `disable` calls `sound` too, and a clip for
    // `OnDisable` must be heard although the component is going off.
    if (enabled()) sound();
}

void UIPlaySound::sound() {
    const auto* const button = object().component<UIButton>();
    // An object without a `UIButton` is not held back.
    if (!button || button->isEnabled()) WDGTTools::PlaySound(audioClip.get(), volume, pitch);
}

void UIPlaySound::enable() {
    TriggeredControl::enable();
    if (trigger == Trigger::OnEnable) sound();
}

void UIPlaySound::disable() {
    // Forgotten so that the first hover or press after it is enabled again counts as new.
    hovered_ = pressed_ = false;
    if (trigger == Trigger::OnDisable) sound();
}

void UIPlaySound::react(Event event, bool state) {
    // In the order of the first five `Trigger` values: `OnMouseOut` is 2 and finds hover false at
    // index 2. `Custom`, `OnEnable` and `OnDisable` have no cue, as no input event sets them off.
    static constexpr Cue kCues[]{{Event::kClick},
                                 {Event::kHover, true},
                                 {Event::kHover, false},
                                 {Event::kPress, true},
                                 {Event::kPress, false}};
    // The exchange stores the new state and yields the old one, so only true after true is
    // dropped. Hover true, true, false gives one `OnMouseOver` and one `OnMouseOut`. It runs
    // whatever the trigger is, which keeps the flag right if `trigger` is changed later.
    if (event == Event::kHover && std::exchange(hovered_, state) && state) return;
    if (event == Event::kPress && std::exchange(pressed_, state) && state) return;
    if (triggers(kCues, trigger, event, state)) sound();
}

void UIPlaySound::describe(engine::Describe<UIPlaySound>& c) {
    using S = UIPlaySound;
    describe_events(c)
        .enumeration<Trigger>("Trigger", {{"OnClick", Trigger::OnClick},
                                          {"OnMouseOver", Trigger::OnMouseOver},
                                          {"OnMouseOut", Trigger::OnMouseOut},
                                          {"OnPress", Trigger::OnPress},
                                          {"OnRelease", Trigger::OnRelease},
                                          {"Custom", Trigger::Custom},
                                          {"OnEnable", Trigger::OnEnable},
                                          {"OnDisable", Trigger::OnDisable}})
        .stored<&S::audioClip>("audioClip")
        .stored<&S::trigger>("trigger")
        .stored<&S::volume>("volume")
        .stored<&S::pitch>("pitch")
        .property<&S::audioClip>("audioClip")
        .property<&S::trigger>("trigger")
        .property<&S::volume>("volume")
        .property<&S::pitch>("pitch")
        .operation<&S::Play>("Play");
}

}  // namespace client
