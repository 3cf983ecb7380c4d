// `Convex`: all points within `radius` of the hull of up to eight points: a box, a sphere, a
// capsule or a triangle.
#pragma once

#include <array>
#include <initializer_list>

#include "engine/math.h"

namespace engine {

struct Convex {
    std::array<Vector3, 8> points;
    int count = 0;
    float radius = 0;

    Convex() = default;
    Convex(std::initializer_list<Vector3> hull, float radius = 0) : radius(radius) {
        for (const Vector3& point : hull) points[std::size_t(count++)] = point;
    }

    // The hull's outermost point that way.
    Vector3 farthest(Vector3 direction) const;
    Bounds bounds() const;
};

// Touching counts.
bool overlap(const Convex& a, const Convex& b);

}  // namespace engine
