/*
 * Hands the engine the loader and shader classes of this folder in one call.
 */
#include "resources/classes.h"

#include "engine/object/describe.h"
#include "resources/loading/async_res_loader.h"
#include "resources/loading/skeletal_anim_loader.h"
#include "resources/loading/sync_res_loader.h"
#include "resources/shaders/shader_ex_config.h"
#include "resources/shaders/shader_manager.h"

namespace client {

void add_resource_classes() {
    // Singleton<ShaderManager> stands beside ShaderManager since an instance of a template is a
    // class of its own.
    engine::Classes::add<AsyncResLoader, ShaderEXConfig, ShaderManager, Singleton<ShaderManager>,
                         SkeletalAnimLoader, SyncResLoader>();
}

}  // namespace client
