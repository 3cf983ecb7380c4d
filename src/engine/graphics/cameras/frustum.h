// `Frustum`: what lies inside the clip space of a matrix, such as a camera's or a projector's.
#pragma once

#include <algorithm>
#include <span>

#include "engine/math.h"

namespace engine {

class Frustum {
public:
    explicit Frustum(const Matrix4x4& view_projection) {
        const Matrix4x4 rows = glm::transpose(view_projection);
        for (int axis = 0; axis < 3; ++axis) {
            planes_[axis * 2] = rows[3] + rows[axis];
            planes_[axis * 2 + 1] = rows[3] - rows[axis];
        }
    }

    bool sees(const Bounds& box) const {
        return std::ranges::all_of(planes_, [&](const Vector4& plane) {
            const Vector3 normal(plane);
            return glm::dot(normal, box.center) + plane.w +
                       glm::dot(glm::abs(normal), box.extents) >=
                   0;
        });
    }

    // Their normals point inwards, and have any length.
    std::span<const Vector4, 6> planes() const { return planes_; }

private:
    Vector4 planes_[6];
};

}  // namespace engine
