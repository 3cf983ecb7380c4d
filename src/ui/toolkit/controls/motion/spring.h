// One frame of a spring that pulls a point to its target, and finally lands on it.
#pragma once

#include "ui/toolkit/tools/wdgt_math.h"

namespace client {

struct SpringStep {
    Vector3 position;
    bool arrived;
};

// It lands from within that squared distance, and where floats have no finer step left to take.
inline SpringStep spring_towards(Vector3 from, Vector3 to, float strength, float seconds,
                                 float near_enough) {
    const Vector3 next = WDGTMath::SpringLerp(from, to, strength, seconds);
    const float left = glm::dot(to - next, to - next);
    if (!std::isfinite(left)) return {from, true};
    const bool stuck = next == from && WDGTMath::SpringLerp(strength, seconds) > 0.001f;
    if (left <= near_enough || stuck) return {to, true};
    return {next, false};
}

}  // namespace client
