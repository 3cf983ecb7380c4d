/*
 * Lists widgets under the key of a bundle that they lack and has them fetch their picture once it
 * is there. `download` waits for a failed bundle while a living widget is listed, and `serve`
 * empties the list as it calls the widgets.
 */
#include "ui/framework/assets/late_widgets.h"

#include <algorithm>

#include "resources/loading/batch_manager.h"
#include "ui/toolkit/ui_widget.h"

namespace client {

void LateWidgets::add(const std::string& key, UIWidget* widget) {
    if (!widget) return;
    Widgets& widgets = late_[key].widgets;
    if (std::ranges::find(widgets, widget) == widgets.end()) widgets.emplace_back(widget);
}

void LateWidgets::remove(const std::string& key, const UIWidget& widget) {
    const auto late = late_.find(key);
    if (late != late_.end()) std::erase(late->second.widgets, &widget);
}

LateWidgets::Widgets LateWidgets::take(const std::string& key) {
    auto late = late_.extract(key);
    return late ? std::move(late.mapped().widgets) : Widgets();
}

void LateWidgets::serve(const std::string& key) {
    // The list is taken out beforehand, so a widget that fails again joins a new list and doesn't
    // disturb this loop.
    for (const Ref<UIWidget>& widget : take(key)) {
        if (widget) widget->FetchAnew();
    }
}

bool LateWidgets::is_missed(const std::string& key) const {
    const auto late = late_.find(key);
    return late != late_.end() && std::ranges::any_of(late->second.widgets, [](const auto& widget) {
               return widget && !widget->hasBeenDestroyed;
           });
}

void LateWidgets::download(const std::shared_ptr<WWWLoader>& failed, const std::string& key,
                           voidDelegate load) {
    // `is_missed` ensures that the entry exists for `at`. The flag keeps a second failure from
    // starting a second wait.
    if (!is_missed(key) || std::exchange(late_.at(key).downloading, true)) return;
    BatchManager::Instance().when_downloaded(
        {failed}, [this, key] { return is_missed(key); },
        [this, key, load = std::move(load)](bool came) {
            if (!came) {
                late_.erase(key);
            } else if (const auto late = late_.find(key); late != late_.end()) {
                // Cleared before `load`, so that another failure can start a new wait.
                late->second.downloading = false;
                load();
            }
        });
}

}  // namespace client
