/*
 * Holds windows back until their whole group can show. `join` puts a window into `gathering_`;
 * `CheckWindowGroup` moves a finished group to `counting_` and starts its fetching;
 * `CheckWindowOpen` counts the reports down, and `show` takes the group out before it reveals the
 * windows.
 */
#include "ui/framework/windows/window_groups.h"

#include <algorithm>

#include "ui/toolkit/bridge/ui_helper.h"

namespace client {

void WindowGroups::join(const Window& window, float limit) {
    const auto newest = gathering_.find(WindowGroupKey);
    const bool in_time =
        newest != gathering_.end() && window->ShowTime - newest->second.back()->ShowTime < limit;
    window->WindowGroup = in_time ? WindowGroupKey : ++WindowGroupKey;
    gathering_[WindowGroupKey].push_back(window);
}

void WindowGroups::leave(const Window& window) {
    const int group = window->WindowGroup;
    if (const auto found = counting_.find(group); found != counting_.end()) {
        std::erase(found->second.windows, window);
        if (found->second.windows.empty()) counting_.erase(found);
    }
    if (const auto found = gathering_.find(group); found != gathering_.end()) {
        std::erase(found->second, window);
        CheckWindowGroup(group);
    }
}

void WindowGroups::CheckWindowGroup(int group) {
    const auto found = gathering_.find(group);
    if (found == gathering_.end()) return;
    // An empty group passes too and is removed just below, so `join` can rely on `back()`.
    if (!std::ranges::all_of(found->second, &StaticWindow::AllResourceReady)) return;
    const std::vector<Window> windows = std::move(gathering_.extract(found).mapped());
    if (windows.empty()) return;

    // The 1 stands for the asking itself: two pictures raise the count to 3, `CheckWindowOpen`
    // below takes it to 2, and their reports bring it to 0. Without it, a picture that answers at
    // once would show the group early.
    counting_[group] = {windows, 1};  // until all have asked
    for (const Window& window : windows) {
        if (!window->LayoutReady) continue;  // closed meanwhile
        if (!UIHelper::openWindowSyn) window->show();
        window->InitWindowResource([this, group] {
            const auto counting = counting_.find(group);
            if (counting != counting_.end()) ++counting->second.count;
        });
    }
    if (UIHelper::openWindowSyn) return CheckWindowOpen(group);
    show_all();
}

void WindowGroups::CheckWindowOpen(int group) {
    const auto found = counting_.find(group);
    if (found != counting_.end() && --found->second.count == 0) show(found);
}

void WindowGroups::show_all() {
    while (!counting_.empty()) show(counting_.begin());
}

void WindowGroups::show(std::map<int, Counting>::iterator group) {
    const auto shown = counting_.extract(group);
    for (const Window& window : shown.mapped().windows) window->show();
}

}  // namespace client
