/*
 * Builds the matrices for drawing a scene as a flat mirror shows it. `reflect_camera` has to run
 * before `clip_behind_mirror`, which takes the plane into the space of the view just set.
 */
#include "render/mirror.h"

#include <cmath>
#include <glm/gtc/matrix_access.hpp>

#include "engine/graphics/cameras/camera.h"
#include "engine/scene/transform.h"

namespace client {

using engine::Camera;
using engine::Matrix4x4;
using engine::Plane;
using engine::Vector3;
using engine::Vector4;

Plane plane_through(Vector3 point, Vector3 normal, float offset) {
    return {normal, -glm::dot(normal, point) - offset};
}

// Moves a point by twice its distance from the plane: with the plane at height 3, height 5 becomes
// 5 - 2 * 2 = 1. A normal of another length would distort this.
Matrix4x4 CalculateReflectionMatrix(const Plane& plane) {
    return Matrix4x4(1) - 2.0f * glm::outerProduct(Vector4(plane.normal, 0),
                                                   Vector4(plane.normal, plane.distance));
}

Vector4 CameraSpacePlane(const Camera& camera, const Plane& plane) {
    const Matrix4x4 view = camera.view();
    const Vector3 point = view * Vector4(-plane.distance * plane.normal, 1);
    const Vector3 normal = glm::normalize(Vector3(view * Vector4(plane.normal, 0)));
    return {normal, -glm::dot(point, normal)};
}

Matrix4x4 CalculateObliqueMatrix(Matrix4x4 projection, Vector4 clipPlane) {
    const Vector4 corner =
        glm::inverse(projection) * Vector4(glm::sign(clipPlane.x), glm::sign(clipPlane.y), 1, 1);
    const float scale = 2 / glm::dot(clipPlane, corner);
    if (!std::isfinite(scale)) return projection;
    // Makes z + w a multiple of the distance to the plane, so depth is -w, the near limit, right
    // on it.
    return glm::row(projection, 2, clipPlane * scale - glm::row(projection, 3));
}

void reflect_camera(Camera& mirror, const Camera& source, const Plane& plane) {
    const Matrix4x4 reflection = CalculateReflectionMatrix(plane);
    const Vector3 angles = source.transform().euler_angles();
    mirror.set_view(source.view() * reflection);
    mirror.transform().set_position(reflection * Vector4(source.transform().position(), 1));
    mirror.transform().set_euler_angles({0, angles.y, angles.z});
}

void clip_behind_mirror(Camera& mirror, const Camera& source, const Plane& plane) {
    mirror.set_projection(
        CalculateObliqueMatrix(source.projection(), CameraSpacePlane(mirror, plane)));
}

}  // namespace client
