// What hangs on a model or goes with it, and what it hangs on itself.

#include "core/log/vlog.h"
#include "core/settings/common_const.h"
#include "engine/graphics/marks/outline.h"
#include "engine/graphics/meshes/skinned_mesh_renderer.h"
#include "engine/object/describe.h"
#include "engine/scene/scene_object.h"
#include "model/fx_stick_mode.h"
#include "model/model_data.h"
#include "model/model_data_manager.h"
#include "model/model_hierarchy_manager.h"
#include "model/spawn/visual_property_info.h"
#include "model/springbone/head_look_controller.h"
#include "model/springbone/spring_bone_set_up.h"
#include "render/quality/common_static_mesh.h"

namespace client {
namespace {

using engine::Transform;
using engine::Vector3;

// The nearest model on or above it.
ModelData* owner_of(const Transform* place) {
    // The search begins at the place itself, so a model's own root already yields that model. A
    // null place yields null.
    for (; place; place = place->parent()) {
        if (ModelData* model = ModelDataManager::Instance().owner(place->object())) return model;
    }
    return nullptr;
}

// The parent of models that nothing carries. `set_down` and `stand_alone` compare against it to
// tell a free model from a carried one.
Transform* home() { return ModelHierarchyManager::Instance().GetModelInstanceRoot(); }

// Goes no deeper than the first model on a branch, since what that one carries moves along with
// it. With a sword model on a rider on a horse, the horse's list holds the rider alone.
void collect_carried(const Transform& below, const ModelDataManager& models,
                     std::vector<ModelRef>& carried) {
    for (const Transform* child : below.children()) {
        if (ModelData* model = models.owner(child->object())) {
            carried.emplace_back(model);
        } else {
            collect_carried(*child, models, carried);
        }
    }
}

}  // namespace

// ---- Mounts and bones ----

bool ModelData::can_hang_on(const Transform& bone, std::string_view operation) const {
    // Two ways lead to a circle: the bone lies below this model, or the chain of mounts from the
    // bone's owner comes back here. If A rides B and B is to hang on A, the walk starts at A, goes
    // on to A's mount B, and finds this model.
    bool circle = bone.is_child_of(GetTransform());
    // A rider steers its mount also from where a script has taken its object.
    for (const ModelData* other = owner_of(&bone); other && !circle;
         other = other->attachments_.mMountModel.get()) {
        circle = other == this;
    }
    if (circle) {
        VLog::LogWarning("{0} failed: a model can't carry itself, sceneKey = {1}", operation,
                         GetSceneKey());
    }
    // A refusal by `can_hold` comes without the warning above, which speaks of circles alone.
    return !circle && bone.can_hold(*GetTransform());
}

// Must run before the parent changes. `old_carrier` knows three cases: nothing, when the old
// parent belonged to no model; a live reference; and a reference that has become empty because
// that model has ended.
void ModelData::remember_parent() {
    attachments_.mOldParent = GetTransform()->parent();
    ModelData* const carrier = owner_of(attachments_.mOldParent.get());
    attachments_.old_carrier = carrier ? std::optional(ModelRef(carrier)) : std::nullopt;
}

// A bone whose model has ended, or hangs on this one by now, is no place to go back to. Nor is the
// top of the scene, whose end would take the object along. To any other bone it goes back once: the
// next time frees it.
Transform* ModelData::take_old_parent() {
    Transform* const parent = attachments_.mOldParent.get();
    // Taken out, so that one visit uses it up. A parent that belonged to no model stays in
    // `mOldParent` and can be returned to again.
    const auto carrier = std::exchange(attachments_.old_carrier, std::nullopt);
    if (carrier) attachments_.mOldParent = nullptr;
    // The owner is looked up anew, because a bone may belong to another model by now than the one
    // that was remembered.
    const bool lost = !parent || (carrier && (!*carrier || owner_of(parent) != carrier->get() ||
                                              parent->is_child_of(GetTransform())));
    return lost ? home() : parent;
}

// Seats this model on a bone of the mount. From then on the mount faces the way the rider did and
// shares its layer, while the rider takes a fixed pose relative to the saddle.
bool ModelData::BindMount(ModelData* mount, Vector3 offset, std::string_view boneName) {
    if (!has_object_for("BindMount failed")) return false;
    if (!mount) {
        VLog::LogWarning("BindMount failed: mount is null");
        return false;
    }
    // The former mount is left before the new saddle is looked for, so a call that fails further
    // down leaves the model on no mount at all.
    UnBindMount();
    Transform* const saddle = mount->GetBoneByName(boneName);
    if (!saddle) {
        VLog::LogWarning(
            "BindMount : Can't Find bone socket, boneName = {0}, model = {1}, mount = {2}",
            boneName, GetVisualInfo(), mount->GetVisualInfo());
        return false;
    }
    // Tested before either model is changed: a refusal leaves the new mount as it was.
    if (!can_hang_on(*mount->GetTransform(), "BindMount") || !can_hang_on(*saddle, "BindMount")) {
        return false;
    }
    // Has to come before `Parent` below, or the saddle itself would be remembered as the place to
    // go back to.
    remember_parent();
    attachments_.mBindToMount = true;
    attachments_.mMountModel = mount;
    // Done while the rider still stands on its old parent, as its rotation is read here and
    // changes once it sits.
    mount->GetTransform()->set_rotation(mInstance.Rotate());
    // Brings the mount's recorded yaw in line with the rider's by passing the difference: a rider
    // at 90 and a mount at 30 give a turn of 60.
    mount->placement_.yaw.turned(placement_.yaw.current() - mount->placement_.yaw.current());
    mount->SetLayer(mInstance.GetLayer());
    mInstance.Parent(saddle, offset);
    SetLocalRotate({90, 0, 0});
    // The recorded position stays the same; it is applied again because the parent has changed
    // beneath it.
    SetPosition(GetPosition());
    return true;
}

void ModelData::UnBindMount() {
    // Does nothing for a model that isn't mounted, which is why `BindMount` can call it without
    // asking.
    if (!attachments_.mBindToMount || !IsInstanceObjValid()) return;
    // Both fields are cleared before the model is moved, so the steps below already deal with a
    // model that has no mount.
    attachments_.mBindToMount = false;
    attachments_.mMountModel = nullptr;
    mInstance.Parent(take_old_parent());
    // Takes away the tilt of 90 degrees that `BindMount` gave for the saddle.
    stand_upright();
    stand_alone();
}

bool ModelData::BindModel(const FxStickMode* mode, ModelData* model) {
    if (!mode || !model || !IsInstanceObjValid()) return false;
    Transform* const bone = model->GetBoneByName(mode->BoneName);
    if (!bone) {
        VLog::LogWarning("BindModel : Can't Find bone socket, boneName = {0}, {1}", mode->BoneName,
                         GetVisualInfo());
        return false;
    }
    if (!can_hang_on(*bone, "BindModel")) return false;
    // Binding again to the same bone keeps the remembered place; otherwise the bone would be
    // remembered as its own way back. A model moved from a hand to a back remembers the hand: the
    // first `UnBindModel` returns it there, the second puts it under the root.
    if (GetTransform()->parent() != bone) remember_parent();
    SetLayer(model->mInstance.GetLayer());
    mInstance.ParentReserveRotation(bone, mode->Offset);
    return true;
}

void ModelData::UnBindModel() {
    if (!IsInstanceObjValid()) return;
    set_down(take_old_parent());
}

// Moves the object to a place that is either the root or a bone remembered from before. The
// rotation is reserved, and straightened just for a model that comes down to the root.
void ModelData::set_down(Transform* place) {
    // Read before the move, after which the parent would equal the place in any case. A model that
    // already stood under the root keeps its rotation.
    const bool carried = GetTransform()->parent() != place;
    mInstance.ParentReserveRotation(place, Vector3(0));
    if (carried && place == home()) stand_upright();
    stand_alone();
}

// Keeps the recorded yaw alone: with a yaw of 90 the rotation becomes (0, 90, 0), whatever pitch
// and roll the carrier had given.
void ModelData::stand_upright() {
    mInstance.set_Rotate(engine::from_euler({0, placement_.yaw.current(), 0}));
}

// Where it was sent meanwhile, and of its own size, whatever became of its carrier's.
void ModelData::stand_alone() {
    // Under a bone the scale is left alone, since the model is then still carried.
    if (GetTransform()->parent() == home()) RefreshFinalScale();
    SetPosition(GetPosition());
}

// For plain scene objects. Unlike `BindModel` it remembers no former parent, so there is no way
// back from here. The offset counts from the bone, and the object's rotation isn't set.
bool ModelData::AttachObject(const FxStickMode* mode, engine::SceneObject* go) {
    if (!mode || !go) return false;
    Transform* const bone = GetBoneByName(mode->BoneName);
    if (!bone) {
        VLog::LogWarning("AttachObject : Can't Find bone socket, boneName = {0}, {1}",
                         mode->BoneName, GetVisualInfo());
        return false;
    }
    if (!bone->can_hold(go->transform())) return false;
    go->transform().set_parent(bone);
    go->transform().set_local_position(mode->Offset);
    return true;
}

// Starts at the parent, because the object itself would be found as its own model's.
bool ModelData::is_carried(const Transform& object) { return owner_of(object.parent()); }

// Lets a new object take the place of an old one on the same bone. The pose is set after the
// parent because local values count from it.
void ModelData::hang_where(const Transform& old) {
    GetTransform()->set_parent(old.parent(), false);
    GetTransform()->set_local_pose(old.local_position(), old.local_rotation(), old.local_scale());
}

// The remembered place is overwritten with the root first, so both ways out end there and not on
// some earlier bone. A rider leaves through `UnBindMount`, which also clears its mount.
void ModelData::step_down() {
    attachments_.mOldParent = home();
    attachments_.old_carrier.reset();
    if (attachments_.mBindToMount) return UnBindMount();
    set_down(home());
}

void ModelData::set_down_carried(Transform& below) {
    std::vector<ModelRef> carried;
    // Collected before anything moves, since stepping down changes the lists of children that the
    // search walks through. Each reference is tested again at its turn, as its model may have
    // ended by then.
    collect_carried(below, ModelDataManager::Instance(), carried);
    for (const ModelRef& model : carried) {
        if (model) model->step_down();
    }
}

// They go on hanging on the bones of the same names, where there are such.
void ModelData::take_over_carried(const Transform& old) {
    std::vector<ModelRef> carried;
    collect_carried(old, ModelDataManager::Instance(), carried);
    for (const ModelRef& model : carried) {
        if (!model) continue;
        Transform* const own = model->GetTransform();
        // The new object is already in place here, so the bone is looked up in it by the name of
        // the old one. A model without a match stays on the old object, and `leave_old_object`
        // sets it down later.
        Transform* const bone = mInstance.GetBoneByName(own->parent()->name());
        if (bone) own->set_parent(bone, false);
    }
}

// What scripts have hung there, and isn't a model.
void ModelData::RemoveBindModel() {
    for (const std::string& name : CommonConst::ModelBindBone) {
        const Transform* const bone = GetBoneByName(name);
        if (!bone) continue;
        // Works on a copy, because moving a child to the root takes it out of the bone's own list.
        for (Transform* child : std::vector(bone->children())) {
            // Children without a skinned mesh below them stay where they are and share the fate of
            // the object.
            if (!ModelDataManager::Instance().owner(child->object()) &&
                child->object().component_in_children<engine::SkinnedMeshRenderer>()) {
                child->set_parent(home());
            }
        }
    }
}

void ModelData::drop_attachments() {
    // Models that ride on this one are set down first; otherwise they would go with the object.
    if (Transform* own = GetTransform()) set_down_carried(*own);
    RemoveAllSpringBoneController();
    // There may be several head looks, so the loop runs until none is found. It ends because
    // `destroy_now` removes the component at once; a delayed destruction would find the same one
    // forever.
    const engine::ClassInfo& head_look = engine::class_of<HeadLookController>();
    while (engine::Component* look = mInstance.GetComponent(head_look)) destroy_now(look);
    destroy_now(attachments_.mHighlightgo.get());
    attachments_.head_light.end();
    attachments_.shadow.end();
}

// ---- Outline, lights and shadow ----

engine::Outline* ModelData::highlight() {
    // Makes the outline at its first use and switches it on. Without an object the result is null,
    // which the callers test. The functions that switch off look at the field directly, so they
    // don't create an outline just to disable it.
    auto& outline = attachments_.mHighlightgo;
    if (!outline && has_object_for("LazyAddHightLightComponent")) {
        outline = GetInstanceObj()->add_component<engine::Outline>();
    }
    if (outline) outline->set_enabled(true);
    return outline.get();
}

void ModelData::take_over_highlight() {
    // The field has to be emptied before `highlight` is called, or it would hand back the old
    // object's outline instead of making one on the new object.
    const engine::Ref old = std::exchange(attachments_.mHighlightgo, nullptr);
    // An outline that is switched off isn't copied; the next call that needs one creates it.
    if (!old || !old->enabled()) return;
    if (engine::Outline* outline = highlight()) outline->shine_like(*old);
}

void ModelData::ConstantHighLightOn(Color clr) {
    if (engine::Outline* outline = highlight()) outline->steady_on(clr);
}

void ModelData::FlashHighLightOn(Color clr1, Color clr2, float freq) {
    if (engine::Outline* outline = highlight()) outline->flashing_on(clr1, clr2, freq);
}

void ModelData::ConstantHighLightOff() {
    if (!attachments_.mHighlightgo) return;
    attachments_.mHighlightgo->steady_off();
    // Steady and flashing light share this one component, so disabling it concerns both.
    // `highlight` enables it again.
    attachments_.mHighlightgo->set_enabled(false);
}

void ModelData::FlashHighLightOff() {
    if (!attachments_.mHighlightgo) return;
    attachments_.mHighlightgo->flashing_off();
    attachments_.mHighlightgo->set_enabled(false);
}

void ModelData::OpenHeadLight(float size, float intensity, float farClip, int ignoreLayers,
                              Color color, float aspect, Vector3 offset) {
    if (!has_object_for("OpenHeadLight")) return;
    attachments_.head_light.open({size, intensity, farClip, ignoreLayers, color, aspect, offset},
                                 GetPosition());
}

// The result tells whether there was an object, for closing as well as for opening.
bool ModelData::OpenCircleShadow(bool flag) {
    if (mInstance.Empty()) return false;
    flag ? attachments_.shadow.open(GetSceneKey(), GetPosition()) : attachments_.shadow.close();
    return true;
}

void ModelData::SetCircleShadowOffsetPosition(Vector3 offsetPosition) {
    // Stored as well as applied, so the offset holds for later moves too.
    attachments_.shadow.mOffsetPosition = offsetPosition;
    attachments_.shadow.follow(GetPosition());
}

// ---- Head look and spring bones ----

HeadLookController* ModelData::AddHeadLookController(Vector3 targetPos) {
    if (mInstance.Empty()) return nullptr;
    auto* const look = mInstance.InstanceObject()->add_component<HeadLookController>();
    if (look) look->SetTargetPos(targetPos);
    return look;
}

// Takes away one head look for each call, whereas `drop_attachments` removes all of them.
void ModelData::RemoveHeadLookController() {
    destroy_now(mInstance.GetComponent(engine::class_of<HeadLookController>()));
}

void ModelData::AddSpringBoneControllers(const std::string& partName,
                                         const SpringBoneControllerInfo* bInfo, int quality) {
    if (!bInfo || !GetTransform()) return;
    if (auto* controller = add_spring_bones(*GetTransform(), *bInfo, SpBoneQuality(quality))) {
        // Controllers add up under a part's name, so calling twice for one part leaves two
        // entries. `RemoveSpringBoneController` removes them together.
        spring_bones_.mSpBoneCtrlMap[partName].emplace_back(controller);
    }
}

void ModelData::RemoveSpringBoneController(const std::string& partName) {
    // The entry leaves the map before its controllers are removed. An unknown part gives an empty
    // node, and nothing happens.
    const auto part = spring_bones_.mSpBoneCtrlMap.extract(partName);
    if (!part) return;
    for (const auto& controller : part.mapped()) remove_spring_bones(controller.get());
}

void ModelData::RemoveAllSpringBoneController() {
    each_spring_controller([](SpringBoneController& it) { remove_spring_bones(&it); });
    spring_bones_.mSpBoneCtrlMap.clear();
}

void ModelData::SetSpringBoneEnable(bool value) {
    each_spring_controller([value](SpringBoneController& it) { it.SetEnable(value); });
}

void ModelData::SetSpringBoneQuality(int quality) {
    each_spring_controller(
        [quality](SpringBoneController& it) { it.SetQuality(SpBoneQuality(quality)); });
}

// Passes over references that have become empty, as those to controllers that went with an earlier
// object.
template <typename Visit>
void ModelData::each_spring_controller(Visit visit) {
    for (const auto& [part, controllers] : spring_bones_.mSpBoneCtrlMap) {
        for (const auto& controller : controllers) {
            if (controller) visit(*controller);
        }
    }
}

void ModelData::CheckAndAddSpBoneCtrls() {
    if (!spring_bones_.mUseSpringBone) return;
    // Also removes controllers that scripts have added themselves. The new ones start at high
    // quality, so a value given to `SetSpringBoneQuality` before has to be given again.
    RemoveAllSpringBoneController();
    for (const auto& [part, infos] : spring_bones_.look->GetSpBoneCtrlInfos()) {
        for (const auto& info : infos) {
            AddSpringBoneControllers(part, info.get(), int(SpBoneQuality::High));
        }
    }
}

void ModelData::describe_attachments(engine::Describe<ModelData>& c) {
    using Self = ModelData;
    // A bone that the script leaves out has to be left out here too, so that `BindMount` falls
    // back on its own default. The other lambdas give scripts plain pointers where the members
    // take pointers to const.
    c.function<[](Self& self, Self* mount, Vector3 offset, std::optional<std::string_view> bone) {
         return bone ? self.BindMount(mount, offset, *bone) : self.BindMount(mount, offset);
     }>("BindMount", "mount, offset, bone")
        .function<[](Self& self, FxStickMode* mode, Self* model) {
            return self.BindModel(mode, model);
        }>("BindModel", "mode, model")
        .function<[](Self& self, FxStickMode* mode, engine::SceneObject* go) {
            return self.AttachObject(mode, go);
        }>("AttachObject", "mode, go")
        .function<[](Self& self, const std::string& partName, SpringBoneControllerInfo* bInfo,
                     int quality) { self.AddSpringBoneControllers(partName, bInfo, quality); }>(
            "AddSpringBoneControllers", "partName, bInfo, quality")
        .function<&CommonStaticMesh::CreateMesh>("CreateMesh", "name, width, height")
        .function<&Self::UnBindMount>("UnBindMount")
        .function<&Self::UnBindModel>("UnBindModel")
        .function<&Self::ConstantHighLightOn>("ConstantHighLightOn", "clr")
        .function<&Self::ConstantHighLightOff>("ConstantHighLightOff")
        .function<&Self::FlashHighLightOn>("FlashHighLightOn", "clr1, clr2, freq")
        .function<&Self::FlashHighLightOff>("FlashHighLightOff")
        .function<&Self::OpenHeadLight>(
            "OpenHeadLight", "size, intensity, farClip, ignoreLayers, color, aspect, offset")
        .function<&Self::CloseHeadLight>("CloseHeadLight")
        .function<&Self::OpenCircleShadow>("OpenCircleShadow", "flag")
        .function<&Self::SetCircleShadowOffsetPosition>("SetCircleShadowOffsetPosition",
                                                        "offsetPosition")
        .function<&Self::GetCircleShadowObjTrans>("GetCircleShadowObjTrans")
        .function<&Self::AddHeadLookController>("AddHeadLookController", "targetPos")
        .function<&Self::RemoveHeadLookController>("RemoveHeadLookController")
        .function<&Self::RemoveSpringBoneController>("RemoveSpringBoneController", "partName")
        .function<&Self::RemoveAllSpringBoneController>("RemoveAllSpringBoneController")
        .function<&Self::SetSpringBoneEnable>("SetSpringBoneEnable", "value")
        .function<&Self::SetSpringBoneQuality>("SetSpringBoneQuality", "quality")
        .function<&Self::SetUseSpringBone>("SetUseSpringBone", "value");
}

}  // namespace client
