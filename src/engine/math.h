// The value types of space and colour, and the conventions that all of the engine follows.
//
// x is right, y up, z forward, left-handed. Matrices act on column vectors, A * B applies B first.
// Euler angles are degrees, applied about z, then x, then y: (0, 90, 0) turns forward into right.
// Everything is single precision; nothing here assumes that numbers are finite.
#pragma once

#include <cstdint>
#include <glm/gtc/quaternion.hpp>
#include <glm/mat4x4.hpp>
#include <glm/vec2.hpp>
#include <glm/vec3.hpp>
#include <glm/vec4.hpp>
#include <type_traits>

static_assert(GLM_CONFIG_CLIP_CONTROL & GLM_CLIP_CONTROL_LH_BIT, "the build sets this for all");

namespace engine {

using Vector2 = glm::vec2;
using Vector3 = glm::vec3;
using Vector4 = glm::vec4;
using Quaternion = glm::quat;
using Matrix4x4 = glm::mat4;

struct Color {
    float r = 0, g = 0, b = 0, a = 1;
    bool operator==(const Color&) const = default;
};

struct Color32 {
    std::uint8_t r = 0, g = 0, b = 0, a = 255;
    bool operator==(const Color32&) const = default;
};

struct Rect {
    float x = 0, y = 0, width = 0, height = 0;
    bool operator==(const Rect&) const = default;
};

struct Ray {
    Vector3 origin{0}, direction{0, 0, 1};
};

// An axis-aligned box, kept as its middle and half its size.
struct Bounds {
    Vector3 center{0}, extents{0};
    bool operator==(const Bounds&) const = default;
};

// The points p with dot(normal, p) + distance == 0.
struct Plane {
    Vector3 normal{0, 1, 0};
    float distance = 0;
};

inline constexpr Vector3 kRight{1, 0, 0};
inline constexpr Vector3 kUp{0, 1, 0};
inline constexpr Vector3 kForward{0, 0, 1};
inline constexpr Quaternion kNoRotation{1, 0, 0, 0};  // w, x, y, z

// A number as another type of number. Whole ones are made toward zero and by way of 64 bits, since
// scripts also hand over unsigned values as negative ones; what has no place there gives 0.
template <typename T>
T number_cast(double value) {
    if constexpr (std::is_floating_point_v<T>) {
        return static_cast<T>(value);
    } else if (value >= -0x1p63 && value < 0x1p63) {
        return static_cast<T>(static_cast<std::int64_t>(value));
    } else if (value >= 0x1p63 && value < 0x1p64) {
        return static_cast<T>(static_cast<std::uint64_t>(value));
    } else {
        return T();
    }
}

Quaternion from_euler(Vector3 degrees);

// The angles that give this rotation, each from 0 up to 360.
Vector3 to_euler(Quaternion rotation);

// The rotation that turns forward into `forward` with its up as near to `up` as it can be.
Quaternion look_rotation(Vector3 forward, Vector3 up = kUp);

Matrix4x4 pose_matrix(Vector3 position, Quaternion rotation, Vector3 scale);

}  // namespace engine
