// `DesktopNotifications`: the desktop's side of `NoticePush`. They are timers, and end with the
// client. One that is due is shown by notify-send, unless the player is looking at the game. A
// period of 0 means once.
#pragma once

#include <map>
#include <string>

#include "app/desktop/every_frame.h"
#include "core/singleton.h"

namespace client {

class DesktopNotifications : public Singleton<DesktopNotifications> {
public:
    // With the data of the requests. One of the same number is replaced.
    void schedule(const std::string& data);
    void unschedule(const std::string& data);

private:
    struct Notification {
        std::string title, content;
        double due, period;  // seconds
    };
    void step();

    std::map<int, Notification> scheduled_;
    EveryFrame frames_{[this] { step(); }};
};

}  // namespace client
