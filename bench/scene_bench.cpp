/*
 * Measures what the scene costs beyond the plain work in it: stepping components, ending routines,
 * copying trees of objects and placing transforms. Some yardsticks are simple loops or objects
 * made by hand; others are the same work in smaller portions or on a tree made without gaps, so
 * that a high ratio shows a cost that grows with size or layout. Trees that must outlast the
 * tidying after each call are kept across scenes and destroyed by hand at the end.
 */
#include <vector>

#include "bench/ratio.h"
#include "engine/application/time.h"
#include "engine/object/describe.h"
#include "engine/scene/frame.h"
#include "engine/scene/routine.h"
#include "engine/scene/scene.h"
#include "engine/scene/step_list.h"

namespace {

using namespace engine;

// Its update is a single addition, so a step is nearly all overhead. The two references give a
// tree links within itself that a copy has to deal with.
class Spinner : public Component {
public:
    float angle = 0, speed = 1;
    Ref<Transform> target;
    Ref<Spinner> next;
    void update() override { angle += speed; }
    static void describe(Describe<Spinner>& c) {
        c.base<Component>()
            .stored<&Spinner::angle>("angle")
            .stored<&Spinner::speed>("speed")
            .stored<&Spinner::target>("target")
            .stored<&Spinner::next>("next");
    }
};

const bench::Group steps([] {
    std::vector<Component*> array;
    for (int i = 0; i < 10000; ++i) {
        array.push_back(SceneObject::create()->add_component<Spinner>());
    }
    bench::ratio(
        "10,000 components stepped, to a virtual call over an array", 1.5,
        [] { Steps::updates.run<&Component::update>(); },
        [&] {
            for (Component* component : array) component->update();
        });
    Scene::clear();
    Objects::end_frame();
});

Routine wait_a_frame() { co_await next_frame(); }
// `other` is taken by value, so it lives in the coroutine's frame for as long as this waits.
Routine wait_for(Routine other) { co_await other; }

// Half of them end as loads do, half because they waited for one of those.
const bench::Group routines([] {
    Component* owner = SceneObject::create()->add_component<Spinner>();
    // Each turn starts two routines, one that waits for a frame and one that waits for it, so
    // 10,000 means 5,000 pairs. If ending one meant a search through all, 10,000 at once would
    // take 100 million steps against ten times one million, a ratio of ten.
    const auto start_and_end = [&](int count) {
        for (int i = 0; i < count / 2; ++i) {
            owner->start_routine(wait_for(owner->start_routine(wait_a_frame())));
        }
        Frame::run();
    };
    bench::ratio(
        "10,000 routines ending, to ten times 1,000", 1.5, [&] { start_and_end(10000); },
        [&] {
            for (int i = 0; i < 10; ++i) start_and_end(1000);
        });
});

// 500 objects, ten below each other's parent, that refer to each other. So many others came into
// the world between two of them.
SceneObject* make_tree(int others = 0) {
    SceneObject* root = SceneObject::create("root");
    std::vector<SceneObject*> objects{root};
    Spinner* last = root->add_component<Spinner>();
    while (objects.size() < 500) {
        SceneObject* object = SceneObject::create("part");
        // Objects 1 to 10 go below the root and 11 to 20 below object 1, as (11 - 1) / 10 is 1. A
        // parent is thus in the list before its children.
        object->transform().set_parent(&objects[(objects.size() - 1) / 10]->transform(), false);
        object->transform().set_local_position({1, 2, 3});
        Spinner* spinner = object->add_component<Spinner>();
        spinner->speed = 2;
        spinner->target = &root->transform();
        spinner->next = last;
        last = spinner;
        objects.push_back(object);
        // With 2,046 others, the 499 turns of the outer loop make and destroy over a million
        // objects along the way.
        for (int i = 0; i < others; ++i) destroy_now(make<SceneObject>());
        Objects::end_frame();
    }
    return root;
}

const bench::Group copies([] {
    SceneObject* original = make_tree();
    // The scene is cleared after each call; this keeps the original, so that only the copies go.
    original->keep_across_scenes();
    bench::ratio(
        "a copy of 500 objects, to making them by hand", 1.5, [&] { copy(original); },
        [] { make_tree(); },
        [] {
            Scene::clear();
            Objects::end_frame();
        });
    SceneObject* scattered = make_tree(2046);
    scattered->keep_across_scenes();
    bench::ratio(
        "a copy of 500 objects of all ages, to one of neighbours", 1.5, [&] { copy(scattered); },
        [&] { copy(original); },
        [] {
            Scene::clear();
            Objects::end_frame();
        });
    destroy_now(original);
    destroy_now(scattered);
    Objects::end_frame();
});

// 10,000 places in a tree eight deep: each moves, and then each is asked where it is.
const bench::Group placements([] {
    struct Place {
        std::size_t parent;
        Vector3 position{1, 0, 0};
        Matrix4x4 world{1};
    };
    std::vector<Transform*> tree{&SceneObject::create()->transform()};
    std::vector<Place> plain{{0}};
    while (tree.size() < 10000) {
        // Three children each: places 1 to 3 go below 0, and 4 to 6 below 1. As parents come
        // before children, the plain loop needs one pass and finds the parent's product of the
        // same round.
        const std::size_t parent = (tree.size() - 1) / 3;
        tree.push_back(&SceneObject::create()->transform());
        tree.back()->set_parent(tree[parent], false);
        plain.push_back({parent});
    }
    float x = 0, sum = 0;
    bench::ratio(
        "10,000 moving placements, to the matrix products alone", 3,
        [&] {
            // A new x for each call, so that no place is set to where it already is.
            x += 1;
            for (Transform* place : tree) place->set_local_position({x, 0, 0});
            for (Transform* place : tree) sum += place->local_to_world()[3].x;
        },
        [&] {
            x += 1;
            for (Place& place : plain) place.position.x = x;
            for (Place& place : plain) {
                place.world = plain[place.parent].world *
                              pose_matrix(place.position, kNoRotation, Vector3(1));
                sum += place.world[3].x;
            }
        });
    if (sum == 1) Time::set_scale(1);  // so that nothing is left out
    Scene::clear();
    Objects::end_frame();
});

}  // namespace
