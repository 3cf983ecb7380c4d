/*
 * Casts one ray at a grid of flat box colliders through the physics engine, and through a plain
 * loop over the same boxes. Each side aborts unless it finds exactly one hit, so a wrong answer
 * can't pass as a fast one.
 */
#include <cstdlib>

#include "bench/ratio.h"
#include "engine/object/describe.h"
#include "engine/physics/physics.h"
#include "engine/physics/slab.h"
#include "engine/scene/scene.h"

namespace {

using namespace engine;

const bench::Group rays([] {
    SceneObject* root = SceneObject::create("root");
    std::vector<Bounds> plain;
    for (int i = 0; i < 5000; ++i) {
        SceneObject* object = SceneObject::create("widget");
        object->transform().set_parent(&root->transform(), false);
        // 100 to a row, 1 apart, with boxes 0.9 wide, so neighbours don't touch. The ray at (50,
        // 20) meets only widget 2050.
        const Vector3 place{float(i % 100), float(i / 100), 0};
        object->transform().set_local_position(place);
        object->add_component<BoxCollider>()->set_size({0.9f, 0.9f, 0});
        // Bounds take half sizes: 0.45 for the collider's 0.9.
        plain.push_back({place, {0.45f, 0.45f, 0}});
    }
    const Ray ray{{50, 20, -10}, {0, 0, 1}};
    bench::ratio(
        "a ray among 5,000 flat colliders, to a search through plain boxes", 5,
        [&] {
            if (Physics::raycast_all(ray).size() != 1) std::abort();
        },
        [&] {
            int hits = 0;
            for (const Bounds& box : plain) {
                hits += meets_box(ray, box.center - box.extents, box.center + box.extents, 100);
            }
            if (hits != 1) std::abort();
        });
    Scene::clear();
    Objects::end_frame();
});

}  // namespace
