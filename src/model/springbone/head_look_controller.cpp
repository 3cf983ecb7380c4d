/*
 * Bends chains of bones towards a point after the animation has posed them, and takes the bends
 * back before the next pose. `Init` records the straight look in the space of each chain's parent,
 * `late_update` turns the chains and then corrects the joints that should follow less. Both write
 * through `set_local_rotation`, which logs each change in `bends_`. `straighten` undoes that log
 * from its end, so it has to run between two late steps, or bends would pile up.
 */
#include "model/springbone/head_look_controller.h"

#include <algorithm>
#include <cmath>

#include "engine/application/time.h"
#include "engine/finite.h"
#include "engine/object/describe.h"
#include "engine/rotations.h"
#include "engine/scene/scene_object.h"
#include "model/find_bone.h"

namespace client {
namespace {

using engine::direction_of, engine::Quaternion, engine::Transform, engine::Vector3;

// A rate per second: in a frame of 0.02 s the up direction goes a tenth of the way to its goal.
constexpr float kUpResponsiveness = 5;

// What is left of the vector in the plane across the axis. The axis may have any length, as it is
// normalised here.
Vector3 without(Vector3 vector, Vector3 axis) {
    axis = direction_of(axis);
    return vector - axis * glm::dot(vector, axis);
}

// The signed angle in degrees from one direction to the other, seen along the axis. From (0, 0, 1)
// to (1, 0, 0) around (0, 1, 0) it is +90, and -90 the other way round.
float AngleAroundAxis(Vector3 dirA, Vector3 dirB, Vector3 axis) {
    dirA = without(dirA, axis);
    dirB = without(dirB, axis);
    const Vector3 normal = glm::cross(dirA, dirB);
    const float cosine = glm::dot(dirA, dirB);
    // A direction along the axis leaves nothing in the plane, so there is no angle to measure.
    if (normal == Vector3(0) && cosine == 0) return 0;
    const float degrees = glm::degrees(std::atan2(glm::length(normal), cosine));
    return glm::dot(axis, normal) < 0 ? -degrees : degrees;
}

Vector3 turned_towards(Vector3 from, Vector3 to, float share) {
    return engine::share_of(engine::rotation_between(from, to), share) * from;
}

// A bone without a parent has its local rotation in the world's space already.
Quaternion parent_rotation(const Transform& bone) {
    return bone.parent() ? bone.parent()->rotation() : engine::kNoRotation;
}

// The first child stands for the bone's direction; a bone without children has none and gives
// zero.
Vector3 pointing(const Transform& bone) {
    return bone.children().empty() ? Vector3(0) : bone.children()[0]->position() - bone.position();
}

}  // namespace

void HeadLookController::SetSegment(std::string_view firstBoneFullName,
                                    std::string_view secondBoneFullName,
                                    float thresholdAngleDifference, float bendingMultiplier,
                                    float maxAngleDifference, float maxBendingAngle,
                                    float responsiveness) {
    // The names are looked up at once, so the root has to be set before; otherwise the call adds
    // nothing.
    if (!rootNode) return;
    Transform* const first = find_bone(*rootNode, firstBoneFullName);
    Transform* const last = find_bone(*rootNode, secondBoneFullName);
    if (!first || !last) return;
    segments.push_back({first, last, thresholdAngleDifference, bendingMultiplier,
                        maxAngleDifference, maxBendingAngle, responsiveness});
}

void HeadLookController::SetNonAffectedBone(std::string_view boneFullName, float effect) {
    Transform* const joint = rootNode ? find_bone(*rootNode, boneFullName) : nullptr;
    if (joint) nonAffectedJoints.push_back({joint, effect});
}

// `bends_` stays, so that bones which are bent at this moment are still straightened.
void HeadLookController::ClearDatas() {
    segments.clear();
    nonAffectedJoints.clear();
}

void HeadLookController::Init() {
    // Other controllers on the object may share these bones. Their bends must be gone too, or they
    // would become part of the reference pose.
    for (HeadLookController* each : object().components<HeadLookController>()) each->straighten();
    mInit = true;
    for (BendingSegment& segment : segments) {
        // A segment that lost a bone keeps this list empty, and `bend` skips it for that.
        segment.origRotations.clear();
        if (!rootNode || !segment.firstTransform || !segment.lastTransform) continue;
        // Leads from the root's space to that of the first bone's parent. The reference directions
        // kept there follow the body as it turns.
        const Quaternion from_root =
            glm::conjugate(parent_rotation(*segment.firstTransform)) * rootNode->rotation();
        segment.referenceLookDir = from_root * direction_of(headLookVector);
        segment.dirUp = segment.referenceUpDir = from_root * direction_of(headUpVector);
        segment.angleH = segment.angleV = 0;
        // Both ends are stored, so a head right below a neck gives two entries. Their number later
        // divides the bend.
        for (const Transform* bone = segment.lastTransform.get(); bone; bone = bone->parent()) {
            segment.origRotations.push_back(bone->local_rotation());
            if (bone == segment.firstTransform.get()) break;
        }
    }
}

float HeadLookController::BendingSegment::limited(float degrees) const {
    const float off = std::abs(degrees);
    // The threshold is subtracted rather than just compared, so the bend grows from 0 instead of
    // jumping once the target is noticed.
    const float noticed = std::max(0.0f, off - thresholdAngleDifference);
    // The second term keeps the lag within bounds. With 0, 0.6, 30 and 80, a target at 60 degrees
    // gives max(36, 30) = 36, one at 100 gives max(60, 70) = 70, and one at 120 gives 90, which is
    // cut to 80.
    const float size = std::max(noticed * std::abs(bendingMultiplier), off - maxAngleDifference);
    const float bend = (degrees < 0) == (bendingMultiplier < 0) ? size : -size;
    return std::max(-maxBendingAngle, std::min(bend, maxBendingAngle));
}

// Measures the target in the space of the first bone's parent, smooths the two angles and returns
// the turn from the reference look to the new one, in the world's space.
Quaternion HeadLookController::BendingSegment::turn_towards(Vector3 target, float seconds) {
    const Quaternion parent = parent_rotation(*firstTransform);
    const Vector3 goal = glm::conjugate(parent) * direction_of(target - lastTransform->position());
    const float h = AngleAroundAxis(referenceLookDir, goal, referenceUpDir);
    // Up and down is measured from the goal's own level part. A goal 45 degrees above it gives
    // -45, and turning by a negative angle around the side axis below lifts the look.
    const float v =
        AngleAroundAxis(without(goal, referenceUpDir), goal, glm::cross(referenceUpDir, goal));
    // Clamped, so that a long frame arrives at the goal instead of overshooting it.
    const float share = engine::clamp01(seconds * responsiveness);
    // One target that is no number mustn't spoil the smoothed angles for good.
    if (std::isfinite(h + v)) {
        angleH = glm::mix(angleH, limited(h), share);
        angleV = glm::mix(angleV, limited(v), share);
    }

    // The rightmost turn comes first: up or down around the side axis of the reference, then
    // sideways around its up.
    const Vector3 look =
        engine::rotation_around(referenceUpDir, angleH) *
        engine::rotation_around(glm::cross(referenceUpDir, referenceLookDir), angleV) *
        referenceLookDir;
    // The up direction trails behind to avoid sudden rolls. A partial turn may leave it aslant to
    // the look, hence the second projection.
    dirUp = turned_towards(dirUp, without(referenceUpDir, look), seconds * kUpResponsiveness);
    dirUp = direction_of(without(dirUp, look));
    if (dirUp == Vector3(0)) dirUp = referenceUpDir;
    return parent * engine::look_rotation(look, dirUp) *
           glm::conjugate(parent * engine::look_rotation(referenceLookDir, referenceUpDir));
}

void HeadLookController::bend(BendingSegment& segment, float seconds) {
    const std::size_t chainLength = segment.origRotations.size();
    if (chainLength == 0 || !segment.firstTransform || !segment.lastTransform) return;
    const auto each_bone = [&](auto act) {
        Transform* bone = segment.lastTransform.get();
        for (std::size_t i = 0; i < chainLength && bone; ++i, bone = bone->parent()) act(*bone, i);
    };
    // Comes before `turn_towards`, which measures from where the last bone then stands.
    if (overrideAnimation) {
        each_bone([&](Transform& bone, std::size_t i) {
            set_local_rotation(bone, segment.origRotations[i]);
        });
    }
    // Each turn carries the bones below it along, so equal parts add up at the last one: 40
    // degrees over two bones are 20 each, and the last is turned by 40.
    const Quaternion part =
        engine::share_of(segment.turn_towards(target, seconds), effect / float(chainLength));
    each_bone([&](Transform& bone, std::size_t) { turn(bone, part); });
}

void HeadLookController::late_update() {
    const float seconds = engine::Time::delta();
    if (!mInit || seconds == 0) return;
    // Has to happen before the first segment bends, since that may carry these joints along.
    for (NonAffectedJoints& kept : nonAffectedJoints) {
        if (kept.joint) kept.unbent = pointing(*kept.joint);
    }
    for (BendingSegment& segment : segments) bend(segment, seconds);
    for (const NonAffectedJoints& kept : nonAffectedJoints) {
        if (!kept.joint) continue;
        const Vector3 bent = pointing(*kept.joint);
        // Turns the joint back from where the bend took it. Carried by 20 degrees with an effect
        // of 0.3, it ends 6 degrees from its unbent direction.
        turn(*kept.joint,
             engine::rotation_between(bent, turned_towards(kept.unbent, bent, kept.effect)));
    }
}

// A bone may be logged several times in one step, first by the override and then by the bend. A
// rotation that is no number is dropped before it reaches the bone or the log.
void HeadLookController::set_local_rotation(Transform& bone, Quaternion rotation) {
    if (!std::isfinite(glm::dot(rotation, rotation))) return;
    bends_.push_back({&bone, bone.local_rotation(), rotation});
    bone.set_local_rotation(rotation);
}

// `by` is a turn in the world's space; the parent's rotation is taken out again to get a local
// one.
void HeadLookController::turn(Transform& bone, Quaternion by) {
    set_local_rotation(
        bone, glm::normalize(glm::conjugate(parent_rotation(bone)) * by * bone.rotation()));
}

void HeadLookController::straighten() {
    // Backwards, because each entry expects the bone as it left it: A to B and B to C are undone
    // as C, B, A.
    for (; !bends_.empty(); bends_.pop_back()) {
        const Bend& last = bends_.back();
        if (!last.bone) continue;
        if (last.bone->local_rotation() == last.after) {
            last.bone->set_local_rotation(last.before);
        } else {
            leave_to_others(last);
        }
    }
}

// Who has bent it further goes back to where this one began. What anybody else has turned since is
// theirs.
void HeadLookController::leave_to_others(const Bend& bend) {
    for (engine::Component* component : object().all_components()) {
        auto* const other = engine::as<HeadLookController>(component);
        if (!other || other == this) continue;
        for (Bend& further : other->bends_) {
            // If this one turned A to B and the other B to C, the other's entry becomes A to C,
            // and its own `straighten` then ends at A.
            if (further.bone == bend.bone && further.before == bend.after) {
                further.before = bend.before;
            }
        }
    }
}

void HeadLookController::describe(engine::Describe<HeadLookController>& c) {
    using H = HeadLookController;
    // Segments and joints aren't among the stored fields; they come from calls of `SetSegment` and
    // `SetNonAffectedBone`.
    c.base<Component>()
        .stored<&H::rootNode>("rootNode")
        .stored<&H::headLookVector>("headLookVector")
        .stored<&H::headUpVector>("headUpVector")
        .stored<&H::target>("target")
        .stored<&H::effect>("effect")
        .stored<&H::overrideAnimation>("overrideAnimation")
        .function<&H::SetTargetPos>("SetTargetPos", "pos")
        .function<&H::SetSegment>(
            "SetSegment",
            "firstBoneFullName, secondBoneFullName, thresholdAngleDifference, bendingMultiplier, "
            "maxAngleDifference, maxBendingAngle, responsiveness")
        .function<&H::SetNonAffectedBone>("SetNonAffectedBone", "boneFullName, effect")
        .function<&H::SetRootTransform>("SetRootTransform", "rootTrans")
        .function<&H::ClearDatas>("ClearDatas")
        .function<&H::Init>("Init");
}

}  // namespace client
