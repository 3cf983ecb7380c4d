// A model's object: its renderers, its collider and its other components.

#include "core/log/vlog.h"
#include "engine/animation/animator.h"
#include "engine/box.h"
#include "engine/graphics/meshes/skinned_mesh_renderer.h"
#include "engine/object/describe.h"
#include "engine/physics/collider.h"
#include "engine/physics/rigid_body.h"
#include "engine/scene/scene_object.h"
#include "model/anim/gpu_skinning_player_component.h"
#include "model/model_data.h"
#include "model/model_data_manager.h"
#include "model/model_effects.h"
#include "model/spawn/object_spawn.h"

namespace client {
namespace {

using engine::Bounds;
using engine::Renderer;
using engine::SceneObject;
using engine::Vector3;

// The boxes stand on the model's origin.
Bounds box_around_skin(const Bounds& mesh, EntityType type) {
    // Taking extents.y as the centre's height puts the bottom at 0: with extents.y 0.9 the box
    // reaches from 0 to 1.8, wherever the mesh's own centre lies. Other types than items and
    // weapons get three quarters of the width, so 0.4 becomes 0.3.
    const bool thing = type == EntityType::Item || type == EntityType::Weapon;
    return {{mesh.center.x, mesh.extents.y, mesh.center.z},
            mesh.extents * Vector3(thing ? 1 : 0.75f, 1, 1)};
}

// A dummy with a half height of 0.5 or less gets a box of 2 by 2 by 2, centred at height 1. A
// taller one keeps its extents. Both stand centred on the origin in x and z.
Bounds box_around_dummy(const Bounds& shown) {
    const Vector3 extents = shown.extents.y <= 0.5f ? Vector3(1) : shown.extents;
    return {{0, extents.y, 0}, extents};
}

Bounds box_around_meshes(Instance& model) {
    engine::Extent all;
    for (const auto& renderer : model.MeshRenders()) {
        if (renderer) all.add(renderer->bounds());
    }
    // Without a usable renderer there is no centre to convert, so a default box is returned.
    if (all.empty()) return {};
    return {model.GetTransform()->point_to_local(all.bounds().center), all.bounds().extents};
}

}  // namespace

engine::Transform* ModelData::real_transform() const {
    return IsInstanceObjValid() ? GetTransform() : nullptr;
}

// Guard for calls that need the object. It logs the name of the operation, so callers can simply
// return.
bool ModelData::has_object_for(std::string_view operation) const {
    if (IsInstanceObjValid()) return true;
    VLog::LogWarning("{0}: Invalid InstanceObj, sceneKey = {1}", operation, GetSceneKey());
    return false;
}

// Null means either no valid object or no skinned renderer. The material code uses it as its test
// for a skinned model.
engine::SkinnedMeshRenderer* ModelData::skin() {
    return IsInstanceObjValid() ? mInstance.Renderer() : nullptr;
}

// A component that is present but not valid counts as no player, so callers take the path of an
// ordinary renderer.
GPUSkinningPlayer* ModelData::gpu_player() {
    auto* const component = IsInstanceObjValid() ? mInstance.ObjPlayerComponent() : nullptr;
    return component && component->IsVailid() ? component->Player() : nullptr;
}

// The skinned renderer wins even if there are meshes too. Without one, exactly one mesh is needed:
// none or two give null, and callers must then treat the model as a whole. Validity of the object
// is not checked here, but in GetSingleRender.
Renderer* ModelData::only_renderer() {
    if (Renderer* skinned = mInstance.Renderer()) return skinned;
    const auto& meshes = mInstance.MeshRenders();
    return meshes.size() == 1 ? meshes.front().get() : nullptr;
}

Renderer* ModelData::GetSingleRender() { return IsInstanceObjValid() ? only_renderer() : nullptr; }

// Null entries are left out, so callers may use each renderer unchecked. The list is a fresh one,
// separate from the instance's own.
std::vector<engine::Ref<Renderer>> ModelData::GetMeshRenders() {
    std::vector<engine::Ref<Renderer>> renderers;
    if (skin()) {
        renderers.emplace_back(skin());
    } else if (IsInstanceObjValid()) {
        for (const auto& renderer : mInstance.MeshRenders()) {
            if (renderer) renderers.emplace_back(renderer);
        }
    }
    return renderers;
}

SceneObject* ModelData::GetInstanceObj() const {
    return IsInstanceObjValid() ? mInstance.InstanceObject() : nullptr;
}

// Asks the spawner directly, so it can give an object even while IsInstanceObjValid() is false.
SceneObject* ModelData::GetInstanceObjNoCheck() const {
    return spawner() ? spawner()->GetObject() : nullptr;
}

// With a mount and a valid object of its own, the model answers with the mount's object. If the
// mount has no valid object, the result is null and not this model's object.
SceneObject* ModelData::GetRootObj() const {
    const ModelData* const mount = attachments_.mMountModel.get();
    return (mount && IsInstanceObjValid() ? mount : this)->GetInstanceObj();
}

engine::Transform* ModelData::GetBoneByName(std::string_view boneName) {
    return IsInstanceObjValid() ? mInstance.GetBoneByName(boneName) : nullptr;
}

SceneObject* ModelData::GetCurrentSceneObjectCopy() const {
    return spawner() ? spawner()->GetCurrentSceneObjectCopy() : nullptr;
}

SceneObject* ModelData::GetRawSceneObjectCopy(bool& isRealRaw) const {
    // Cleared first, so that the caller reads a defined value even without a spawner.
    isRealRaw = false;
    return spawner() ? spawner()->GetRawSceneObjectCopy(isRealRaw) : nullptr;
}

// Brings the renderer in line with the model's state: a model hidden earlier stays hidden. Shadows
// start switched off until SetCastRecevieShadow asks for them.
void ModelData::set_up_renderer() {
    if (auto* skinned = mInstance.Renderer()) skinned->set_bones_per_vertex(GetSkinQuality());
    Renderer* const renderer = only_renderer();
    // Without a single renderer the whole object is switched on or off, and the shadow settings
    // are left alone.
    if (!renderer) return mInstance.SetActive(!placement_.mIsHided);
    renderer->set_enabled(!placement_.mIsHided);
    renderer->set_shadow_mode(engine::ShadowMode::kOff);
    renderer->set_receives_shadows(false);
}

void ModelData::SetLayer(int layer) {
    if (has_object_for("SetLayer")) GetInstanceObj()->set_layer(layer);
}

void ModelData::SetHideObject(bool hide) {
    if (mInstance.Empty()) {
        return VLog::LogWarning("SetHideObject: Invalid InstanceObj, sceneKey = {0}, {1}",
                                GetSceneKey(), GetVisualInfo());
    }
    // Stores the new state and stops if nothing changed, so the shadow, the light and the effects
    // hear of each change once.
    if (std::exchange(placement_.mIsHided, hide) == hide) return;
    attachments_.shadow.hide(hide);
    attachments_.head_light.hide(hide);
    // Copied before the switch, so the effects told below are those held now, even if the
    // switching changes the member.
    const auto told = effects;
    // A single renderer is switched off by itself and its object stays active. Otherwise the whole
    // object is deactivated.
    if (Renderer* renderer = only_renderer()) {
        renderer->set_enabled(!hide);
    } else {
        mInstance.SetActive(!hide);
    }
    if (told) told->hide(hide);
}

void ModelData::SetCastRecevieShadow(bool receiveShaodw, int castShadow) {
    Renderer* const renderer = GetSingleRender();
    if (!renderer) {
        return VLog::LogWarning(
            "Warning: model render is null, can't set shadow property, sceneKey = {0}, {1}",
            GetSceneKey(), GetVisualInfo());
    }
    // The number is cast unchecked, so the caller must pass a value of ShadowMode.
    renderer->set_shadow_mode(engine::ShadowMode(castShadow));
    renderer->set_receives_shadows(receiveShaodw);
}

void ModelData::SetSkinMeshRenderAlwaysUpdate(bool flag) {
    using enum engine::Animator::Culling;
    // Skin and animator are set together: for a model that must move off screen, both the mesh and
    // the bones have to be kept up to date.
    if (auto* skinned = mInstance.Renderer()) skinned->set_update_when_off_screen(flag);
    if (auto* animator = mInstance.ObjAnimation()) {
        animator->culling = flag ? kAlwaysAnimate : kCullTransforms;
    }
}

void ModelData::SetSkinMeshRenderQuality(int quality) {
    // The value is not stored in the model, so the next set_up_renderer replaces it with
    // GetSkinQuality().
    if (auto* skinned = mInstance.Renderer()) return skinned->set_bones_per_vertex(quality);
    VLog::LogWarning("SetSkinMeshRenderQuality: skinmeshrender is null, sceneKey = {0}",
                     GetSceneKey());
}

void ModelData::SetSkinMeshRenderBounds(Vector3 center, Vector3 size) {
    if (has_object_for("SetSkinMeshRenderBounds") && skin()) {
        // Bounds hold half sizes, so a size of (1, 2, 1) becomes extents of (0.5, 1, 0.5).
        skin()->set_local_bounds({center, size / 2.0f});
    }
}

int ModelData::GetSkinQuality() const {
    return ModelDataManager::Instance().skin_quality(GetEntityType());
}

// Fits the box to what the model shows: the skin's local bounds first, then a dummy's first mesh,
// else all meshes together. Wings get no collider. An existing collider is reused and fitted
// again.
void ModelData::AddBoxColliderComponent() {
    if (GetEntityType() == EntityType::Wing) return;
    if (!mInstance.Boxcollider()) mInstance.InstanceObject()->add_component<engine::BoxCollider>();
    // Asked again, because the collider may have been added just now.
    engine::BoxCollider* const collider = mInstance.Boxcollider();
    if (!collider) return;

    Bounds box;
    if (const auto* skinned = mInstance.Renderer()) {
        box = box_around_skin(skinned->local_bounds(), GetEntityType());
    } else if (IsUsingDummy() && !mInstance.MeshRenders().empty()) {
        box = box_around_dummy(mInstance.MeshRenders().front()->bounds());
    } else {
        box = box_around_meshes(mInstance);
    }
    // A reused collider may have been switched off or made a trigger, so both are set anew.
    collider->set_enabled(true);
    collider->set_trigger(false);
    collider->set_center(box.center);
    // The collider takes full sizes, so the half sizes are doubled.
    collider->set_size(box.extents * 2.0f);
}

// Moves the collider only. The bounds of the skin are set by SetSkinMeshRenderBounds.
void ModelData::SetBoundsCenter(Vector3 center) {
    if (has_object_for("SetBoundsCenter") && mInstance.Boxcollider()) {
        mInstance.Boxcollider()->set_center(center);
    }
}

void ModelData::SetBoundsSize(Vector3 size) {
    if (has_object_for("SetBoundsSize") && mInstance.Boxcollider()) {
        mInstance.Boxcollider()->set_size(size);
    }
}

// A skin's height is twice its half height, so 0.9 gives 1.8. Other models answer with the height
// of their collider, or 0 without one, so AddBoxColliderComponent has to run first for them.
float ModelData::GetModelHeight() {
    if (skin()) return 2 * skin()->local_bounds().extents.y;
    return mInstance.Boxcollider() ? mInstance.Boxcollider()->size().y : 0;
}

engine::Component* ModelData::AddComponent(std::string_view name, bool removeOld) {
    if (!has_object_for("AddComponent")) return nullptr;
    const engine::ClassInfo* const type = engine::Classes::find(name);
    if (!type) return nullptr;
    // Looked up before adding, so that it cannot be the new component.
    engine::Component* const old = mInstance.GetComponent(*type);
    if (old && !removeOld) {
        old->set_enabled(true);
        return old;
    }
    engine::Component* const added = GetInstanceObj()->add_component(*type);
    // The old component goes only once the new one exists. If adding fails, the old one stays and
    // the caller gets null.
    if (added) destroy(old);
    return added;
}

// Needs the box collider to be there already, and leaves an existing body untouched. A new body
// starts at rest, until set_falling(true).
void ModelData::AddRigidBodyComponent() {
    SceneObject* const object = mInstance.InstanceObject();
    if (!mInstance.Boxcollider() || object->component<engine::RigidBody>()) return;
    auto* const body = object->add_component<engine::RigidBody>();
    body->constraints = 0x5A;  // it only rises, sinks and turns about its up axis
    set_falling(false);
}

// The two flags are opposites: a falling body obeys gravity and is not kinematic, a resting one is
// kinematic without gravity. Without an object or a body nothing happens.
void ModelData::set_falling(bool falling) {
    const SceneObject* const object = mInstance.InstanceObject();
    auto* const body = object ? object->component<engine::RigidBody>() : nullptr;
    if (!body) return;
    body->kinematic = !falling;
    body->gravity = falling;
}

void ModelData::describe_object(engine::Describe<ModelData>& c) {
    using Self = ModelData;
    c.function<[](Self& self) {
         // The pointer aims at mInstance but shares ownership of the whole ModelData, so the model
         // lives as long as someone holds its instance.
         return std::shared_ptr<Instance>(self.shared_from_this(), &self.mInstance);
     }>("GetInstance")
        .function<[](Self& self) {
            // An empty list is handed out as nullopt here, while C++ callers of GetMeshRenders get
            // the empty list itself.
            const auto renderers = self.GetMeshRenders();
            return renderers.empty() ? std::nullopt : std::optional(renderers);
        }>("GetMeshRenders")
        .function<&Self::GetInstanceObj>("GetInstanceObj")
        .function<&Self::GetTransform>("GetTransform")
        .function<&Self::GetBoneByName>("GetBoneByName", "boneName")
        .function<&Self::GetSingleRender>("GetSingleRender")
        .function<&Self::SetLayer>("SetLayer", "layer")
        .function<&Self::SetHideObject>("SetHideObject", "hide")
        .function<&Self::SetCastRecevieShadow>("SetCastRecevieShadow", "receiveShaodw, castShadow")
        .function<&Self::SetSkinMeshRenderAlwaysUpdate>("SetSkinMeshRenderAlwaysUpdate", "flag")
        .function<&Self::SetSkinMeshRenderQuality>("SetSkinMeshRenderQuality", "quality")
        .function<&Self::SetSkinMeshRenderBounds>("SetSkinMeshRenderBounds", "center, size")
        .function<&Self::SetBoundsCenter>("SetBoundsCenter", "center")
        .function<&Self::SetBoundsSize>("SetBoundsSize", "size")
        .function<&Self::GetModelHeight>("GetModelHeight")
        .function<&Self::AddComponent>("AddComponent", "name, removeOld")
        .function<&Self::ChangeToPhysicWorld>("ChangeToPhysicWorld")
        .function<&Self::ChangeToNormalWorld>("ChangeToNormalWorld");
}

}  // namespace client
