// From one transform's space into another's, by way of their nearest common parent.
//
// The UI stands far from the world's origin, where positions are a twentieth of a pixel apart.
// What goes through the world's space comes back that much off; what goes this way is exact, and
// stays the same to the bit while both transforms move together.
#pragma once

#include <span>

#include "ui/toolkit/ui_types.h"

namespace client {

// Null stands for the world.
Matrix4x4 space_between(const Transform* from, const Transform* to);

inline Vector3 transformed(const Matrix4x4& m, Vector3 point) {
    return m[0] * point.x + m[1] * point.y + m[2] * point.z + m[3];
}

inline Corners transformed(const Matrix4x4& m, Corners points) {
    for (Vector3& point : points) point = transformed(m, point);
    return points;
}

inline Sides sides_of(const Corners& c) {
    return {(c[0] + c[1]) / 2.0f, (c[1] + c[2]) / 2.0f, (c[2] + c[3]) / 2.0f, (c[3] + c[0]) / 2.0f};
}

// The smallest box around some points; a box of nothing at the origin while there are none.
class Enclosure {
public:
    void add(std::span<const Vector3> points) {
        if (points.empty()) return;
        Vector3 low = empty_ ? points[0] : low_, high = empty_ ? points[0] : high_;
        for (const Vector3& point : points) {
            low = glm::min(low, point);
            high = glm::max(high, point);
        }
        low_ = low;
        high_ = high;
        empty_ = false;
    }
    bool empty() const { return empty_; }
    Bounds bounds() const { return {(low_ + high_) / 2.0f, (high_ - low_) / 2.0f}; }

private:
    Vector3 low_{0}, high_{0};
    bool empty_ = true;
};

}  // namespace client
