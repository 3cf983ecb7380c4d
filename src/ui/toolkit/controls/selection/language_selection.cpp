/*
 * Fills a popup list with the known languages and passes what is chosen there on to Localization.
 */
#include "ui/toolkit/controls/selection/language_selection.h"

#include "engine/object/describe.h"
#include "engine/scene/scene_object.h"
#include "ui/toolkit/controls/selection/ui_popup_list.h"
#include "ui/toolkit/localization/localization.h"

namespace client {

// Refresh comes first so that its set_value, which fires onChange, doesn't yet reach
// SwitchLanguage. A later Refresh does reach it, with the language that is already current.
void LanguageSelection::start() {
    Refresh();
    if (auto* const list = object().component<UIPopupList>())
        EventDelegate::Add(list->onChange, {this, "SwitchLanguage"});
}

void LanguageSelection::Refresh() {
    const std::vector<std::string> languages = Localization::knownLanguages();
    auto* const list = object().component<UIPopupList>();
    // Without any known languages the list keeps the items it has.
    if (!list || languages.empty()) return;
    list->Clear();
    list->items = languages;
    list->set_value(Localization::language());
}

void LanguageSelection::SwitchLanguage() {
    if (const auto* list = object().component<UIPopupList>())
        Localization::set_language(std::string(list->value()));
}

void LanguageSelection::describe(engine::Describe<LanguageSelection>& c) {
    c.base<Component>()
        .operation<&LanguageSelection::Refresh>("Refresh")
        .handler<&LanguageSelection::SwitchLanguage>("SwitchLanguage");
}

}  // namespace client
