#include "engine/rotations.h"

#include <algorithm>

namespace engine {

constexpr float kNoLength = 1e-5f;

Vector3 direction_of(Vector3 vector) {
    const float length = glm::length(vector);
    return length > kNoLength ? vector / length : Vector3(0);
}

Quaternion rotation_between(Vector3 from, Vector3 to) {
    from = direction_of(from);
    to = direction_of(to);
    const float cosine = glm::dot(from, to);
    if (cosine < -0.999999f) {
        const Vector3 upright = direction_of(kUp - from * from.y);
        return rotation_around(upright == Vector3(0) ? kRight : upright, 180);
    }
    const Vector3 axis = glm::cross(from, to);
    return glm::normalize(Quaternion(1 + cosine, axis.x, axis.y, axis.z));
}

Quaternion rotation_around(Vector3 axis, float degrees) {
    axis = direction_of(axis);
    return axis == Vector3(0) ? kNoRotation : glm::angleAxis(glm::radians(degrees), axis);
}

Quaternion share_of(Quaternion rotation, float share) {
    return glm::normalize(glm::slerp(kNoRotation, rotation, std::clamp(share, 0.0f, 1.0f)));
}

}  // namespace engine
