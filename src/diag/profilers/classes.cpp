#include "diag/profilers/classes.h"

#include "diag/profilers/game_perform_test_module.h"
#include "diag/profilers/real_marker.h"
#include "diag/profilers/show_time.h"
#include "diag/profilers/window_marker.h"
#include "engine/content/object_tree.h"
#include "engine/object/describe.h"

namespace client {

void add_profiler_classes() {
    engine::Classes::add<GamePerformTestModule, KeyData, RealMarker, RealMarkerData, RealSingleData,
                         ShowTime, SingleDataPair, UIProfiler, WindowMarker>();
    // It empties a folder, and records the screen.
    engine::keep_out_of_content(engine::class_of<GamePerformTestModule>());
}

}  // namespace client
