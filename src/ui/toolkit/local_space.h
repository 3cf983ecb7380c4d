// From one transform's space into another's, by way of their nearest common parent.
//
// The UI stands far from the world's origin, where positions are a twentieth of a pixel apart.
// What goes through the world's space comes back that much off; what goes this way is exact, and
// stays the same to the bit while both transforms move together.
#pragma once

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

}  // namespace client
