/*
 * Passes hover, selection and toggle changes on to `hear`, each as its own event. Selection by
 * controller also counts as hovering.
 */
#include "ui/toolkit/controls/triggered_control.h"

#include "engine/scene/scene_object.h"
#include "ui/toolkit/controls/selection/ui_toggle.h"
#include "ui/toolkit/input/ui_camera.h"

namespace client {

using Scheme = UICamera::ControlScheme;

bool TriggeredControl::highlighted() const {
    return UICamera::currentScheme() != Scheme::Touch && UICamera::IsHighlighted(&object());
}

void TriggeredControl::enable() {
    if (highlight_ == Highlight::kHovers && mStarted && highlighted()) hear<Event::kHover>(true);
}

void TriggeredControl::OnSelect(bool state) {
    hear<Event::kSelect>(state);
    if (highlight_ != Highlight::kHovers) return;
    const bool by_controller = UICamera::currentScheme() == Scheme::Controller;
    // Remembers a hover that came from the controller. If the mouse has taken over by the time the
    // selection is lost, `by_controller` is false but `hovered` is true, so the hover is still
    // ended.
    const bool hovered = std::exchange(hovered_by_selection_, state && by_controller);
    if (by_controller || (hovered && !state)) hear<Event::kHover>(state);
}

void TriggeredControl::follow_toggle(bool follow) {
    auto* const toggle = object().component<UIToggle>();
    if (!toggle) return;
    // Removed first in either case, so following twice leaves a single entry.
    EventDelegate::Remove(toggle->onChange, {this, "OnToggle"});
    if (follow) EventDelegate::Add(toggle->onChange, {this, "OnToggle"});
}

void TriggeredControl::OnToggle() {
    if (const auto* toggle = object().component<UIToggle>()) hear<Event::kToggle>(toggle->value());
}

}  // namespace client
