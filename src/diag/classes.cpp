#include "diag/classes.h"

#include "diag/stats/classes.h"

namespace client {

void add_diag_classes() { add_stats_classes(); }

}  // namespace client
