// Rotations as poses keep them: four numbers x, y, z, w, like every other value of a pose.
#pragma once

#include <cmath>

#include "engine/math.h"

namespace engine {

inline Vector4 pose_value(Quaternion q) { return {q.x, q.y, q.z, q.w}; }
inline Quaternion pose_rotation(const Vector4& v) { return Quaternion(v.w, v.x, v.y, v.z); }

inline Vector4 unit_rotation(const Vector4& v) {
    const float square = glm::dot(v, v);
    return square > 0 && std::isfinite(square) ? v * (1 / std::sqrt(square)) : Vector4(0, 0, 0, 1);
}

// The short way round, at an even pace.
inline Vector4 mix_rotations(const Vector4& from, Vector4 to, float share) {
    float cosine = glm::dot(from, to);
    if (cosine < 0) {
        to = -to;
        cosine = -cosine;
    }
    constexpr float kNear = 0.97f;  // 28 degrees: the chord is within 0.03 degrees of the arc
    if (cosine > kNear) return glm::normalize(from + (to - from) * share);
    const float angle = std::acos(cosine);
    return unit_rotation(from * std::sin(angle * (1 - share)) + to * std::sin(angle * share));
}

}  // namespace engine
