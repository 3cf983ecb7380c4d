// Matrices that only move, turn and scale, as those of transforms and bones do: their last row is
// 0 0 0 1, which saves a quarter of a product's work.
#pragma once

#include "engine/math.h"

namespace engine {

inline Matrix4x4 affine_product(const Matrix4x4& a, const Matrix4x4& b) {
    const auto column = [&a](const Vector4& v) { return a[0] * v.x + a[1] * v.y + a[2] * v.z; };
    return {column(b[0]), column(b[1]), column(b[2]), column(b[3]) + a[3]};
}

}  // namespace engine
