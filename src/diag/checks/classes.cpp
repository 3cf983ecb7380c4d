/*
 * Registers seven classes with `engine::Classes` in one call. `CollectDataManager` has no header
 * of its own here: it comes in with that of `CollectEffectDataManager`.
 */
#include "diag/checks/classes.h"

#include "diag/checks/avatar_debug_helper.h"
#include "diag/checks/collect_effect_data_manager.h"
#include "diag/checks/mipmap_visualization.h"
#include "diag/checks/mouse_look.h"
#include "diag/checks/over_draw.h"
#include "diag/checks/view_skeleton.h"
#include "engine/object/describe.h"

namespace client {

void add_check_classes() {
    engine::Classes::add<AvatarDebugHelper, CollectDataManager, CollectEffectDataManager,
                         MipmapVisualization, MouseLook, OverDraw, ViewSkeleton>();
}

}  // namespace client
