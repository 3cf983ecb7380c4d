/*
 * Keeps the objects of models below a few lasting root objects and prints what stands under two of
 * them. Every access goes through `root`, which makes the object when there is none and stores a
 * reference to its transform. Objects in use only change their parent; those that wait go through
 * `park`, which also switches them off and moves them away.
 */
#include "model/model_hierarchy_manager.h"

#include "core/log/vlog.h"
#include "engine/animation/animation.h"
#include "engine/graphics/meshes/skinned_mesh_renderer.h"
#include "engine/scene/scene_object.h"

namespace client {

using engine::SceneObject;

ModelHierarchyManager::ModelHierarchyManager() {
    // The returned references can be dropped here, since `root` has stored each one.
    for (int which = 0; which < kRootCount; ++which) root(Root(which));
}

ModelHierarchyManager::~ModelHierarchyManager() = default;

engine::Transform& ModelHierarchyManager::root(Root which) {
    // In the order of the enum `Root`, whose value is the index: a new root needs its name at the
    // same place.
    constexpr const char* kNames[kRootCount] = {"ModelInstanceRoot", "ModelInstancePool",
                                                "BoneTemplatePool", "ModelTemplatePool",
                                                "TempSceneObjectRoot"};
    if (!roots_[which]) {
        SceneObject* const object = SceneObject::create(kNames[which]);
        object->keep_across_scenes();
        roots_[which] = &object->transform();
    }
    return *roots_[which];
}

void ModelHierarchyManager::AddToInstanceRoot(SceneObject* object) {
    if (object) object->transform().set_parent(&root(kInstances));
}

void ModelHierarchyManager::AddtoTempSceneObjectRoot(SceneObject* object) {
    if (object) object->transform().set_parent(&root(kTemporary));
}

// With its local pose: a rider must not take its mount's scale along.
void ModelHierarchyManager::park(SceneObject* object, Root which) {
    if (!object) return;
    // Switched off before it moves, so that it never stands active below a pool's root.
    object->set_active(false);
    object->transform().set_parent(&root(which), false);
    // Counted from the new root. Nothing here remembers the old position, so whoever takes the
    // object out has to set one, as `TryGetCacheBone` does for its copy.
    object->transform().set_local_position(engine::Vector3(-10000));
}

void ModelHierarchyManager::GetModelRootNodeAllInfo() {
    dump(kInstances, "---------------ModelRootNode All Info ----------------");
}

void ModelHierarchyManager::GetModelTemplatePoolNodeAllInfo() {
    dump(kTemplates, "-----------ModelTemplatePoolNode All Info ------------");
}

void ModelHierarchyManager::dump(Root which, const char* title) {
    constexpr const char* kRule = "------------------------------------------------------";
    for (const char* line :
         {kRule, title, kRule,
          "modelName    meshRenderExist    skinnedMeshRenderExist    matExist    "
          "animationExits"}) {
        VLog::LogDebug(line);
    }
    for (const engine::Transform* child : root(which).children()) {
        const SceneObject& object = child->object();
        const auto* const mesh = object.component<engine::MeshRenderer>();
        const auto* const skin = object.component<engine::SkinnedMeshRenderer>();
        // Either renderer's material is enough for the fourth column.
        VLog::LogDebug("{0, 20}  {1,8}    {2,8}  {3,8}   {4,8}", object.name(), mesh != nullptr,
                       skin != nullptr,
                       (mesh && mesh->shared_material()) || (skin && skin->shared_material()),
                       object.component<engine::Animation>() != nullptr);
    }
}

}  // namespace client
