#include "resources/classes.h"

#include "engine/object/describe.h"
#include "resources/async_res_loader.h"
#include "resources/shader_ex_config.h"
#include "resources/shader_manager.h"
#include "resources/skeletal_anim_loader.h"
#include "resources/sync_res_loader.h"

namespace client {

void add_resource_classes() {
    engine::Classes::add<AsyncResLoader, ShaderEXConfig, ShaderManager, Singleton<ShaderManager>,
                         SkeletalAnimLoader, SyncResLoader>();
}

}  // namespace client
