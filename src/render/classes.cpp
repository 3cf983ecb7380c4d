#include "render/classes.h"

#include "engine/object/describe.h"
#include "render/effects/image_effect_base.h"
#include "render/effects/image_effect_manager.h"
#include "render/hard_ware_quality.h"
#include "render/stack/depth_helper.h"
#include "render/stack/grab_pass_helper.h"
#include "render/stack/hdr_helper.h"
#include "render/stack/light_shaft_param.h"

namespace client {

void add_render_classes() {
    engine::Classes::add<HardWareQuality>();
    engine::Classes::add<ImageEffectBase, ImageEffectManager>();
    engine::Classes::add<DepthHelper, GrabPassHelper, HDRHelper, MyLightShaftsSettings>();
}

}  // namespace client
