// Between a camera's view and the UI's objects, without going through the world's space
// (`local_space.h` says why). A fraction runs from (0, 0) at the bottom left to (1, 1).
#pragma once

#include "ui/toolkit/ui_types.h"

namespace client {

// The view's corners as far from the camera as `at` is, in `space`.
Corners view_around(Camera& camera, const Transform& at, Transform* space);

// Where in the view a point of that transform's space shows, as a fraction.
Vector2 place_in_view(Camera& camera, const Transform& transform, Vector3 point = Vector3(0));

inline Vector3 point_within(const Corners& c, Vector2 fraction) {
    return c[0] + (c[3] - c[0]) * fraction.x + (c[1] - c[0]) * fraction.y;
}

}  // namespace client
