/*
 * Checks rays, triangle trees, convex overlap and trigger messages against distances worked out by
 * hand or by a slower search. PhysicsTest builds colliders in a scene; its ray helpers need no
 * physics step first, while trigger messages are collected by step(). Ears share one list, which
 * the fixture's constructor clears and step() empties as it returns it, so a test sees just the
 * messages since the last call. The random tests use fixed seeds, so that a failure can be
 * repeated.
 */
#include "engine/physics/physics.h"

#include <gmock/gmock.h>

#include <random>

#include "engine/object/describe.h"
#include "engine/physics/rigid_body.h"
#include "engine/scene/scene.h"
#include "tests/support/client_fixture.h"

using namespace engine;
using testing::ElementsAre;
using testing::IsEmpty;

namespace {

// Tells what its object hears of triggers.
class Ear : public Component {
public:
    static inline std::vector<std::string> heard;
    void OnTriggerEnter(Collider* other) { note("enter", other); }
    void OnTriggerStay(Collider* other) { note("stay", other); }
    void OnTriggerExit(Collider* other) { note("exit", other); }
    static void describe(Describe<Ear>& c) {
        c.base<Component>()
            .handler<&Ear::OnTriggerEnter>("OnTriggerEnter")
            .handler<&Ear::OnTriggerStay>("OnTriggerStay")
            .handler<&Ear::OnTriggerExit>("OnTriggerExit");
    }

private:
    void note(const std::string& what, Collider* other) {
        heard.push_back(name() + " " + what + " " + other->name());
    }
};

class PhysicsTest : public client::ClientTest {
protected:
    PhysicsTest() { Ear::heard.clear(); }

    template <typename T>
    static T* add(const char* name, Vector3 position) {
        SceneObject* object = SceneObject::create(name);
        object->transform().set_position(position);
        return object->add_component<T>();
    }
    static BoxCollider* box(const char* name, Vector3 position, Vector3 size) {
        auto* collider = add<BoxCollider>(name, position);
        collider->set_size(size);
        return collider;
    }
    // Takes the centre and three half edges, so the edges are twice as long as x, y and z. They
    // need not be square to each other or follow the axes.
    static Convex cube(Vector3 m, Vector3 x, Vector3 y, Vector3 z) {
        return Convex{m - x - y - z, m - x - y + z, m - x + y - z, m - x + y + z,
                      m + x - y - z, m + x - y + z, m + x + y - z, m + x + y + z};
    }
    // One triangle across the z axis that faces -z.
    Mesh* triangle() {
        Mesh* mesh = make<Mesh>();
        const Vector3 corners[] = {{-1, -1, 0}, {0, 1, 0}, {1, -1, 0}};
        const std::int32_t indices[] = {0, 1, 2};
        mesh->set_positions(corners);
        mesh->set_triangles(0, indices);
        mesh_ = mesh;
        return mesh;
    }

    static std::vector<std::string> names(const Ray& ray, float length = Physics::kAnyDistance,
                                          std::uint32_t layers = Physics::kAllLayers) {
        std::vector<std::string> found;
        for (const RayHit& hit : Physics::raycast_all(ray, length, layers)) {
            found.push_back(hit.collider->name());
        }
        return found;
    }
    // Gives -1 for a miss, which no real distance can be.
    static float distance(const Ray& ray) {
        const auto hit = Physics::raycast(ray);
        return hit ? hit->distance : -1;
    }
    static std::vector<std::string> step() {
        Physics::step();
        return std::exchange(Ear::heard, {});
    }

