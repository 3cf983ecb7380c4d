#include "render/classes.h"

#include "engine/object/describe.h"
#include "render/hard_ware_quality.h"

namespace client {

void add_render_classes() { engine::Classes::add<HardWareQuality>(); }

}  // namespace client
