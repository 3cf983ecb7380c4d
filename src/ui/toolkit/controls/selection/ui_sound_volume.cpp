/*
 * Shows the sound volume on the slider when it awakes, and writes the slider's value back on each
 * later change.
 */
#include "ui/toolkit/controls/selection/ui_sound_volume.h"

#include "engine/object/describe.h"
#include "ui/toolkit/controls/bars/ui_progress_bar.h"
#include "ui/toolkit/tools/wdgt_tools.h"

namespace client {

void UISoundVolume::awake() {
    auto* const slider = object().component<UIProgressBar>();
    if (!slider) return;
    // The volume is set before the delegate is added, so this first write doesn't come back
    // through `OnChange`.
    slider->set_value(WDGTTools::soundVolume());
    EventDelegate::Add(slider->onChange, {this, "OnChange"});
}

void UISoundVolume::OnChange() {
    if (auto* slider = object().component<UIProgressBar>())
        WDGTTools::set_soundVolume(slider->value());
}

void UISoundVolume::describe(engine::Describe<UISoundVolume>& c) {
    c.base<Component>().handler<&UISoundVolume::OnChange>("OnChange");
}

}  // namespace client
