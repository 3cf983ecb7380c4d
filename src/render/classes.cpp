#include "render/classes.h"

#include "engine/object/describe.h"
#include "render/effects/image_effect_base.h"
#include "render/effects/image_effect_manager.h"
#include "render/hard_ware_quality.h"

namespace client {

void add_render_classes() {
    engine::Classes::add<HardWareQuality>();
    engine::Classes::add<ImageEffectBase, ImageEffectManager>();
}

}  // namespace client
