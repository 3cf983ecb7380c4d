#include "diag/classes.h"

#include "diag/checks/classes.h"
#include "diag/profilers/classes.h"
#include "diag/records/classes.h"
#include "diag/stats/classes.h"

namespace client {

void add_diag_classes() {
    add_profiler_classes();
    add_check_classes();
    add_record_classes();
    add_stats_classes();
}

}  // namespace client
