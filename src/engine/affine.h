// Matrices that only move, turn and scale, as those of transforms and bones do: their last row is
// 0 0 0 1, which saves a quarter of a product's work.
#pragma once

#include "engine/math.h"
#include "engine/wide.h"

namespace engine {

inline Matrix4x4 affine_product(const Matrix4x4& a, const Matrix4x4& b) {
    const Wide x = wide(a[0]), y = wide(a[1]), z = wide(a[2]);
    const auto column = [&](const Vector4& v) { return x * v.x + y * v.y + z * v.z; };
    return {narrow(column(b[0])), narrow(column(b[1])), narrow(column(b[2])),
            narrow(column(b[3]) + wide(a[3]))};
}

// Its three rows that say something, as shaders take them.
inline glm::mat3x4 affine_rows(const Matrix4x4& m) {
    const Wide a = wide(m[0]), b = wide(m[1]), c = wide(m[2]), d = wide(m[3]);
    const Wide low_ab = __builtin_shufflevector(a, b, 0, 4, 1, 5);
    const Wide low_cd = __builtin_shufflevector(c, d, 0, 4, 1, 5);
    const Wide high_ab = __builtin_shufflevector(a, b, 2, 6, 3, 7);
    const Wide high_cd = __builtin_shufflevector(c, d, 2, 6, 3, 7);
    return {narrow(__builtin_shufflevector(low_ab, low_cd, 0, 1, 4, 5)),
            narrow(__builtin_shufflevector(low_ab, low_cd, 2, 3, 6, 7)),
            narrow(__builtin_shufflevector(high_ab, high_cd, 0, 1, 4, 5))};
}

// Whether it turns things over, as a scale with one negative part does: triangles then show their
// other sides.
inline bool mirrors(const Matrix4x4& matrix) { return glm::determinant(glm::mat3(matrix)) < 0; }

}  // namespace engine
