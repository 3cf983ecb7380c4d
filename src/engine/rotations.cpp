/*
 * Makes directions and rotations that stay defined for bad input: a vector without direction
 * becomes zero, which then leads to no turn.
 */
#include "engine/rotations.h"

#include <cmath>

#include "engine/finite.h"

namespace engine {
namespace {

template <typename Vector>
Vector unit_or_zero(Vector vector) {
    constexpr float kNoLength = 1e-5f;
    const float length = glm::length(vector);
    return length > kNoLength && std::isfinite(length) ? vector / length : Vector(0);
}

}  // namespace

Vector3 direction_of(Vector3 vector) { return unit_or_zero(vector); }
Vector4 direction_of(Vector4 vector) { return unit_or_zero(vector); }

Quaternion rotation_between(Vector3 from, Vector3 to) {
    from = direction_of(from);
    to = direction_of(to);
    const float cosine = glm::dot(from, to);
    // Near opposite directions both `1 + cosine` and the cross product vanish, so the axis is
    // taken from the part of up that is square to `from`.
    if (cosine < -0.999999f) {
        const Vector3 upright = direction_of(kUp - from * from.y);
        return rotation_around(upright == Vector3(0) ? kRight : upright, 180);
    }
    const Vector3 axis = glm::cross(from, to);
    // Normalizing halves the angle: at 90 degrees, 1 and an axis of length 1 both become 0.707,
    // the cosine and sine of 45. A zero direction gives (1, 0, 0, 0), no turn.
    return glm::normalize(Quaternion(1 + cosine, axis.x, axis.y, axis.z));
}

Quaternion rotation_around(Vector3 axis, float degrees) {
    axis = direction_of(axis);
    return axis == Vector3(0) ? kNoRotation : glm::angleAxis(glm::radians(degrees), axis);
}

Quaternion share_of(Quaternion rotation, float share) {
    return glm::normalize(glm::slerp(kNoRotation, rotation, clamp01(share)));
}

}  // namespace engine
