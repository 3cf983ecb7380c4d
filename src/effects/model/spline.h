// `Spline`: a Catmull-Rom curve through a few points, each with a second vector that is carried
// along. It is walked by length, from the first point to the last but one: the last only bends it.
#pragma once

#include <array>

#include "engine/math.h"

namespace client {

struct SplineControlPoint {
    engine::Vector3 Position{0}, Normal{0};
};

class Spline {
public:
    static constexpr std::size_t kPoints = 10;
    using Points = std::array<SplineControlPoint, kPoints>;

    explicit Spline(const Points& points);

    SplineControlPoint InterpolateByLen(float t) const;  // from 0 to 1

    static engine::Vector3 CatmulRom(engine::Vector3 p0, engine::Vector3 p1, engine::Vector3 p2,
                                     engine::Vector3 p3, float u);

private:
    Points mControlPoints;
    std::array<float, kPoints - 1> Dist{};  // to the start of each segment, in straight lines
};

}  // namespace client
