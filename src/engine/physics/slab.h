// Where a ray crosses a space between two parallel planes, and three of them: a box.
#pragma once

#include "engine/math.h"

namespace engine {

// Narrows `enter` to `leave`, in multiples of the direction, to where from + t * step is between
// low and high. False when nothing is left. Planes may coincide, and the ray may run along them.
inline bool within_slab(float from, float step, float low, float high, float& enter, float& leave) {
    if (step == 0) return from >= low && from <= high;
    const float a = (low - from) / step, b = (high - from) / step;
    enter = glm::max(enter, glm::min(a, b));
    leave = glm::min(leave, glm::max(a, b));
    return enter <= leave;
}

inline bool meets_box(const Ray& ray, Vector3 low, Vector3 high, float within) {
    float enter = 0, leave = within;
    return within_slab(ray.origin.x, ray.direction.x, low.x, high.x, enter, leave) &&
           within_slab(ray.origin.y, ray.direction.y, low.y, high.y, enter, leave) &&
           within_slab(ray.origin.z, ray.direction.z, low.z, high.z, enter, leave);
}

}  // namespace engine