    // The direction is deliberately not of length 1: a hit at z = 1 must still be 11 away, not
    // 5.5.
    const Ray ahead_{{0, 0, -10}, {0, 0, 2}};

private:
    Ref<Mesh> mesh_;
};

TEST_F(PhysicsTest, RaysSeeWhatStandsThereNow) {
    BoxCollider* near = box("near", {0, 0, 1}, {4, 4, 0});
    box("same", {0, 0, 5}, {4, 4, 0});
    BoxCollider* far = box("far", {0, 0, 5}, {4, 4, 0});
    // Rays meet triggers as well as solid colliders.
    far->set_trigger(true);
    far->object().set_layer(3);
    // Hits come nearest first. "same" and "far" are both 15 away and are expected in the order
    // they were made.
    EXPECT_THAT(names(ahead_), ElementsAre("near", "same", "far"));
    EXPECT_THAT(names(ahead_, 11.5f), ElementsAre("near"));
    EXPECT_THAT(names(ahead_, 100, 1 << 3), ElementsAre("far"));
    EXPECT_THAT(names({{0, 0, -10}, {0, 0, -1}}), IsEmpty());
    const RayHit hit = Physics::raycast(ahead_).value();
    EXPECT_EQ(hit.point, (Vector3{0, 0, 1}));
    EXPECT_EQ(hit.distance, 11);

    // From here on each change must show in the very next ray, with no physics step between them.
    near->transform().set_position({0, 0, 7});
    EXPECT_THAT(names(ahead_), ElementsAre("same", "far", "near"));
    // The centre moves the box within its object: it now spans x from 8 to 12, and the ray at x =
    // 0 passes it.
    near->set_center({10, 0, 0});
    EXPECT_THAT(names(ahead_), ElementsAre("same", "far"));
    far->set_enabled(false);
    EXPECT_THAT(names(ahead_), ElementsAre("same"));
    far->set_enabled(true);
    // An enabled collider on an inactive object must be as invisible as a disabled one.
    far->object().set_active(false);
    near->set_center({0, 0, 0});
    EXPECT_THAT(names(ahead_), ElementsAre("same", "near"));
    destroy_now(near);
    EXPECT_THAT(names(ahead_), ElementsAre("same"));
}

TEST_F(PhysicsTest, FlatBoxesAreHitTurnedScaledAndFromBothSides) {
    SceneObject* root = SceneObject::create("root");
    // The scale makes the panel 3 wide and 2 high, with no thickness at all.
    root->transform().set_local_scale(Vector3(0.003f, 0.002f, 0.003f));
    BoxCollider* panel = box("panel", {0, 0, 0}, {1000, 1000, 0});
    panel->transform().set_parent(&root->transform(), false);
    panel->transform().set_local_euler_angles({0, 60, 0});
    // At x = 0.3 the ray meets the panel 0.3 / cos 60° = 0.6 along its width, where it stands 0.6
    // * sin 60° = 0.3 * √3 nearer. From behind, the same offset is added.
    EXPECT_FLOAT_EQ(distance({{0.3f, 0, -10}, {0, 0, 1}}), 10 - 0.3f * std::sqrt(3.0f));
    EXPECT_FLOAT_EQ(distance({{0.3f, 0, 10}, {0, 0, -1}}), 10 + 0.3f * std::sqrt(3.0f));
    // Turned by 60°, the half width of 1.5 covers only 0.75 along x, so 0.8 misses. Likewise 1.1
    // is above the half height of 1.
    EXPECT_EQ(distance({{0.8f, 0, -10}, {0, 0, 1}}), -1);
    EXPECT_EQ(distance({{0, 1.1f, -10}, {0, 0, 1}}), -1);
    // With two sizes of zero the box is a mere line, which has no face to hit.
    panel->set_size({1000, 0, 0});
    panel->transform().set_local_euler_angles({0, 60, 30});
    EXPECT_EQ(distance({{0.1f, 0.1f, -10}, {0.01f, 0.01f, 1}}), -1);
}

TEST_F(PhysicsTest, ShapesAreMetWhereTheirSurfaceIs) {
    auto* sphere = add<SphereCollider>("sphere", {0, 0, 0});
    sphere->set_radius(2);
    // The largest scale counts for the radius in every direction: 2 * 1.5 = 3, so the ray along z
    // stops at 10 - 3 = 7 although z is not stretched.
    sphere->transform().set_local_scale({1, 1.5f, 1});
    EXPECT_FLOAT_EQ(distance(ahead_), 7);
    EXPECT_EQ(distance({{0, 0, 1}, {0, 0, 1}}), -1);  // from within
    sphere->set_enabled(false);

    auto* capsule = add<CapsuleCollider>("capsule", {0, 0, 0});
    capsule->set_radius(1);
    // The height includes the round ends: with radius 1 their centres are at y = -2 and 2, and the
    // tips at -3 and 3.
    capsule->set_height(6);
    EXPECT_FLOAT_EQ(distance(ahead_), 9);
    // The ray passes 0.6 above the centre of the upper end, where the surface is √(1 - 0.36) = 0.8
    // in front of the axis.
    EXPECT_FLOAT_EQ(distance({{0, 2.6f, -10}, {0, 0, 1}}), 9.2f);
    EXPECT_FLOAT_EQ(distance({{0, 10, 0}, {0, -1, 0}}), 7);
    EXPECT_EQ(distance({{0, 3.1f, -10}, {0, 0, 1}}), -1);
    EXPECT_EQ(distance({{0, 1, 0}, {0, 1, 0}}), -1);
    capsule->set_enabled(false);

    auto* mesh = add<MeshCollider>("mesh", {0, 0, 0});
    mesh->set_mesh(triangle());
    EXPECT_FLOAT_EQ(distance(ahead_), 10);
    // This point is inside the triangle's bounds but outside the triangle, which at y = 0.5
    // reaches only to x = 0.25.
    EXPECT_EQ(distance({{0.9f, 0.5f, -10}, {0, 0, 1}}), -1);
    EXPECT_EQ(distance({{0, 0, 10}, {0, 0, -1}}), -1);  // its back
    // All corners have z = 0, so mirroring z leaves them where they are, and the front must still
    // face the ray.
    mesh->transform().set_local_scale({1, 1, -1});
    EXPECT_FLOAT_EQ(distance(ahead_), 10);
    // The collider must go on working after the mesh has been uploaded, also from a new position.
    mesh->mesh()->upload(false);
    mesh->mesh()->uploaded();
    mesh->transform().set_position({0, 0, 1});
    EXPECT_FLOAT_EQ(distance(ahead_), 11);
}

TEST_F(PhysicsTest, TreesOfTrianglesFindWhatASearchThroughAllFinds) {
    std::mt19937 random(7);
    std::uniform_real_distribution<float> number(-5, 5);
    const auto point = [&] { return Vector3(number(random), number(random), number(random)); };
    std::vector<TriangleTree::Triangle> triangles;
    for (int i = 0; i < 300; ++i) {
        const Vector3 a = point();
        triangles.push_back({a, a + point(), a + point()});
    }
    const TriangleTree tree(triangles);
    int hits = 0;
    for (int i = 0; i < 300; ++i) {
        // Origins range over three times the space of the first corners, so that rays start both
        // among the triangles and far outside.
        const Ray ray{point() * 3.0f, point()};
        float nearest = Physics::kAnyDistance;
        for (const auto& triangle : triangles) {
            // A tree of a single triangle has nothing to skip, which makes it the measure for the
            // large tree. If all of them miss, nearest stays at kAnyDistance.
            nearest = std::min(nearest, TriangleTree({triangle}).distance(ray, false));
        }
        EXPECT_EQ(tree.distance(ray, false), nearest);
        hits += nearest < Physics::kAnyDistance;
    }
    // Guards against a test that agrees only because nearly every ray misses.
    EXPECT_GT(hits, 30);
}

TEST_F(PhysicsTest, ConvexShapesOverlapWhenTheyTouch) {
    const Convex straight = cube({0, 0, 0}, {1, 0, 0}, {0, 1, 0}, {0, 0, 1});
    // A box turned by 45° whose corners reach 2 from its middle along x and y. Next to the
    // straight one, which reaches 1, it touches up to a distance of 3.
    const auto turned = [&](Vector3 m) { return cube(m, {1, 1, 0}, {-1, 1, 0}, {0, 0, 1}); };
    // The second argument rounds the shape: everything within 0.5 of the segment belongs to it. A
    // single point with a radius is a sphere.
    const Convex segment({{-5, 0, 0}, {5, 0, 0}}, 0.5f);
    struct Case {
        Convex a, b;
        bool touch;
    };
    // The corner cases measure along the diagonal. A sphere at (1.8, 1.8) is 0.8 * √2 = 1.13 from
    // the corner (1, 1) and misses with radius 1; at (1.6, 1.6) it is 0.85 away and touches.
    const Case cases[] = {
        {straight, straight, true},
        {straight, cube({0, 0, 0}, {9, 0, 0}, {0, 9, 0}, {0, 0, 9}), true},
        {straight, turned({2.9f, 0, 0}), true},
        {straight, turned({3.1f, 0, 0}), false},
        {straight, turned({2.4f, 2.4f, 0}), false},  // their bounds do
        {straight, Convex({{0, 0, 1.9f}}, 1), true},
        {straight, Convex({{1.8f, 1.8f, 0}}, 1), false},
        {straight, Convex({{1.6f, 1.6f, 0}}, 1), true},
        {segment, Convex({{4, 1.4f, 0}}, 1), true},
        {segment, Convex({{4, 1.6f, 0}}, 1), false},
        {segment, Convex{{-1, -1, 0.4f}, {1, -1, 0.4f}, {0, 2, 0.4f}}, true},
        {segment, Convex{{-1, -1, 0.6f}, {1, -1, 0.6f}, {0, 2, 0.6f}}, false},
    };
    for (const Case& c : cases) {
        const auto place = &c - cases;
        EXPECT_EQ(overlap(c.a, c.b), c.touch) << place;
        // The order of the two shapes must not matter.
        EXPECT_EQ(overlap(c.b, c.a), c.touch) << place;
    }
}

TEST_F(PhysicsTest, TurnedBoxesOverlapUnlessAPlaneFitsBetweenThem) {
    std::mt19937 random(3);
    std::uniform_real_distribution<float> number(-1, 1);
    const auto draw = [&] { return Vector3(number(random), number(random), number(random)); };
    int counts[2]{};
    for (int round = 0; round < 3000; ++round) {
        Vector3 edges[6];  // three of each
        for (int i = 0; i < 6; i += 3) {
            edges[i] = draw();
            // The cross products make the three edges square to each other, so each edge is also
            // the normal of a face.
            edges[i + 1] = glm::cross(edges[i], draw());
            edges[i + 2] = glm::cross(edges[i], edges[i + 1]);
        }
        const Vector3 way = draw() * 2.0f;
        std::vector<Vector3> normals(edges, edges + 6);
        // Two boxes are apart exactly if a gap shows along one of 15 directions: the three face
        // normals of each and the nine cross products of their edges.
        for (int i = 0; i < 9; ++i) normals.push_back(glm::cross(edges[i / 3], edges[3 + i % 3]));
        float widest = -1e9f;  // gap
        for (const Vector3& normal : normals) {
            // Nearly parallel edges give almost no cross product, and dividing by its length would
            // blow up rounding errors.
            if (glm::length(normal) < 1e-4f) continue;
            float gap = std::abs(glm::dot(way, normal));
            // Each half edge adds its share to how far a box reaches along the normal. What
            // remains of the distance between the centres is the gap, negative if the boxes
            // overlap there.
            for (const Vector3& edge : edges) gap -= std::abs(glm::dot(edge, normal));
            widest = std::max(widest, gap / glm::length(normal));
        }
        // Boxes this close to just touching could be judged either way by rounding.
        if (std::abs(widest) < 0.001f) continue;
        const bool touch = widest < 0;
        EXPECT_EQ(overlap(cube({0, 0, 0}, edges[0], edges[1], edges[2]),
                          cube(way, edges[3], edges[4], edges[5])),
                  touch)
            << round << ": " << widest;
        ++counts[touch];
    }
    // Both answers must come up often, or the comparison would prove little.
    EXPECT_GT(std::min(counts[0], counts[1]), 500);
}

TEST_F(PhysicsTest, TriggersFeelEveryShape) {
    BoxCollider* zone = box("zone", {0, 0, 0}, {2, 2, 2});
    zone->set_trigger(true);
    zone->object().add_component<RigidBody>();
    zone->object().add_component<Ear>();
    // With height 4 the capsule reaches 2 below its centre: at 3.1 it ends at 1.1, above the
    // zone's top at 1, and at 2.9 it dips in to 0.9.
    auto* capsule = add<CapsuleCollider>("capsule", {0, 3.1f, 0});
    capsule->set_height(4);
    auto* mesh = add<MeshCollider>("mesh", {0, 0, 1.1f});
    mesh->set_mesh(triangle());
    EXPECT_THAT(step(), IsEmpty());
    capsule->transform().set_position({0, 2.9f, 0});
    EXPECT_THAT(step(), ElementsAre("zone enter capsule"));
    mesh->transform().set_position({0, 0, 0.9f});
    // Only the zone has an Ear, so the others' side is not heard. The order of messages about
    // different colliders is left open.
    EXPECT_THAT(step(), testing::UnorderedElementsAre("zone stay capsule", "zone enter mesh"));
}

TEST_F(PhysicsTest, TriggersTellBothSidesWithEachStep) {
    BoxCollider* zone = box("zone", {0, 0, 0}, {2, 2, 2});
    zone->set_trigger(true);
    zone->object().add_component<Ear>();
    auto* hero = add<SphereCollider>("hero", {5, 0, 0});
    hero->object().add_component<Ear>();
    EXPECT_THAT(step(), IsEmpty());
    hero->transform().set_position({1.4f, 0, 0});
    EXPECT_THAT(step(), IsEmpty());  // nobody has a body
    // One body on either side is enough for both sides to be told.
    hero->object().add_component<RigidBody>();
    EXPECT_THAT(step(), ElementsAre("zone enter hero", "hero enter zone"));
    EXPECT_THAT(step(), ElementsAre("zone stay hero", "hero stay zone"));
    // The bounds still overlap here, but the zone's edge is 0.4 * √2 = 0.57 from the sphere's
    // centre, too far for its surface.
    hero->transform().set_position({1.4f, 1.4f, 0});
    EXPECT_THAT(step(), ElementsAre("zone exit hero", "hero exit zone"));
    hero->transform().set_position({0, 0, 0});
    step();
    // Ceasing to be a trigger ends the contact like moving away, though the two still overlap.
    zone->set_trigger(false);
    EXPECT_THAT(step(), ElementsAre("zone exit hero", "hero exit zone"));
    zone->set_trigger(true);
    step();
    // A destroyed partner brings no exit message, not even to the zone that remains.
    destroy_now(&hero->object());
    EXPECT_THAT(step(), IsEmpty());
}

}  // namespace
