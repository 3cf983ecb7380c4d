// How a model leaves the world, and its record is made fit for the next.

#include "engine/graphics/meshes/skinned_mesh_renderer.h"
#include "engine/scene/scene_object.h"
#include "model/anim/anim_manager.h"
#include "model/model_data.h"
#include "model/model_data_manager.h"
#include "model/model_effects.h"
#include "model/own_mesh.h"
#include "model/spawn/object_spawn.h"
#include "model/spawn/visual_property_info.h"
#include "model/template_factory_manager.h"
#include "script/lua_script_mgr.h"

namespace client {

using engine::SceneObject;

void ModelData::Destroy(bool cacheInstance) {
    if (!alive()) return;
    const auto kept = shared_from_this();
    const bool registered = ModelDataManager::Instance().find(GetId()) == this;
    end(cacheInstance);
    if (registered) {
        ModelDataManager::Instance().RemoveModelData(GetId());
    } else {
        Reset();
    }
}

// All that can't wait for the reset, which the registry may put off until its tick has ended.
void ModelData::end(bool cacheInstance) {
    life_.stage = Stage::kEnding;
    if (LuaScriptMgr* scripts = LuaScriptMgr::Instance()) scripts->ReleaseLuaObj(this);
    if (effects) effects->end();
    drop_attachments();
    RemoveSceneObject(cacheInstance);
    life_.stage = Stage::kNone;
}

// Whoever still refers to the object finds that it has ended, and not the next model of the look.
void ModelData::RemoveSceneObject(bool cacheInstance) {
    ModelDataManager::Instance().leave_object(mInstance.object_id());
    const bool leaves_a_spare = cacheInstance && IsInstanceObjValid() &&
                                materials_.mCanCacheInstance && !life_.mHaveChangedFashion;
    materials_.copies.end();
    destroy(own_mesh(mInstance.Renderer(), kChangedMeshEnding));
    if (SceneObject* const object = mInstance.UnCast()) {
        object->set_active(false);  // or it would be drawn once more, in its raw looks
        destroy(object);
    }
    if (leaves_a_spare) TemplateFactoryManager::GetInstance().AddInstaceToPool(life_.mTemplateKey);
}

void ModelData::Reset() {
    if (alive()) end(false);
    mAnimationManager->Reset();
    if (spawner()) spawner()->Destroy();
    if (spring_bones_.look) spring_bones_.look->GetSpBoneCtrlInfos().clear();

    effects = nullptr;
    life_ = {};
    placement_ = {};
    materials_ = {};
    attachments_ = {};
    spring_bones_ = {};
}

}  // namespace client
