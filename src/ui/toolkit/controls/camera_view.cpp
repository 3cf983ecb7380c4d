/*
 * Converts between a camera's view and other spaces by taking the view's corners at the object's
 * own distance, which `depth_of` measures along the camera's forward direction.
 */
#include "ui/toolkit/controls/camera_view.h"

#include "engine/graphics/cameras/camera.h"
#include "ui/toolkit/tools/local_space.h"
#include "ui/toolkit/tools/wdgt_tools.h"

namespace client {
namespace {

float depth_of(const Transform& eye, Vector3 seen) {
    return glm::dot(eye.vector_to_world(seen), eye.forward());
}

}  // namespace

Corners view_around(Camera& camera, const Transform& at, Transform* space) {
    const Transform& eye = camera.transform();
    return WDGTTools::GetWorldCorners(&camera, depth_of(eye, space_between(&at, &eye)[3]), space);
}

Vector2 place_in_view(Camera& camera, const Transform& transform, Vector3 point) {
    Transform& eye = camera.transform();
    const Vector3 seen = transformed(space_between(&transform, &eye), point);
    const Corners view = WDGTTools::GetWorldCorners(&camera, depth_of(eye, seen), &eye);
    // Corner 0 is the origin and corner 2 the one diagonally across, so a point midway between
    // them gives (0.5, 0.5).
    return Vector2(seen - view[0]) / Vector2(view[2] - view[0]);
}

}  // namespace client
