// Boxes around things: gathered from points and other boxes, and moved.
#pragma once

#include <limits>

#include "engine/math.h"

namespace engine {

// The box around all that was added.
class Extent {
public:
    void add(const Vector3& point) {
        low_ = glm::min(low_, point);
        high_ = glm::max(high_, point);
    }
    void add(const Bounds& box) {
        add(box.center - box.extents);
        add(box.center + box.extents);
    }

    bool empty() const { return !(low_.x <= high_.x); }
    Bounds bounds() const {
        return empty() ? Bounds() : Bounds{(low_ + high_) * 0.5f, (high_ - low_) * 0.5f};
    }

private:
    Vector3 low_{std::numeric_limits<float>::infinity()}, high_ = -low_;
};

// The box around this one once it is moved, turned and scaled.
inline Bounds transformed(const Bounds& box, const Matrix4x4& by) {
    return {by * Vector4(box.center, 1), glm::abs(Vector3(by[0])) * box.extents.x +
                                             glm::abs(Vector3(by[1])) * box.extents.y +
                                             glm::abs(Vector3(by[2])) * box.extents.z};
}

}  // namespace engine
