// How a model leaves the world, and its object and its record are made fit for the next.

#include "engine/animation/animator.h"
#include "engine/graphics/meshes/skinned_mesh_renderer.h"
#include "engine/scene/scene_object.h"
#include "model/anim/anim_manager.h"
#include "model/anim/gpu_skinning_player.h"
#include "model/model_data.h"
#include "model/model_data_manager.h"
#include "model/model_effects.h"
#include "model/own_mesh.h"
#include "model/spawn/object_spawn.h"
#include "model/spawn/visual_property_info.h"
#include "model/template_factory_manager.h"
#include "script/lua_script_mgr.h"

namespace client {
namespace {

using engine::SceneObject;

void take_layers(SceneObject& object, const SceneObject& original) {
    if (object.layer() != original.layer()) object.set_layer(original.layer());
    const auto &children = object.transform().children(), &from = original.transform().children();
    for (std::size_t i = 0; i < children.size() && i < from.size(); ++i) {
        take_layers(children[i]->object(), from[i]->object());
    }
}

}  // namespace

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

void ModelData::RemoveSceneObject(bool cacheInstance) {
    ModelDataManager::Instance().unlink(mInstance.object_id());
    const bool pooled = cacheInstance && IsInstanceObjValid() && materials_.mCanCacheInstance &&
                        !life_.mHaveChangedFashion;
    if (pooled) ResetObject();
    materials_.copies.end();
    destroy(own_mesh(mInstance.Renderer(), kChangedMeshEnding));

    SceneObject* const object = mInstance.UnCast();
    if (!pooled) {
        // Or it would be drawn once more, with the looks that it has just got back.
        if (object) object->set_active(false);
        return destroy(object);
    }
    // In the middle of a change of parts the spawner has another, which ends with it.
    if (spawner()->GetObject() == object) spawner()->ResetObject();
    TemplateFactoryManager::GetInstance().AddInstaceToPool(life_.mTemplateKey, object);
}

void ModelData::ResetObject() {
    SetNormalEffect();
    ResetGPUSkinModelMaterial();
    mInstance.set_LocalRotate(engine::kNoRotation);
    mInstance.set_Scale(placement_.mOriginScale);
    if (engine::Animator* animator = mInstance.ObjAnimation()) animator->restart();
    if (GPUSkinningPlayer* player = gpu_player()) {
        player->SetAnimSpeed(1);
        player->Resume();
    }
    const TemplateFactory* const factory = GetTemplateFactory();
    if (const SceneObject* original = factory ? factory->GetTemplateSceneObject() : nullptr) {
        take_layers(*mInstance.InstanceObject(), *original);
        // The next model's collider and height go by these bounds.
        const auto* const theirs =
            original->component_in_children<engine::SkinnedMeshRenderer>(true);
        if (theirs && skin()) skin()->cull_like(*theirs);
    }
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
