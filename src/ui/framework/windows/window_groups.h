// `WindowGroups`: makes windows that were opened together show in one frame.
//
// A group gathers until each of its windows has its layout and what its opening named. Then all
// their widgets ask for their pictures, and the group counts: each reports once, when its picture
// has come or is known to be missing, or when it is cleared. At 0 the windows show.
//
// Scripts run within `CheckWindowGroup` and `leave`, and may open and close any window.
#pragma once

#include <map>
#include <memory>
#include <vector>

#include "ui/framework/windows/static_window.h"

namespace client {

class WindowGroups {
public:
    using Window = std::shared_ptr<StaticWindow>;

    // The newest group, if that still gathers and its last window is younger than `limit` seconds.
    // Otherwise a new one.
    void join(const Window& window, float limit);
    void leave(const Window& window);  // the others go on without it

    void CheckWindowGroup(int group);  // a window of it may have become ready
    void CheckWindowOpen(int group);   // one report
    void show_all();                   // those that are counting, without their reports

private:
    struct Counting {
        std::vector<Window> windows;
        int count;
    };

    void show(std::map<int, Counting>::iterator group);

    std::map<int, std::vector<Window>> gathering_;
    std::map<int, Counting> counting_;
    int WindowGroupKey = 0;  // of the newest
};

}  // namespace client
