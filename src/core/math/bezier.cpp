/*
 * Samples a cubic curve around the object: CalculatePath adds the four offsets to the object's
 * position, has GetPoints evaluate the curve, and keeps the distinct points in pathPoints.
 * Rotation and scale play no part.
 */
#include "core/math/bezier.h"

#include <algorithm>

#include "engine/object/describe.h"
#include "engine/scene/transform.h"

namespace client {

void Bezier::CalculatePath() {
    const Vector3 position = transform().position();
    pathPoints.clear();
    for (const Vector3 point : GetPoints(position + startPoint, position + startTangent,
                                         position + endTangent, position + endPoint, pathDetail)) {
        // Searches all points kept so far, not just the last, so the cost grows with the square of
        // the count.
        if (std::find(pathPoints.begin(), pathPoints.end(), point) == pathPoints.end()) {
            pathPoints.push_back(point);
        }
    }
}

std::vector<engine::Vector3> Bezier::GetPoints(Vector3 p0, Vector3 p1, Vector3 p2, Vector3 p3,
                                               float detail) {
    // A pathDetail of 5 gives 50 steps and 51 points, as both ends count.
    const float steps = detail * 10;
    std::vector<Vector3> points;
    for (int i = 0; static_cast<float>(i) <= steps; ++i) {
        const float t = static_cast<float>(i) / steps, u = 1 - t;
        points.push_back(p0 * u * u * u + p1 * t * 3.0f * u * u + p2 * 3.0f * t * t * u +
                         p3 * t * t * t);
    }
    return points;
}

void Bezier::describe(engine::Describe<Bezier>& c) {
    c.base<Component>()
        .stored<&Bezier::startPoint>("startPoint")
        .stored<&Bezier::endPoint>("endPoint")
        .stored<&Bezier::startTangent>("startTangent")
        .stored<&Bezier::endTangent>("endTangent")
        .stored<&Bezier::pathDetail>("pathDetail");
}

}  // namespace client
