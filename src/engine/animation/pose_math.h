// Rotations as poses keep them: four numbers x, y, z, w, like every other value of a pose.
#pragma once

#include <cmath>

#include "engine/math.h"
#include "engine/wide.h"

namespace engine {

inline Vector4 pose_value(Quaternion q) { return {q.x, q.y, q.z, q.w}; }
inline Quaternion pose_rotation(const Vector4& v) { return Quaternion(v.w, v.x, v.y, v.z); }

inline Wide unit_rotation(Wide v) {
    const float square = sum_of(v * v);
    return square > 0 && square < INFINITY ? v / std::sqrt(square) : Wide{0, 0, 0, 1};
}
inline Vector4 unit_rotation(const Vector4& v) { return narrow(unit_rotation(wide(v))); }

// The short way round. The pace is even enough where both are near, or their shares change slowly.
inline Vector4 blend_rotations(const Vector4& from, const Vector4& to, float share) {
    const Wide a = wide(from), b = wide(to);
    return narrow(unit_rotation(a * (1 - share) + b * (sum_of(a * b) < 0 ? -share : share)));
}

// The short way round, at an even pace.
inline Vector4 mix_rotations(const Vector4& from, const Vector4& to, float share) {
    const float cosine = sum_of(wide(from) * wide(to));
    constexpr float kNear = 0.97f;  // 28 degrees: the chord is within 0.03 degrees of the arc
    if (std::abs(cosine) > kNear) return blend_rotations(from, to, share);
    const float angle = std::acos(std::abs(cosine));
    const float of_to = std::sin(angle * share);
    return unit_rotation(from * std::sin(angle * (1 - share)) + to * (cosine < 0 ? -of_to : of_to));
}

}  // namespace engine
