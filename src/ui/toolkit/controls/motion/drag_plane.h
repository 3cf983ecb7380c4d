// `DragPlane`: the plane of the world on which a pointer is followed, and where it was last.
#pragma once

#include <optional>

#include "ui/toolkit/ui_types.h"

namespace client {

class DragPlane {
public:
    DragPlane() = default;
    // Through the point, flat for something that is turned like this.
    DragPlane(Vector3 point, Quaternion rotation)
        : point_(point), normal_(rotation * -engine::kForward) {}

    std::optional<Vector3> hit(const engine::Ray& ray) const {
        const float along =
            glm::dot(point_ - ray.origin, normal_) / glm::dot(ray.direction, normal_);
        if (!std::isfinite(along) || along < 0) return {};
        return ray.origin + ray.direction * along;
    }

    // The way from the last point to where the ray meets the plane, which then is the last point.
    std::optional<Vector3> advance(const engine::Ray& ray) {
        const std::optional<Vector3> point = hit(ray);
        if (!point) return {};
        return *point - std::exchange(point_, *point);
    }

private:
    Vector3 point_{0}, normal_{0};
};

}  // namespace client
