// `Bezier`: a component that gives points along a cubic curve around its object.
#pragma once

#include <vector>

#include "engine/math.h"
#include "engine/scene/component.h"

namespace client {

class Bezier : public engine::Component {
public:
    using Vector3 = engine::Vector3;

    // All four are offsets from the object; the tangents are the two inner control points.
    Vector3 startPoint{-5, 0, 0};
    Vector3 endPoint{5, 0, 0};
    Vector3 startTangent{-2, 0, 0};
    Vector3 endTangent{2, 0, 0};
    float pathDetail = 5;  // ten steps each
    std::vector<Vector3> pathPoints;

    // Fills `pathPoints`, each point once: a closed path doesn't return to its start.
    void CalculatePath();

    static std::vector<Vector3> GetPoints(Vector3 p0, Vector3 p1, Vector3 p2, Vector3 p3,
                                          float detail);

    static void describe(engine::Describe<Bezier>& c);
};

}  // namespace client
