/*
 * Describes the mark to the engine as a component without fields.
 */
#include "scene/weather/rain/rain_occluder.h"

#include "engine/object/describe.h"

namespace client {

void RainOccluder::describe(engine::Describe<RainOccluder>& c) { c.base<Component>(); }

}  // namespace client
