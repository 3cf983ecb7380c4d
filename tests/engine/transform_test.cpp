/*
 * Checks how positions, turns and scales combine down a tree of transforms, and how trees are
 * rearranged. Small trees are built with made(), which puts a fresh object below a parent, and
 * world and local readings are compared within a tolerance. The other tests look at the limits on
 * parents, at the counter that tells readers of a change, and at the order and lookup of children.
 */
#include "engine/scene/transform.h"

#include "tests/engine/scene_fixture.h"

using namespace engine;

namespace {

void expect_near(Vector3 a, Vector3 b, float tolerance = 1e-3f) {
    // The length of the difference is compared, so the tolerance is for the three coordinates
    // together.
    EXPECT_LT(glm::length(a - b), tolerance)
        << a.x << " " << a.y << " " << a.z << " instead of " << b.x << " " << b.y << " " << b.z;
}

class TransformTest : public SceneTest {
protected:
    static Transform& made(const char* name, Transform* parent = nullptr) {
        Transform& transform = SceneObject::create(name)->transform();
        transform.set_parent(parent);
        return transform;
    }
};

TEST_F(TransformTest, NoTreeGrowsTooDeepToWalk) {
    Transform& root = made("root");
    Transform* lowest = &root;
    // The root is level 1, so counting starts at 2 and lowest ends up on the last level allowed.
    for (int level = 2; level <= Transform::kMostLevels; ++level) lowest = &made("link", lowest);
    EXPECT_EQ(&lowest->root(), &root);

    // A refused parent leaves the transform where it was, here at the top, and logs a line. The
    // three attempts give the three lines counted at the end.
    EXPECT_EQ(made("below", lowest).parent(), nullptr);
    // The root itself would be only on level 2, but its lowest descendant would pass the limit.
    // The height of the moved tree counts, not just the depth of the new parent.
    root.set_parent(&made("above"));
    EXPECT_EQ(root.parent(), nullptr);
    EXPECT_EQ(copy(&root.object(), &root)->transform().parent(), nullptr);
    EXPECT_EQ(logged("can't be put below"), 3);
}

TEST_F(TransformTest, PlacesStackUp) {
    Transform& parent = made("parent");
    Transform& child = made("child", &parent);
    parent.set_position({10, 0, 0});
    parent.set_euler_angles({0, 90, 0});
    parent.set_local_scale({2, 2, 2});
    child.set_local_position({0, 0, 1});
    // Scaled by 2, the local (0, 0, 1) becomes (0, 0, 2). The turn of 90 degrees about y makes it
    // (2, 0, 0), and the parent's position adds 10.
    expect_near(child.position(), {12, 0, 0});
    expect_near(child.forward(), kRight);
    expect_near(child.world_scale(), {2, 2, 2});
    expect_near(child.point_to_local({12, 0, 0}), {0, 0, 0});
    // A vector is turned and scaled, giving length 2, while a direction is only turned and keeps
    // length 1.
    expect_near(child.vector_to_world(kForward), {2, 0, 0});
    expect_near(child.direction_to_world(kForward), {1, 0, 0});
    // Going back, 14 - 10 leaves 4 along x, which the turn takes to z. Halved by the scale it is
    // 2, and less the child's own 1 it is 1.
    expect_near(Vector3(child.world_to_local() * Vector4(14, 0, 0, 1)), {0, 0, 1});

    child.set_position({0, 5, 0});
    expect_near(child.position(), {0, 5, 0});
    child.look_at({0, 5, 7});
    expect_near(child.forward(), kForward);
    child.rotate(kUp, 90, Transform::Space::kWorld);
    expect_near(child.forward(), kRight);
    // The movement is along the child's own axes, where forward is now world x. The parent's scale
    // doesn't stretch it, so x becomes 3 and not 6.
    child.translate({0, 0, 3});
    expect_near(child.position(), {3, 5, 0});
}

TEST_F(TransformTest, AMoveToAnotherParentKeepsEitherPose) {
    Transform& a = made("a");
    a.set_position({1, 2, 3});
    a.set_euler_angles({0, 30, 0});
    a.set_local_scale({1, 2, 4});
    Transform& b = made("b");
    b.set_position({5, 5, 5});
    b.set_euler_angles({0, 120, 0});
    b.set_local_scale({2, 2, 2});

    // By default the world pose is kept and the local one worked out anew. With false, further
    // down, the local numbers stay and the world pose follows the new parent.
    a.set_parent(&b);
    expect_near(a.position(), {1, 2, 3});
    expect_near(a.euler_angles(), {0, 30, 0}, 0.01f);
    expect_near(a.world_scale(), {1, 2, 4});
    a.set_parent(nullptr);
    expect_near(a.local_position(), {1, 2, 3});
    expect_near(a.local_scale(), {1, 2, 4});
    a.set_parent(&b, false);
    expect_near(a.local_position(), {1, 2, 3});
    // At this point a is below b, so this would close a circle. It is refused and b stays at the
    // top.
    b.set_parent(&a);
    EXPECT_EQ(b.parent(), nullptr);

    // Hidden things often have no size: nothing below them may become infinite.
    b.set_local_scale({0, 0, 0});
    // A parent of size 0 puts whatever is below it at its own position, so (7, 7, 7) can't be
    // reached. The local position becomes 0 instead of the result of a division by 0.
    made("c", &b).set_position({7, 7, 7});
    expect_near(b.children().back()->position(), {5, 5, 5});
    expect_near(b.children().back()->local_position(), {0, 0, 0});
}

TEST_F(TransformTest, EveryReaderSeesEveryChange) {
    Transform& top = made("top");
    Transform& middle = made("middle", &top);
    Transform& bottom = made("bottom", &middle);
    Transform& other = made("other", &top);
    std::uint32_t seen = bottom.changes();
    const std::uint32_t other_seen = other.changes();
    const auto changed = [&] { return std::exchange(seen, bottom.changes()) != seen; };
    EXPECT_FALSE(changed());
    top.set_local_position({1, 0, 0});
    EXPECT_TRUE(changed());
    EXPECT_FALSE(changed());
    middle.set_local_scale({2, 1, 1});
    // Reading between the two changes brings middle up to date, so the second change has to be
    // passed down anew. It counts although the scale is back where it began.
    middle.position();
    middle.set_local_scale({1, 1, 1});
    EXPECT_TRUE(changed());
    // A new parent counts as a change for everything below. Afterwards bottom is outside top's
    // tree, so moving top reaches other but no longer bottom.
    middle.set_parent(nullptr);
    EXPECT_TRUE(changed());
    top.set_local_position({2, 0, 0});
    EXPECT_FALSE(changed());
    EXPECT_NE(other.changes(), other_seen);
}

TEST_F(TransformTest, ChildrenKeepTheirOrder) {
    Transform& top = made("top");
    Transform& a = made("a", &top);
    Transform& b = made("b", &top);
    Transform& c = made("c", &top);
    Transform& inner = made("inner", &b);
    using List = std::vector<Transform*>;
    c.set_child_index(0);
    EXPECT_EQ(top.children(), (List{&c, &a, &b}));
    // An index past the end means the last place.
    c.set_child_index(9);
    EXPECT_EQ(top.children(), (List{&a, &b, &c}));
    destroy_now(&a.object());
    EXPECT_EQ(top.children(), (List{&b, &c}));
    EXPECT_EQ(c.child_index(), 1);
    EXPECT_EQ(top.find("b/inner"), &inner);
    EXPECT_EQ(top.find("b/none"), nullptr);
    EXPECT_EQ(&inner.root(), &top);
    // A scene path begins with the name of a root object, while the find of a transform begins
    // with its children. A leading slash asks for a root, and b isn't one.
    EXPECT_EQ(Scene::find("top/b/inner"), &inner.object());
    EXPECT_EQ(Scene::find("/b"), nullptr);
    top.object().set_active(false);
    // An object that is inactive because of its parent isn't found by the scene either.
    EXPECT_EQ(Scene::find("b"), nullptr);
}

}  // namespace
