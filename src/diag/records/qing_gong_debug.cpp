/*
 * Describes the component by its base alone; the point lists aren't named.
 */
#include "diag/records/qing_gong_debug.h"

#include "engine/object/describe.h"

namespace client {

void QingGongDebug::describe(engine::Describe<QingGongDebug>& c) { c.base<engine::Component>(); }

}  // namespace client
