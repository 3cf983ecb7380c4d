/*
 * Finds the segment that holds a given share of the curve's length, measured in straight lines
 * between the points, and blends position and normal there from the four points around it.
 */
#include "effects/model/spline.h"

#include <glm/geometric.hpp>

#include "engine/finite.h"

namespace client {

using engine::Vector3;

Spline::Spline(const Points& points) : mControlPoints(points) {
    for (std::size_t i = 1; i < Dist.size(); ++i) {
        Dist[i] = Dist[i - 1] + glm::distance(points[i - 1].Position, points[i].Position);
    }
}

SplineControlPoint Spline::InterpolateByLen(float t) const {
    const float len = engine::clamp01(t) * Dist.back();
    // Ends at index 8 at the latest, as len is at most the last distance; so end + 1 below is
    // still a valid point.
    std::size_t end = 0;
    while (Dist[end] < len) ++end;
    if (end == 0) return mControlPoints.front();

    // The search ensures Dist[end - 1] < len <= Dist[end], so the divisor is above 0.
    const float u = engine::clamp01((len - Dist[end - 1]) / (Dist[end] - Dist[end - 1]));
    const auto &before = mControlPoints[end < 2 ? 0 : end - 2], &from = mControlPoints[end - 1],
               &to = mControlPoints[end], &after = mControlPoints[end + 1];
    return {CatmulRom(before.Position, from.Position, to.Position, after.Position, u),
            CatmulRom(before.Normal, from.Normal, to.Normal, after.Normal, u)};
}

// Gives p1 at u = 0 and p2 at u = 1; p0 and p3 only shape the way between.
Vector3 Spline::CatmulRom(Vector3 p0, Vector3 p1, Vector3 p2, Vector3 p3, float u) {
    const Vector3 square = p0 - 2.5f * p1 + 2.0f * p2 - 0.5f * p3;
    const Vector3 cube = 1.5f * (p1 - p2) + 0.5f * (p3 - p0);
    return p1 + u * (0.5f * (p2 - p0) + u * (square + u * cube));
}

}  // namespace client
