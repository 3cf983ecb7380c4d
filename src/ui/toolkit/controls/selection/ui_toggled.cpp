/*
 * Makes two lists of things follow the toggle on the same object. `awake` moves the single target
 * of older layouts into one of the lists and adds `Toggle` to the toggle's `onChange`; each
 * notification then sets both lists by the toggle's value. The two overloads of `turn` let one
 * template serve objects and components.
 */
#include "ui/toolkit/controls/selection/ui_toggled.h"

#include "engine/object/describe.h"
#include "ui/toolkit/controls/selection/ui_toggle.h"
#include "ui/toolkit/tools/wdgt_tools.h"

namespace client {
namespace {

void turn(SceneObject* object, bool on) { WDGTTools::SetActive(object, on); }

void turn(engine::Component* component, bool on) {
    if (component) component->set_enabled(on);
}

}  // namespace

template <typename Thing>
void Toggled<Thing>::awake() {
    // Used only if both lists are empty. With `inverse` the target goes to `deactivate`, so it is
    // on while the toggle is off.
    if (target && activate.empty() && deactivate.empty())
        (inverse ? deactivate : activate).push_back(std::exchange(target, nullptr));
    if (auto* const toggle = object().template component<UIToggle>())
        EventDelegate::Add(toggle->onChange, {this, "Toggle"});
}

template <typename Thing>
void Toggled<Thing>::Toggle() {
    const auto* const toggle = object().template component<UIToggle>();
    if (!enabled() || !toggle) return;
    const bool on = toggle->value();
    // Loops over a copy, since switching things can run code that alters the lists.
    for (const Ref<Thing>& thing : std::vector(activate)) turn(thing.get(), on);
    // Runs second, so a thing in both lists ends up as this one says.
    for (const Ref<Thing>& thing : std::vector(deactivate)) turn(thing.get(), !on);
}

template <typename Thing>
template <typename Kind>
void Toggled<Thing>::describe_lists(engine::Describe<Kind>& c) {
    c.template base<Component>()
        .template stored<&Toggled::activate>("activate")
        .template stored<&Toggled::deactivate>("deactivate")
        .template stored<&Toggled::target>("target")
        .template stored<&Toggled::inverse>("inverse")
        .template handler<&Toggled::Toggle>("Toggle");
}

// The member templates are defined here only, and the header declares these two as extern.
template class Toggled<SceneObject>;
template class Toggled<engine::Component>;

void UIToggledObjects::describe(engine::Describe<UIToggledObjects>& c) { describe_lists(c); }
void UIToggledComponents::describe(engine::Describe<UIToggledComponents>& c) { describe_lists(c); }

}  // namespace client
