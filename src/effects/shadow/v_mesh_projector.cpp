/*
 * Turns the pose of its object and a few sizes into a box, given either as clip planes with
 * extents or as a matrix from the world into the unit cube.
 */
#include "effects/shadow/v_mesh_projector.h"

#include "engine/object/describe.h"
#include "engine/scene/transform.h"
#include "render/divisors.h"
#include "render/mirror.h"

namespace client {

using engine::Vector3;

Vector3 VMeshProjector::position() const { return transform().position(); }
Vector3 VMeshProjector::direction() const { return transform().forward(); }
engine::Quaternion VMeshProjector::rotation() const { return transform().rotation(); }

// Each plane is one side of the box, and the entry of `maxDistance` at the same index is the way
// to the opposite side. With the default sizes, the side planes lie at -2 and the extents are 4, 4
// and 49.9.
void VMeshProjector::GetClipPlanes(ClipPlanes& planes) const {
    const float height = orthographicSize, width = height * aspectRatio;
    planes.SetClipPlaneNum(3, 2, true);
    planes.clipPlanes = {plane_through(position(), transform().right(), -width),
                         plane_through(position(), transform().up(), -height),
                         plane_through(position(), direction(), m_nearClipPlane)};
    planes.maxDistance = {2 * width, 2 * height, m_farClipPlane - m_nearClipPlane};
}

engine::Matrix4x4 VMeshProjector::uvProjectionMatrix() const {
    // A box without extent would otherwise divide by zero below.
    const Vector3 size(away_from_zero(2 * orthographicSize * aspectRatio),
                       away_from_zero(2 * orthographicSize),
                       away_from_zero(m_farClipPlane - m_nearClipPlane));
    // Scales first, then shifts: x from -2 to 2 becomes -0.5 to 0.5 and then 0 to 1, while z
    // starts from 0 at the near plane.
    return engine::pose_matrix({0.5f, 0.5f, -m_nearClipPlane / size.z}, engine::kNoRotation,
                               1.0f / size) *
           transform().world_to_local();
}

void VMeshProjector::describe(engine::Describe<VMeshProjector>& c) {
    using Self = VMeshProjector;
    c.base<Component>()
        .stored<&Self::m_nearClipPlane>("m_nearClipPlane")
        .stored<&Self::m_farClipPlane>("m_farClipPlane")
        .stored<&Self::fieldOfView>("m_fieldOfView")
        .stored<&Self::orthographicSize>("m_orthographicSize")
        .stored<&Self::aspectRatio>("m_aspectRatio");
}

}  // namespace client
