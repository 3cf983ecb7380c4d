#include "engine/rotations.h"

#include <algorithm>
#include <cmath>

namespace engine {

Vector3 direction_of(Vector3 vector) {
    const float length = glm::length(vector);
    return length > 0 ? vector / length : Vector3(0);
}

Quaternion rotation_between(Vector3 from, Vector3 to) {
    from = direction_of(from);
    to = direction_of(to);
    const float cosine = glm::dot(from, to);
    if (cosine < -0.999999f) {
        const Vector3 aside = std::abs(from.y) < 0.9f ? kUp : kRight;
        return rotation_around(glm::cross(aside, from), 180);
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
