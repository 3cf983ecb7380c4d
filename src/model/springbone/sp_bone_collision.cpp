/*
 * Pushes balls out of spheres and capsules and tells how deep a triangle reaches into them.
 * `Reset` works out the radii and `RefreshBounds` the place, and the queries read just these
 * results, so a collider whose bone has moved needs `RefreshBounds` first. For a ball, a capsule
 * comes down to a sphere around the nearest point of its axis.
 */
#include "model/springbone/sp_bone_collision.h"

#include <algorithm>
#include <cmath>

#include "core/math/math_utils.h"
#include "engine/object/describe.h"
#include "engine/scene/transform.h"

namespace client {
namespace {

using engine::Vector3;
using Contact = SpBoneCollisionBase::Contact;

constexpr float kThroughCore = 0.001f;  // a squared distance that counts as none
// Widens a capsule for triangles but not for balls: 0.05 counts as 0.0525.
constexpr float kCapsuleMargin = 1.05f;

Vector3 out_of_ball(Vector3 point, Vector3 center, float radius) {
    const Vector3 away = point - center;
    const float squared = glm::dot(away, away);
    // Written as a negation so that a distance that is no number leaves the point alone too, as
    // does the very centre, which has no way out.
    if (!(squared > 0 && squared < radius * radius)) return point;
    return center + away * (radius / std::sqrt(squared));
}

std::optional<Contact> ball_contact(Vector3 center, float radius, Vector3 a, Vector3 b, Vector3 c) {
    const Vector3 nearest = MathUtils::ClosestPoint(a, b, c, center);
    const float squared = glm::dot(nearest - center, nearest - center);
    // Closer than about 0.03 the depth is the whole radius.
    const bool through = squared < kThroughCore;
    if (!through && squared > radius * radius) return {};
    return Contact{nearest, center, through ? radius : radius - std::sqrt(squared),
                   glm::cross(b - a, c - a)};
}

}  // namespace

float SpBoneCollisionBase::world_radius() const {
    // The scale along x stands for all axes, without its sign: a radius of 0.05 on a bone mirrored
    // at -2 becomes 0.1.
    return Radius * std::abs(transform().world_scale().x);
}

void SpBoneSphereCollision::RefreshBounds() { mPosition = transform().point_to_world(Center); }

Vector3 SpBoneSphereCollision::ColliderByPoint(Vector3 point, float radius) const {
    return out_of_ball(point, mPosition, mRadius + radius);
}

std::optional<Contact> SpBoneSphereCollision::ColliderByFace(Vector3 a, Vector3 b,
                                                             Vector3 c) const {
    return ball_contact(mPosition, mRadius, a, b, c);
}

void SpBoneCapsuleCollision::Reset() {
    mHeadRadius = world_radius() * HeadRadiusScale;
    mTailRadius = world_radius() * TailRadiusScale;
    mLocalRotation = engine::from_euler(EulerAngles);
    RefreshBounds();
}

void SpBoneCapsuleCollision::RefreshBounds() {
    constexpr Vector3 kToTail[]{{1, 0, 0}, {0, -1, 0}, {0, 0, -1}};
    // With a direction outside the enum the last line and head stay. The cast makes negative
    // values large, so one comparison is enough.
    if (std::size_t(Direction) >= std::size(kToTail)) return;
    mCapsuleLine = transform().rotation() * mLocalRotation * kToTail[int(Direction)] * Height;
    // `Center` is the middle of the axis, so the head lies half a line before it.
    mPointA = transform().point_to_world(Center) - mCapsuleLine * 0.5f;
}

Vector3 SpBoneCapsuleCollision::ColliderByPoint(Vector3 point, float radius) const {
    const float along = glm::dot(point - mPointA, mCapsuleLine);
    // The share of the way from head to tail: 0.15 along a line of 0.2 gives 0.03 / 0.04 = 0.75.
    // Without a height `along` is 0, which also avoids dividing by zero.
    const float share =
        along > 0 ? std::min(along / glm::dot(mCapsuleLine, mCapsuleLine), 1.0f) : 0;
    return out_of_ball(point, mPointA + mCapsuleLine * share,
                       std::max(mHeadRadius, mTailRadius) + radius);
}

std::optional<Contact> SpBoneCapsuleCollision::ColliderByFace(Vector3 a, Vector3 b,
                                                              Vector3 c) const {
    const float widest = std::max(mHeadRadius, mTailRadius);
    if (mCapsuleLine == Vector3(0)) return ball_contact(mPointA, widest, a, b, c);

    const auto nearest =
        MathUtils::GetSegment2TriangleSquared(mPointA, mCapsuleLine, a, b - a, c - a);
    Contact contact{a + (b - a) * nearest.u + (c - a) * nearest.v,
                    mPointA + mCapsuleLine * nearest.t, widest, nearest.triNormal};
    if (nearest.squared < kThroughCore) return contact;
    // The taper follows the square of the way: from 0.1 to 0.05 the radius halfway is 0.0875,
    // before the margin.
    const float radius =
        (mHeadRadius + nearest.t * nearest.t * (mTailRadius - mHeadRadius)) * kCapsuleMargin;
    if (nearest.squared > radius * radius) return {};
    contact.minDist = radius - std::sqrt(nearest.squared);
    return contact;
}

void SpBoneCollisionBase::describe(engine::Describe<SpBoneCollisionBase>& c) {
    c.base<Component>()
        .stored<&SpBoneCollisionBase::Radius>("_Radius")
        .stored<&SpBoneCollisionBase::Center>("_Center");
}

void SpBoneSphereCollision::describe(engine::Describe<SpBoneSphereCollision>& c) {
    c.base<SpBoneCollisionBase>();
}

void SpBoneCapsuleCollision::describe(engine::Describe<SpBoneCapsuleCollision>& c) {
    using Capsule = SpBoneCapsuleCollision;
    // Changed angles and radius scales count from the next `Reset`, height and direction from the
    // next `RefreshBounds`.
    c.base<SpBoneCollisionBase>()
        .stored<&Capsule::EulerAngles>("_Rotation")
        .stored<&Capsule::HeadRadiusScale>("_HeadRadiusScale")
        .stored<&Capsule::TailRadiusScale>("_TailRadiusScale")
        .stored<&Capsule::Height>("_Height")
        .stored<&Capsule::Direction>("_Direction");
}

}  // namespace client
