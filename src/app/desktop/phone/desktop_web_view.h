// `DesktopWebView`: the desktop embeds no page. It requests it for its real status or error;
// showing it opens the player's browser, and then it asks to be closed. So no messages come, and a
// link that works only once is used up before the player sees it.
#pragma once

#include <memory>

#include "platform/services/host_web_view.h"

namespace client {

class DesktopWebView : public HostWebView, public std::enable_shared_from_this<DesktopWebView> {
public:
    static constexpr int kNoAnswer = -1;  // the code of every failure

    // The browser has a window and a cache of its own.
    void set_frame(engine::Rect) override {}
    void clear_cache() override {}

    void load(const std::string& url) override;  // "http" or "https"
    void show() override;

private:
    std::string url_;
};

}  // namespace client
