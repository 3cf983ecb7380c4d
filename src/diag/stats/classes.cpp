/*
 * Adds five diagnostic classes to the engine's class list in one call; a further one has to join
 * this list.
 */
#include "diag/stats/classes.h"

#include "diag/stats/error_window.h"
#include "diag/stats/performance_module.h"
#include "diag/stats/stat_helper.h"
#include "diag/stats/static_panel.h"
#include "diag/stats/wdgt_debug.h"
#include "engine/object/describe.h"

namespace client {

void add_stats_classes() {
    engine::Classes::add<ErrorWindow, PerformanceModule, StatHelper, StaticPanel, WDGTDebug>();
}

}  // namespace client
