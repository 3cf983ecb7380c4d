// `HostWebView`: a web page as the host activity shows it (`HostActivity::make_web_view`). It goes
// from the screen with its end.
//
// Main thread. The host raises the events there too, and none within `load`.
#pragma once

#include <string>

#include "engine/application/event.h"
#include "engine/math.h"

namespace client {

class HostWebView {
public:
    virtual ~HostWebView() = default;

    virtual void set_frame(engine::Rect pixels) = 0;
    virtual void clear_cache() = 0;
    virtual void load(const std::string& url) = 0;
    virtual void show() = 0;

    engine::Event<int, const std::string&> finished;  // the HTTP status and the address
    engine::Event<int, const std::string&> failed;    // the host's code and message
    engine::Event<> should_close;                     // the player is done with it
    engine::Event<const std::string&, const std::string&> message;  // as it came, and its path
};

}  // namespace client
