#include "engine/application/application.h"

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
    if (ending_) return;
    ending_ = true;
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
