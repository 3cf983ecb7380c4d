// Where a model stands, where it faces and how large it is.

#include "core/log/vlog.h"
#include "engine/object/describe.h"
#include "engine/rotations.h"
#include "model/model_data.h"

namespace client {

using engine::Transform;
using engine::Vector3;

// The position is kept even when no object is there to move yet. While riding, the call goes on to
// the mount, which may itself be riding, so in a chain of mounts the last one moves and each model
// in between records the same place.
void ModelData::SetPosition(Vector3 newPos) {
    placement_.mPosition = newPos;
    if (ModelData* mount = attachments_.mMountModel.get()) {
        mount->SetPosition(newPos);
    } else {
        // Reached only without a mount. A rider's own object isn't moved directly, since its mount
        // has been.
        mInstance.set_Pos(newPos);
    }
    // The shadow and head light are told in both cases, because they go by the model's position
    // and not by which object was moved.
    attachments_.shadow.follow(newPos);
    attachments_.head_light.follow(newPos);
}

// This works on the model's own object even while it rides, and only if that hangs on a parent.
// The recorded position stays as it was, so `GetPosition` doesn't reflect this move. The z is used
// as given, while `SetPosition(x, y, z)` flips its sign.
void ModelData::SetLocalPosition(float x, float y, float z) {
    Transform* const own = real_transform();
    if (own && own->parent()) own->set_local_position({x, y, z});
}

Vector3 ModelData::GetMountSceneObjectPosition() const {
    // Zero stands for no mount and for a mount without its real object, so a caller can't tell
    // either from a mount at the origin.
    const ModelData* const mount = attachments_.mMountModel.get();
    return mount && mount->real_transform() ? mount->real_transform()->position() : Vector3(0);
}

// Looks one step up only: a mount's own mount isn't considered. The result may be a dummy's
// transform or null, so callers test it.
Transform* ModelData::turn_target() const {
    const ModelData* const mount = attachments_.mMountModel.get();
    return (mount ? mount : this)->GetTransform();
}

void ModelData::UpdateDir() {
    if (!placement_.yaw.turning()) return;
    const float degrees = placement_.yaw.step();
    ModelData* const mount = attachments_.mMountModel.get();
    const bool flies = mount && mount->placement_.mIsFlyMountModel;
    // The mount keeps a yaw of its own. Since its object is about to be turned by the rider, it
    // has to be told: a step of 5 degrees turns the object by 5 and is reported to the mount's yaw
    // as 5.
    if (mount && !flies) mount->placement_.yaw.turned(degrees);
    // On a flying mount the rider's own transform turns, and the mount's yaw is left out above to
    // match.
    Transform* const target = flies ? GetTransform() : turn_target();
    if (target) target->rotate(engine::kUp, degrees);
    // A dummy shows the turn at once, but the real object replaces it later. The same step is
    // therefore also put among the early turns, unless it went to a mount.
    if (target == GetTransform() && !IsInstanceObjValid()) {
        placement_.early.turn(engine::kUp, degrees, Transform::Space::kSelf);
    }
}

void ModelData::ImmediateDir(Vector3 destDir) {
    if (!placement_.yaw.want(destDir)) return;
    const float degrees = placement_.yaw.finish();
    SetRotate(engine::kUp, degrees, Transform::Space::kSelf);
    // Unlike in `UpdateDir`, a flying mount is told too, because `SetRotate` turns the mount
    // whatever its kind.
    if (ModelData* mount = attachments_.mMountModel.get()) mount->placement_.yaw.turned(degrees);
}

void ModelData::RefreshDir() {
    // The flag is cleared as it is read: after an arrival that set it, the first call only clears
    // it and the second one turns.
    if (!std::exchange(placement_.came_turned, false)) turn_by_yaw();
}

void ModelData::turn_by_yaw() {
    // This adds to the present rotation. With a current yaw of 90, two calls in a row turn the
    // target by 180.
    if (Transform* target = turn_target()) target->rotate(engine::kUp, placement_.yaw.current());
}

void ModelData::SetRotate(Vector3 axis, float angle, Transform::Space relativeTo) {
    // Without the real object the turn is stored, and neither a dummy nor a mount is touched.
    if (!IsInstanceObjValid()) return placement_.early.turn(axis, angle, relativeTo);
    if (turn_target()) turn_target()->rotate(axis, angle, relativeTo);
}

void ModelData::SetRotateZ(float angle) { SetRotate(engine::kUp, angle, Transform::Space::kWorld); }

void ModelData::SetRotateByEuler(Vector3 angle) {
    // An absolute rotation wipes out the yaw that the object came with, so the next `RefreshDir`
    // has to apply it again.
    placement_.came_turned = false;
    if (!IsInstanceObjValid()) return placement_.early.turn_to(engine::from_euler(angle));
    if (turn_target()) turn_target()->set_euler_angles(angle);
}

void ModelData::SetLocalRotate(Vector3 angle) {
    placement_.came_turned = false;
    if (!IsInstanceObjValid()) return placement_.early.turn_to(engine::from_euler(angle));
    // The check above has made sure of the real object, so its transform is used without a test. A
    // mount isn't turned.
    real_transform()->set_local_euler_angles(angle);
}

Vector3 ModelData::GetForwardDir() const {
    // A zero vector, which has no direction, means that the real object isn't there. Callers that
    // normalize or divide by its length must expect that.
    return real_transform() ? real_transform()->forward() : Vector3(0);
}

Vector3 ModelData::GetUpDir() const {
    return real_transform() ? real_transform()->up() : Vector3(0);
}

Vector3 ModelData::GetRightDir() const {
    return real_transform() ? real_transform()->right() : Vector3(0);
}

Vector3 ModelData::GetWantedEulerAngle() const {
    const Yaw& yaw = placement_.yaw;
    if (!real_transform() || !yaw.turning()) return GetWantedEulerAngleWithoutAdjustAngle();
    // The remaining turn is multiplied on the right, so it goes about the object's own up axis. An
    // upright object at 30 degrees with 60 still to go gives 90.
    return engine::to_euler(real_transform()->rotation() *
                            engine::rotation_around(engine::kUp, yaw.rest()));
}

Vector3 ModelData::GetWantedEulerAngleWithoutAdjustAngle() const {
    return real_transform() ? real_transform()->euler_angles() : Vector3(0);
}

void ModelData::SetScale(float s) {
    // Written as a negated comparison so that zero and NaN are refused along with negative
    // numbers. The former scale then stays.
    if (!(s > 0)) return VLog::LogWarning("SetScale:Scale can't be negative");
    placement_.mDynScale = s;
    if (IsInstanceObjValid()) RefreshFinalScale();
}

void ModelData::SetOriginalScale(Vector3 scale) {
    placement_.mOriginScale = scale;
    if (IsInstanceObjValid()) RefreshFinalScale();
}

void ModelData::RefreshFinalScale() {
    // Computed afresh from both stored factors, so calls don't pile up: `SetScale(2)` and then
    // `SetScale(3)` give three times the original, not six. An original of (1, 2, 1) at 1.5 gives
    // (1.5, 3, 1.5).
    const Vector3 scale = placement_.mOriginScale * placement_.mDynScale;
    mInstance.set_Scale(scale);
    attachments_.shadow.shrink_to(scale);
}

void ModelData::describe_placement(engine::Describe<ModelData>& c) {
    using Self = ModelData;
    // The lambdas pick one overload each, as the address of an overloaded method alone would be
    // ambiguous. The last strings name the parameters and must keep their order.
    c.function<[](Self& self, Vector3 newPos) { self.SetPosition(newPos); }>("SetPosition",
                                                                             "newPos")
        .function<[](Self& self, float x, float y, float z) { self.SetPosition(x, y, z); }>(
            "SetPosition", "x, y, z")
        .function<[](Self& self, Vector3 destDir) { self.SmoothDir(destDir); }>("SmoothDir",
                                                                                "destDir")
        .function<[](Self& self, float wantOrg) { self.SmoothDir(wantOrg); }>("SmoothDir",
                                                                              "wantOrg")
        .function<&Self::GetPosition>("GetPosition")
        .function<&Self::SetPositionByDistance>("SetPositionByDistance", "distance")
        .function<&Self::SetLocalPosition>("SetLocalPosition", "x, y, z")
        .function<&Self::SetSmoothRotateSpeed>("SetSmoothRotateSpeed", "speed")
        .function<&Self::ImmediateDir>("ImmediateDir", "destDir")
        .function<&Self::RefreshDir>("RefreshDir")
        .function<&Self::SetFlyMountModel>("SetFlyMountModel", "flyModel")
        .function<&Self::SetRotate>("SetRotate", "axis, angle, relativeTo")
        .function<&Self::SetRotateZ>("SetRotateZ", "angle")
        .function<&Self::SetRotateByEuler>("SetRotateByEuler", "angle")
        .function<&Self::SetLocalRotate>("SetLocalRotate", "angle")
        .function<&Self::GetForwardDir>("GetForwardDir")
        .function<&Self::GetUpDir>("GetUpDir")
        .function<&Self::GetRightDir>("GetRightDir")
        .function<&Self::GetWantedEulerAngle>("GetWantedEulerAngle")
        .function<&Self::GetWantedEulerAngleWithoutAdjustAngle>(
            "GetWantedEulerAngleWithoutAdjustAngle")
        .function<&Self::SetScale>("SetScale", "s");
}

}  // namespace client
