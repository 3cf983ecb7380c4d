/*
 * Turns Euler angles into quaternions and back, and builds rotations and matrices from directions
 * and poses. from_euler and to_euler are a pair: the second reads its sines and cosines from the
 * matrix that the first one's order of y * x * z gives, so a change of order in one must be made
 * in the other.
 */
#include "engine/math.h"

#include <algorithm>
#include <cmath>

namespace engine {
namespace {

constexpr float kDegrees = 57.29577951308232f;

float full_circle(float radians) {
    const float degrees = std::fmod(radians * kDegrees, 360.0f);
    const float positive = degrees < 0 ? degrees + 360.0f : degrees;
    // A tiny negative angle such as -0.000001 rounds to exactly 360 when 360 is added, and this
    // brings it back to 0.
    return positive >= 360.0f ? 0.0f : positive;
}

}  // namespace

Quaternion from_euler(Vector3 degrees) {
    // A quaternion holds half the angle, so one division both halves and turns degrees into
    // radians: 90 gives about 0.785.
    const Vector3 half = degrees / (2 * kDegrees);
    const Quaternion x{std::cos(half.x), std::sin(half.x), 0, 0};
    const Quaternion y{std::cos(half.y), 0, std::sin(half.y), 0};
    const Quaternion z{std::cos(half.z), 0, 0, std::sin(half.z)};
    return y * x * z;
}

Vector3 to_euler(Quaternion q) {
    const glm::mat3 m = glm::mat3_cast(q);  // m[column][row]
    const float sine = std::clamp(-m[2][1], -1.0f, 1.0f);
    const float x = std::asin(sine);
    if (std::abs(sine) > 0.999999f) {
        // Looking straight up or down, y and z turn about the same line: give it all to y.
        return {full_circle(x), full_circle(std::atan2(-m[0][2], m[0][0])), 0};
    }
    return {full_circle(x), full_circle(std::atan2(m[2][0], m[2][2])),
            full_circle(std::atan2(m[0][1], m[1][1]))};
}

Quaternion look_rotation(Vector3 forward, Vector3 up) {
    const float length = glm::length(forward);
    // Written with a negation so that a length that is no number ends here too.
    if (!(length > 0)) return kNoRotation;
    const Vector3 z = forward / length;
    Vector3 x = glm::cross(up, z);
    // When up is zero or parallel to forward the cross product vanishes, and normalizing it would
    // give no numbers. The axis that replaces up is chosen not to be nearly parallel to z itself.
    if (glm::dot(x, x) < 1e-12f) x = glm::cross(std::abs(z.y) < 0.9f ? kUp : kForward, z);
    x = glm::normalize(x);
    return glm::quat_cast(glm::mat3(x, glm::cross(z, x), z));
}

Matrix4x4 pose_matrix(Vector3 position, Quaternion rotation, Vector3 scale) {
    Matrix4x4 m = glm::mat4_cast(rotation);
    // Scaling the columns applies the scale before the rotation, along the object's own axes.
    m[0] *= scale.x;
    m[1] *= scale.y;
    m[2] *= scale.z;
    m[3] = Vector4(position, 1);
    return m;
}

}  // namespace engine
