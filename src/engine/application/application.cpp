/*
 * Tells listeners of pauses and of the game's end, and saves the preferences behind them, so that
 * what a listener changes there comes before the save. `quit` and `exit` share `end`, and
 * `ending_` keeps a second `quit` from running it again.
 */
#include "engine/application/application.h"

#include <cstdio>
#include <cstdlib>
#include <utility>

#include "engine/application/awake_time.h"
#include "engine/application/preferences.h"
#include "engine/object/describe.h"

namespace engine {

const Reset Application::reset_{folders, ending_};

void Application::pause(bool to_background) {
    AwakeTime::pause(to_background);
    paused(to_background);
    if (to_background) Preferences::save_changes();
}

void Application::quit() {
    if (!std::exchange(ending_, true)) end();
}

// `ending_` is set first, so a listener that answers with `quit` starts nothing new.
// `std::quick_exit` doesn't flush open streams, hence the flush before it.
void Application::exit(int code) {
    ending_ = true;
    end();
    std::fflush(nullptr);   // what scripts have written
    std::quick_exit(code);  // workers may still use what `std::exit` would destroy
}

void Application::end() {
    quitting();
    Preferences::save_changes();
}

void Application::describe(Describe<Application>& c) {
    c.function<&Application::quit>("Quit")
        .property<[] { return folders.persistent; }>("persistentFolder")
        .property<[] { return folders.packaged; }>("packagedFolder")
        .property<[] { return folders.temporary; }>("temporaryFolder")
        .property<&Application::target_frame_rate>("targetFrameRate")
        .property<&Application::screen_may_sleep>("screenMaySleep");
}

}  // namespace engine
