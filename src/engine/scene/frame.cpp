#include "engine/scene/frame.h"

#include "engine/application/input.h"
#include "engine/application/log.h"
#include "engine/application/time.h"
#include "engine/scene/routine.h"
#include "engine/scene/step_list.h"

namespace engine {

void Frame::run() {
    Time::next_frame();
    deliver_log_messages();
    events();
    Input::next_frame();

    while (Time::next_fixed_step()) {
        Steps::starts.run_starts();
        Steps::fixed_updates.run<&Component::fixed_update>();
        physics();
    }
    Steps::starts.run_starts();
    Steps::updates.run<&Component::update>();
    Routines::run_frame();
    animation();
    Steps::starts.run_starts();
    Steps::late_updates.run<&Component::late_update>();
    Steps::starts.run_starts();
    cameras();
    overlay();
    Routines::run_end_of_frame();
    Objects::end_frame();
}

}  // namespace engine
