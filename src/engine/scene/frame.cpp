/*
 * Drives one frame by calling the hooks of other folders and the step lists in a fixed order,
 * closing a profiler phase after each stretch. Start steps are run again ahead of each group,
 * because the work before it may have made new components.
 */
#include "engine/scene/frame.h"

#include "engine/application/input.h"
#include "engine/application/log.h"
#include "engine/application/profiler.h"
#include "engine/application/time.h"
#include "engine/scene/routine.h"
#include "engine/scene/step_list.h"

namespace engine {

void Frame::run() {
    Time::next_frame();
    Profiler::end_phase(Profiler::kBetween);
    deliver_log_messages();
    events();
    Input::next_frame();
    input();
    Profiler::end_phase(Profiler::kEvents);

    while (Time::next_fixed_step()) {
        // Inside the loop, so that with two fixed steps due, a component made during the first is
        // started before the second. With none due, the call after the loop does it.
        Steps::starts.run_starts();
        Steps::fixed_updates.run<&Component::fixed_update>();
        physics();
    }
    Profiler::end_phase(Profiler::kFixedSteps);
    Steps::starts.run_starts();
    Steps::updates.run<&Component::update>();
    Routines::run_frame();
    Profiler::end_phase(Profiler::kFrameSteps);
    animation();
    Profiler::end_phase(Profiler::kAnimation);
    Steps::starts.run_starts();
    Steps::late_updates.run<&Component::late_update>();
    Profiler::end_phase(Profiler::kLateSteps);
    Steps::starts.run_starts();
    cameras();
    Profiler::end_phase(Profiler::kCameras);
    overlay();
    Profiler::end_phase(Profiler::kOverlay);
    Routines::run_end_of_frame();
    Objects::end_frame();
    Profiler::end_phase(Profiler::kEnd);
}

}  // namespace engine
