// Spheres and capsules on the bones of a model, which spring bones are pushed out of. They have
// nothing to do with the engine's colliders.
//
// Their radii follow the bone's scale as it was at the last `Reset`, their place its pose as it was
// at the last `RefreshBounds`. Everything that they take and give is in the world's space.
#pragma once

#include <optional>

#include "engine/math.h"
#include "engine/scene/component.h"

namespace client {

enum class CollisionType : int { SPHERE, CAPSULE };
enum class CollisionDirection : int { X, Y, Z };

class SpBoneCollisionBase : public engine::Component {
public:
    using Vector3 = engine::Vector3;

    // Where a triangle reaches into a collider.
    struct Contact {
        Vector3 hitPoint;   // the triangle's nearest point
        Vector3 linePoint;  // and that of the centre or axis
        float minDist;      // how deep
        Vector3 triNormal;  // by the order of the corners, and as long as twice their area
    };

    float Radius = 0.05f;  // both in the bone's space
    Vector3 Center{0};

    virtual void Reset() = 0;
    virtual void RefreshBounds() = 0;

    // The nearest place where a ball is outside. One on the very centre or axis stays.
    virtual Vector3 ColliderByPoint(Vector3 point, float radius) const = 0;
    virtual std::optional<Contact> ColliderByFace(Vector3 a, Vector3 b, Vector3 c) const = 0;

    void awake() override { Reset(); }

    static void describe(engine::Describe<SpBoneCollisionBase>& c);

protected:
    float world_radius() const;
};

class SpBoneSphereCollision : public SpBoneCollisionBase {
public:
    void Reset() override { mRadius = world_radius(); }
    void RefreshBounds() override;
    Vector3 ColliderByPoint(Vector3 point, float radius) const override;
    std::optional<Contact> ColliderByFace(Vector3 a, Vector3 b, Vector3 c) const override;

    static void describe(engine::Describe<SpBoneSphereCollision>& c);

private:
    Vector3 mPosition{0};
    float mRadius = 0;
};

// Its head is at the negative end for X, and at the positive one for Y and Z. It tapers only for
// triangles: a ball meets the larger radius everywhere.
class SpBoneCapsuleCollision : public SpBoneCollisionBase {
public:
    Vector3 EulerAngles{0};  // of its axis, against the bone's
    float HeadRadiusScale = 1, TailRadiusScale = 1;
    float Height = 0.2f;  // without the caps, and not scaled. Without any it is a sphere
    CollisionDirection Direction = CollisionDirection::Y;

    void Reset() override;
    void RefreshBounds() override;
    Vector3 ColliderByPoint(Vector3 point, float radius) const override;
    std::optional<Contact> ColliderByFace(Vector3 a, Vector3 b, Vector3 c) const override;

    static void describe(engine::Describe<SpBoneCapsuleCollision>& c);

private:
    float mHeadRadius = 0, mTailRadius = 0;
    engine::Quaternion mLocalRotation = engine::kNoRotation;
    Vector3 mPointA{0};       // the head
    Vector3 mCapsuleLine{0};  // from there to the tail
};

}  // namespace client
