// The geometry of flat mirrors: how one camera comes to see what another sees in a plane.
//
//     const engine::Plane floor = plane_through(position, engine::kUp, 0.01f);
//     reflect_camera(*mirror, *eye, floor);
//     clip_behind_mirror(*mirror, *eye, floor);
//
// A reflected view turns every triangle over: draw it with `Graphics::set_inverted_culling`, or
// with shaders that cull the front. Normals have length 1.
#pragma once

#include "engine/math.h"

namespace engine {
class Camera;
}

namespace client {

// The plane that lies `offset` beyond the point, along its normal.
engine::Plane plane_through(engine::Vector3 point, engine::Vector3 normal, float offset = 0);

engine::Matrix4x4 CalculateReflectionMatrix(const engine::Plane& plane);

// A plane of the world in the camera's space, as normal and distance.
engine::Vector4 CameraSpacePlane(const engine::Camera& camera, const engine::Plane& plane);

// The projection with that plane of camera space as its near plane; unchanged where that can't be.
engine::Matrix4x4 CalculateObliqueMatrix(engine::Matrix4x4 projection, engine::Vector4 clipPlane);

// Gives `mirror` the reflected view and position of `source`, and its yaw and roll.
void reflect_camera(engine::Camera& mirror, const engine::Camera& source,
                    const engine::Plane& plane);

// After that: gives it the projection of `source`, which leaves out what is behind the plane.
void clip_behind_mirror(engine::Camera& mirror, const engine::Camera& source,
                        const engine::Plane& plane);

}  // namespace client
