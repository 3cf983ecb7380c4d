// `CullingGroup`: tells which of many spheres a camera sees, and how near each is, for whoever
// draws or steps things that have no renderers.
//
//     CullingGroup tufts(camera, spheres, {15, 30}, [&](const CullingGroup::Change& change) {
//         if (change.visible && change.band == 0) show_in_full(change.index);
//     });
//     tufts.reference = &hero->transform();
//
// Each time before the camera culls, it reports the spheres whose visibility or band has changed,
// in their order. At first all are invisible, and in the last band. The listener must not end the
// group. Main thread.
#pragma once

#include <array>
#include <cstdint>
#include <functional>
#include <vector>

#include "engine/math.h"
#include "engine/object/ref.h"

namespace engine {

class Camera;
class Transform;

class CullingGroup {
public:
    struct Sphere {
        Vector3 center{0};
        float radius = 0;
    };
    struct Change {
        std::size_t index;
        bool visible, was_visible;
        int band;  // 0: its surface is within the first distance; 1: within the second; else 2
    };
    using Distances = std::array<float, 2>;
    using Listener = std::function<void(const Change&)>;

    CullingGroup(Camera* camera, std::vector<Sphere> spheres, Distances distances,
                 Listener listener);
    ~CullingGroup();
    CullingGroup(const CullingGroup&) = delete;
    CullingGroup& operator=(const CullingGroup&) = delete;

    Distances distances;
    Ref<Transform> reference;  // where they are measured from; without one, from the camera

private:
    struct State {
        bool visible = false;
        std::uint8_t band = 2;
    };

    void cull(const Camera& camera);

    Ref<Camera> camera_;
    std::vector<Sphere> spheres_;
    std::vector<State> states_;
    Listener listener_;
    int listening_;
};

}  // namespace engine
