// `Physics`: what a ray meets, and who is inside of which trigger.
//
//     const Ray ray = camera->screen_ray(point);
//     if (const auto hit = Physics::raycast(ray, 100, Layers::mask({"Terrain"}))) {
//         walk_to(hit->point);
//     }
//
// Queries see every enabled collider on an active object where it stands at that moment, triggers
// and flat boxes too. A collider is hit once at most, and from outside only: not when the ray
// begins within it, nor through the back of a mesh's triangle. Hits come nearest first; those of
// equal distance in the order in which the colliders were made.
//
// With each fixed step, components hear of triggers: `OnTriggerEnter`, `OnTriggerStay` and
// `OnTriggerExit`, each with the other collider. Both objects hear it, provided that one of the
// colliders is a trigger and one of them belongs to a rigid body. Nothing else moves or pushes.
#pragma once

#include <cstdint>
#include <limits>
#include <optional>
#include <vector>

#include "engine/physics/collider.h"
#include "engine/reset.h"

namespace engine {

struct RayHit {
    Ref<Collider> collider;
    Vector3 point{0};
    float distance = 0;

    static void describe(Describe<RayHit>& c);
};

class Physics {
public:
    static constexpr std::uint32_t kAllLayers = ~0u;
    static constexpr float kAnyDistance = std::numeric_limits<float>::infinity();

    static std::optional<RayHit> raycast(const Ray& ray, float length = kAnyDistance,
                                         std::uint32_t layers = kAllLayers);
    static std::vector<RayHit> raycast_all(const Ray& ray, float length = kAnyDistance,
                                           std::uint32_t layers = kAllLayers);
    // The same into a list that is there already, for those who ask in every frame.
    static void raycast_all(const Ray& ray, float length, std::uint32_t layers,
                            std::vector<RayHit>& hits);

    // Whether triggers follow the fixed steps.
    static bool simulates() { return simulates_; }
    static void set_simulates(bool simulates) { simulates_ = simulates; }

    // One fixed step: finds out who is inside of which trigger, and tells.
    static void step();

    static void describe(Describe<Physics>& c);

private:
    friend class Collider;

    // A collider that takes part, with its bounds as they were when its transform had that many
    // changes.
    struct Entry {
        Collider* collider;
        const Transform* transform;
        std::uint32_t seen;
        Vector3 low, high;

        void refresh();
    };

    static void join(Collider& collider);
    static void leave(Collider& collider);
    static bool touch(const Collider& a, const Collider& b);
    template <typename Hit>
    static void each_hit(const Ray& ray, float length, std::uint32_t layers, const Hit& hit);

    static std::vector<Entry> entries_;
    static bool simulates_;
    static const Reset reset_;
};

}  // namespace engine
