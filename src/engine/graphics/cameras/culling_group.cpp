/*
 * Subscribes to the event raised before a camera culls, and on its own camera's turn tests each
 * sphere against six planes and two distances. The outcome is compared with the state kept under
 * the same index. Only a difference is stored and passed to the listener.
 */
#include "engine/graphics/cameras/culling_group.h"

#include "engine/graphics/cameras/camera.h"
#include "engine/graphics/cameras/frustum.h"
#include "engine/scene/transform.h"

namespace engine {

CullingGroup::CullingGroup(Camera* camera, std::vector<Sphere> spheres, Distances limits,
                           Listener listener)
    : distances(limits),
      camera_(camera),
      spheres_(std::move(spheres)),
      states_(spheres_.size()),
      listener_(std::move(listener)),
      listening_(Camera::on_before_cull().add([this](Camera& at_work) {
          if (&at_work == camera_.get()) cull(at_work);
      })) {}

CullingGroup::~CullingGroup() { Camera::on_before_cull().remove(listening_); }

void CullingGroup::cull(const Camera& camera) {
    const Frustum frustum(camera.projection() * camera.view());
    std::array<Vector4, 6> planes;
    // The planes come with normals of any length. Dividing by that length turns the sum below into
    // a true distance, which can be compared with a radius.
    std::ranges::transform(frustum.planes(), planes.begin(),
                           [](Vector4 plane) { return plane / glm::length(Vector3(plane)); });
    const Vector3 from = (reference ? *reference : camera.transform()).position();
    const auto [near, far] = distances;

    for (std::size_t i = 0, count = spheres_.size(); i < count; ++i) {
        const Sphere& sphere = spheres_[i];
        const bool visible = std::ranges::all_of(planes, [&](const Vector4& plane) {
            return glm::dot(Vector3(plane), sphere.center) + plane.w >= -sphere.radius;
        });
        const float distance = glm::distance(sphere.center, from) - sphere.radius;
        // With limits {15, 30}, a sphere of radius 2 centred 18 away has distance 16, hence band
        // 1.
        const std::uint8_t band = distance <= near ? 0 : distance <= far ? 1 : 2;

        const State before = states_[i];
        if (visible == before.visible && band == before.band) continue;
        // `before` is a copy, so the old visibility can still be reported after this.
        states_[i] = {visible, band};
        listener_({i, visible, before.visible, band});
    }
}

}  // namespace engine
