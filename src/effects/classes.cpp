#include "effects/classes.h"

#include "effects/attached_fx.h"
#include "effects/manager/fx_manager.h"
#include "effects/pool_manager.h"
#include "effects/props/classes.h"
#include "effects/scene_fx.h"
#include "effects/story/classes.h"
#include "engine/object/class_info.h"

namespace client {

void add_effect_classes() {
    add_prop_classes();
    add_story_classes();
    engine::Classes::add<AttachedFX, AttachFxBuildInfo, SceneFx, SceneFxBuildInfo>();
    engine::Classes::add<CSceneFxManager, Singleton<CSceneFxManager>, FxManager,
                         Singleton<FxManager>, PoolManager, Singleton<PoolManager>>();
}

}  // namespace client
