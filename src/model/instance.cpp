/*
 * Points at one scene object and remembers the components found on it, so that repeated requests
 * needn't search again. Changes of object go through `wrap`, which also forgets what was found,
 * except in `set_InstanceObject`, which swaps the object reference alone. Component getters search
 * on first use and keep weak results, since a component may end before the wrapper does. Place,
 * rotation and scale go straight to the transform. The parenting methods build on one another,
 * from keeping the rotation to resetting rotation and scale.
 */
#include "model/instance.h"

#include "engine/animation/animator.h"
#include "engine/graphics/meshes/skinned_mesh_renderer.h"
#include "engine/object/describe.h"
#include "engine/physics/collider.h"
#include "engine/scene/scene_object.h"
#include "model/anim/gpu_skinning_player_component.h"

namespace client {
namespace {

using engine::Quaternion;
using engine::Ref;
using engine::SceneObject;
using engine::Transform;
using engine::Vector3;

// `on_found` hears of each component once.
template <typename T, typename Found>
T* own_or_below(const SceneObject* object, std::optional<Ref<T>>& known, Found on_found) {
    // There are three states: never looked for, found and still there, or looked for but missing
    // or ended. Only the second is answered from here.
    if (known && *known) return known->get();
    if (!object) return nullptr;
    // The first search goes below the object, later ones look at the object alone. If the first
    // finds no animator and a rider with one is then hung below, the rider's isn't returned.
    T* const found = known ? object->component<T>() : object->component_in_children<T>();
    known = found;
    if (found) on_found(*found);
    return found;
}

// References are kept in place of bare pointers, so an entry whose component has ended reads as
// null.
template <typename T>
std::vector<Ref<T>> held(const std::vector<T*>& components) {
    return {components.begin(), components.end()};
}

// All four parts are zero, so this is no valid rotation and differs from `kNoRotation`. It marks
// the lack of an object.
const Quaternion kZeroRotation{0, 0, 0, 0};

}  // namespace

Instance::~Instance() = default;

void Instance::wrap(SceneObject* go) {
    mObject = go;
    mTransform = go ? &go->transform() : nullptr;
    // Without this the getters would go on returning components of the former object.
    found_ = {};
}

void Instance::Cast(SceneObject* go, bool destroyOldObject) {
    // `UnCast` runs before `destroy`, so the wrapper has already let go of the object when that
    // ends.
    if (destroyOldObject && mObject) destroy(UnCast());
    wrap(go);
}

SceneObject* Instance::UnCast() {
    SceneObject* const object = mObject.get();
    wrap(nullptr);
    return object;
}

void Instance::Reset() { wrap(nullptr); }

SceneObject* Instance::ReplaceInstanceObject(SceneObject* go) {
    SceneObject* const old = mObject ? UnCast() : nullptr;
    Cast(go, false);
    // With a null `go` the wrapper is left empty, and the old object is still handed back.
    if (!old || !go) return old;
    const Transform& from = old->transform();
    Transform& to = go->transform();
    // Read before the change of parent, which could alter the local angles. An object that came
    // with 90 degrees about y keeps its rotation; one with zeros takes the old one's.
    const Vector3 angles = to.local_euler_angles();
    const bool unturned = angles.x < 0.001f && angles.y < 0.001f && angles.z < 0.001f;
    // The parent comes first, as the local values that follow are measured in its space.
    to.set_parent(from.parent());
    to.set_local_position(from.local_position());
    if (unturned) to.set_local_rotation(from.local_rotation());
    to.set_local_scale(from.local_scale());
    return old;
}

SceneObject* Instance::InstanceObject() const { return mObject.get(); }
void Instance::set_InstanceObject(SceneObject* object) { mObject = object; }
Transform* Instance::GetTransform() const { return mTransform.get(); }

engine::Component* Instance::GetComponent(const engine::ClassInfo& type) const {
    return mObject ? mObject->component(type) : nullptr;
}

engine::SkinnedMeshRenderer* Instance::Renderer() {
    return own_or_below(mObject.get(), found_.mRender, [](engine::SkinnedMeshRenderer&) {});
}

engine::Animator* Instance::ObjAnimation() {
    return own_or_below(mObject.get(), found_.mAnimation, [this](engine::Animator& animator) {
        using enum engine::Animator::Culling;
        // Set only when the animator is found, so a mode that is chosen afterwards isn't
        // overwritten by the next call.
        animator.culling = &animator.object() == mObject.get() ? kCullTransforms : kAlwaysAnimate;
    });
}

GPUSkinningPlayerComponent* Instance::ObjPlayerComponent() {
    return own_or_below(mObject.get(), found_.mPlayComponent,
                        [](GPUSkinningPlayerComponent& component) {
                            component.set_CullingMode(GPUSKinningCullingMode::AlwaysAnimate);
                        });
}

const std::vector<Ref<engine::MeshRenderer>>& Instance::MeshRenders() {
    // The method returns a reference, so the empty answer needs a list that outlives the call.
    static const std::vector<Ref<engine::MeshRenderer>> none;
    if (!mObject) return none;
    if (!found_.mMeshRenders) {
        auto* const own = mObject->component<engine::MeshRenderer>();
        found_.mMeshRenders = held(
            own ? std::vector{own} : mObject->components_in_children<engine::MeshRenderer>(true));
    }
    return *found_.mMeshRenders;
}

engine::MeshFilter* Instance::MeshFilter() const {
    return mObject ? mObject->component<engine::MeshFilter>() : nullptr;
}

engine::BoxCollider* Instance::Boxcollider() {
    // A miss isn't remembered here, unlike in the other cached getters, so a collider added later
    // is found. Children aren't searched.
    if (!found_.mBoxCollider && mObject) set_Boxcollider(mObject->component<engine::BoxCollider>());
    return found_.mBoxCollider.get();
}

void Instance::set_Boxcollider(engine::BoxCollider* collider) { found_.mBoxCollider = collider; }

bool Instance::IsVisible() const {
    // This doesn't search. Until `Renderer` has found one, the answer is true.
    const engine::Renderer* const skin = found_.mRender ? found_.mRender->get() : nullptr;
    return !skin || !skin->enabled() || skin->visible();
}

const std::vector<Ref<Transform>>& Instance::Bones() {
    static const std::vector<Ref<Transform>> none;
    if (!mObject) return none;
    // A bone's ID is its index in this list, so the list isn't rebuilt until another object is
    // wrapped. Otherwise IDs that callers hold would shift.
    if (!found_.mBones) found_.mBones = held(mObject->components_in_children<Transform>());
    return *found_.mBones;
}

// The list may have bones of a rider who has left since.
Transform* Instance::GetBoneByID(int boneID) {
    const auto& bones = Bones();
    // The cast turns a negative ID into a huge number, so one comparison covers both ends of the
    // range.
    Transform* const bone = std::size_t(boneID) < bones.size() ? bones[boneID].get() : nullptr;
    return bone && bone->is_child_of(mTransform.get()) ? bone : nullptr;
}

int Instance::GetBoneIDByName(std::string_view boneName) {
    for (int id = 0; const auto& bone : Bones()) {
        // The second test passes over a namesake that no longer hangs below the object, and the
        // search goes on to the next.
        if (bone && bone->name() == boneName && GetBoneByID(id)) return id;
        ++id;
    }
    return kNoBone;
}

Transform* Instance::GetBoneByName(std::string_view boneName) {
    const int id = boneName.empty() ? kNoBone : GetBoneIDByName(boneName);
    return id == kNoBone ? nullptr : GetBoneByID(id);
}

Vector3 Instance::Pos() const { return mTransform ? mTransform->position() : Vector3(0); }
Vector3 Instance::LocalPos() const {
    return mTransform ? mTransform->local_position() : Vector3(0);
}
// This is the local scale, though `Pos` and `Rotate` are in world space. Without an object it is
// zero, not one.
Vector3 Instance::Scale() const { return mTransform ? mTransform->local_scale() : Vector3(0); }
Quaternion Instance::Rotate() const { return mTransform ? mTransform->rotation() : kZeroRotation; }
Quaternion Instance::LocalRotate() const {
    return mTransform ? mTransform->local_rotation() : kZeroRotation;
}

void Instance::set_Pos(Vector3 position) {
    if (mTransform) mTransform->set_position(position);
}
void Instance::set_LocalPos(Vector3 position) {
    if (mTransform) mTransform->set_local_position(position);
}
void Instance::set_Scale(Vector3 scale) {
    if (mTransform) mTransform->set_local_scale(scale);
}
void Instance::set_Rotate(Quaternion rotation) {
    if (mTransform) mTransform->set_rotation(rotation);
}
void Instance::set_LocalRotate(Quaternion rotation) {
    if (mTransform) mTransform->set_local_rotation(rotation);
}

void Instance::ParentReserveRotation(Transform* parent, Vector3 offset) {
    if (mTransform) mTransform->set_parent(parent);
    // The offset is set after the parent, so that it counts in the new parent's space.
    set_LocalPos(offset);
}

void Instance::Parent(Transform* parent, Vector3 offset) {
    ParentReserveRotation(parent, offset);
    set_LocalRotate(engine::kNoRotation);
}

void Instance::ParentFixedScale(Transform* parent, Vector3 offset) {
    Parent(parent, offset);
    // A local scale of one leaves the parent's scale as the only one that shows.
    set_Scale(Vector3(1));
}

void Instance::UnParent() {
    if (mTransform) mTransform->set_parent(nullptr);
}

void Instance::SetLayer(int layer) { SetLayer(mObject.get(), layer); }

void Instance::SetLayer(SceneObject* obj, int layer) {
    // The test also ends the descent: if the object is on layer 8 and its child on 0, asking for 8
    // leaves the child on 0.
    if (!obj || obj->layer() == layer) return;
    obj->set_layer(layer);
    if (obj->layer() != layer) return;  // there is no such layer, which is logged once
    for (Transform* child : obj->transform().children()) SetLayer(&child->object(), layer);
}

// Without an object this gives 0, which is the same answer as for an object on layer 0.
int Instance::GetLayer() const { return mObject ? mObject->layer() : 0; }
bool Instance::IsActive() const { return mObject && mObject->active_self(); }

void Instance::SetActive(bool active) {
    if (mObject) mObject->set_active(active);
}

// Scripts can hold one and hand it on, no more.
void Instance::describe(engine::Describe<Instance>&) {}

}  // namespace client
