/*
 * Registers the model code's types with `engine::Classes`, in one function and without any state
 * of its own. The includes serve that function: they declare the types that stand as template
 * arguments in it, so a type added to a call needs its header here too.
 */
#include "model/classes.h"

#include "engine/object/class_info.h"
#include "model/anim/gpu_skinning_player_component.h"
#include "model/avatar/avatar_manager.h"
#include "model/avatar/avatar_reflection_cam_helper.h"
#include "model/avatar/model_rotate_help.h"
#include "model/avatar/my_avatar.h"
#include "model/avatar/projection_self_shadow_map.h"
#include "model/fx_stick_mode.h"
#include "model/model_data.h"
#include "model/model_data_manager.h"
#include "model/spawn/mesh_holder.h"
#include "model/spawn/visual_property_info.h"
#include "model/springbone/head_look_controller.h"
#include "model/springbone/spring_bone_controller.h"
#include "model/springbone/spring_bone_info.h"
#include "model/springbone/spring_bone_template_asset.h"

namespace client {

void add_model_classes() {
    // To C++ `ModelDataManager` and `Singleton<ModelDataManager>` are two different types, so
    // naming one doesn't bring in the other. `AvatarManager` stands twice in the last call for the
    // same reason.
    engine::Classes::add<FxStickMode, ModelData, ModelDataManager, Singleton<ModelDataManager>>();
    engine::Classes::add<GPUSkinningAnimation, GPUSkinningPlayerComponent, GPUSkinningPlayerJoint,
                         MeshHolder, VisualPropertyInfo>();
    engine::Classes::add<HeadLookController, SpBoneCapsuleCollision, SpBoneSphereCollision,
                         SpringBone, SpringBoneController, SpringBoneControllerInfo, SpringBoneInfo,
                         SpringBoneTemplateAsset>();
    engine::Classes::add<AvatarManager, AvatarReflectionCamHelper, ModelRotateHelp, MyAvatar,
                         ProjectionSelfShadowMap, Singleton<AvatarManager>>();
}

}  // namespace client
