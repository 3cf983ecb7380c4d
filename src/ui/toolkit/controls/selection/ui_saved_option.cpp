/*
 * Links a control's change notifications to the preferences. `hook` looks for a list, a toggle, a
 * slider and then toggles below, in that order, and pairs the delegate lists it finds with the
 * save method that suits them. Enabling and disabling both go through `hook`, so the same pairing
 * that was added is taken off again. `restore` and the save methods test for the controls in the
 * same order or by the same type, and all of them share `key()`.
 */
#include "ui/toolkit/controls/selection/ui_saved_option.h"

#include "engine/application/preferences.h"
#include "engine/object/describe.h"
#include "engine/scene/scene_object.h"
#include "ui/toolkit/controls/bars/ui_progress_bar.h"
#include "ui/toolkit/controls/selection/ui_popup_list.h"
#include "ui/toolkit/controls/selection/ui_toggle.h"

namespace client {

using engine::Preferences;

static constexpr const char* kSaveChoice = "SaveChoice";

std::pair<std::vector<EventDelegate::List*>, EventDelegate> UISavedOption::hook() {
    if (auto* list = object().component<UIPopupList>())
        return {{&list->onChange}, {this, "SaveSelection"}};
    if (auto* toggle = object().component<UIToggle>())
        return {{&toggle->onChange}, {this, "SaveState"}};
    if (auto* slider = object().component<UIProgressBar>())
        return {{&slider->onChange}, {this, "SaveProgress"}};
    std::vector<EventDelegate::List*> changes;
    for (UIToggle* toggle : object().components_in_children<UIToggle>(true)) {
        changes.push_back(&toggle->onChange);
    }
    return {changes, {this, kSaveChoice}};
}

void UISavedOption::enable() {
    const auto [changes, save] = hook();
    // Saving is hooked up before the restore, so a list that is told of its restored text writes
    // the same text back.
    for (EventDelegate::List* delegates : changes) EventDelegate::Add(*delegates, save);
    if (Preferences::has(key())) restore();
}

void UISavedOption::restore() {
    const std::string text = Preferences::text(key());
    if (auto* list = object().component<UIPopupList>()) {
        if (!text.empty()) list->set_value(text);
    } else if (auto* toggle = object().component<UIToggle>()) {
        // `SaveState` writes 1 or 0; here any number other than 0 means on.
        toggle->set_value(Preferences::number(key(), toggle->value()) != 0);
    } else if (auto* slider = object().component<UIProgressBar>()) {
        slider->set_value(float(Preferences::number(key(), slider->value())));
    } else {
        const auto found = object().components_in_children<UIToggle>(true);
        // A name that no toggle below bears ends it here; otherwise the loop would ask each of
        // them to go off.
        if (std::ranges::find(found, text, &UIToggle::name) == found.end()) return;
        // Setting one runs its notifications, which may destroy others, hence the copied
        // references and the test of each. With "B" stored and toggles A, B and C, only B is set
        // to true.
        for (const Ref<UIToggle>& one : std::vector<Ref<UIToggle>>(found.begin(), found.end())) {
            if (one) one->set_value(one->name() == text);
        }
    }
}

void UISavedOption::disable() {
    const auto [changes, save] = hook();
    for (EventDelegate::List* delegates : changes) EventDelegate::Remove(*delegates, save);
    if (save.methodName() == kSaveChoice) SaveChoice();  // some toggles may have come later
}

void UISavedOption::SaveChoice() {
    // The first one that is on gives the name. With none on nothing is written, so the old name
    // stays: this happens midway through a group's change, when the old toggle tells that it is
    // off before the new one is on.
    for (const UIToggle* toggle : object().components_in_children<UIToggle>(true)) {
        if (toggle->value()) return Preferences::set_text(key(), toggle->name());
    }
}

void UISavedOption::SaveSelection() {
    if (auto* list = object().component<UIPopupList>()) Preferences::set_text(key(), list->value());
}

void UISavedOption::SaveState() {
    if (auto* toggle = object().component<UIToggle>())
        Preferences::set_number(key(), toggle->value() ? 1 : 0);
}

void UISavedOption::SaveProgress() {
    if (auto* slider = object().component<UIProgressBar>())
        Preferences::set_number(key(), slider->value());
}

void UISavedOption::describe(engine::Describe<UISavedOption>& c) {
    using O = UISavedOption;
    c.base<Component>()
        .operation<&O::SaveSelection>("SaveSelection")
        .operation<&O::SaveState>("SaveState")
        .operation<&O::SaveProgress>("SaveProgress")
        .handler<&O::SaveChoice>(kSaveChoice)
        .setting<&O::keyName>("keyName");
}

}  // namespace client
