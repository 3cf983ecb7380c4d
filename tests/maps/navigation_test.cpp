/*
 * Checks path finding, agents and terrain heights, mostly through the scripts' interface. The
 * Paths tests run in a town whose floor carries a NavSurface, and put blocks on it and take them
 * away to see paths and agents react. The Ground tests need no map: they build meshes or a height
 * picture by hand and compare the answers with heights that can be calculated. Surfaces build in
 * the background, so each question about paths comes after a wait.
 */
#include "engine/graphics/meshes/mesh.h"
#include "engine/graphics/textures/texture_2d.h"
#include "engine/navigation/nav_mesh.h"
#include "engine/navigation/nav_surface.h"
#include "engine/physics/terrain_collider.h"
#include "tests/maps/maps_fixture.h"

namespace client {
namespace {

using engine::NavMesh;
using engine::NavPath;
using engine::Vector3;

class Paths : public Maps {
protected:
    Paths() {
        // This replaces the fixture's town by one without groups, whose extra child is a
        // NavSurface over the floor's own mesh.
        add_map("town", {},
                R"(, {"components": [{"class": "NavSurface", "mesh": )" + part("town", "floor") +
                    "}]}");
        install();
        go("town");
        wait(NavMesh::ready);
        // A block is 1 wide, 2 high and `length` long in z before it is turned, standing on the
        // floor at the origin.
        lua(R"(Nav, Status = Navigation.NavMesh, Navigation.NavPath.Status
            west, east = Vector3(-8, 0, 0), Vector3(8, 0, 0)
            function block(length, turn)
                return terrain:AddDynamicBlock(Bounds(Vector3(0, 1, 0), Vector3(1, 2, length)), turn, 0)
            end)");
    }
};

TEST_F(Paths, GoAroundATurnedBlockAndStraightAgainWithoutIt) {
    const auto corners = [] { return NavMesh::calculate_path({-8, 0, 0}, {8, 0, 0}).corners; };
    EXPECT_THAT(corners(), testing::ElementsAre(Vector3(-8, 0, 0), Vector3(8, 0, 0)));
    lua("gate = block(10, 45)");
    EXPECT_EQ(lua("Nav.CalculatePath(west, east).status == Status.Complete"), "true");
    const std::vector<Vector3> around = corners();
    ASSERT_GT(around.size(), 2u);
    // Each leg is followed by a ray at height 1, half the block's height, so a leg that cut
    // through the block would hit it.
    for (std::size_t i = 1; i < around.size(); ++i) {
        const Vector3 step = around[i] - around[i - 1];
        EXPECT_EQ(lua(format("ray(Vector3({2}, 1, {3}), Vector3({0}, 0, {1}), {4})", step.x, step.z,
                             around[i - 1].x, around[i - 1].z, glm::length(step))),
                  "false");
    }
    // Turned by 45 degrees the block lies along x = z and reaches 5 from the origin. (3, 3) is 4.2
    // away and inside it, while (3, -3) is free, which also proves the direction of the turn.
    EXPECT_EQ(lua("Nav.SamplePosition(Vector3(3, 0, 3), 0.3)"), "nil");
    EXPECT_EQ(lua("Nav.SamplePosition(Vector3(3, 0.25, -3), 0.3).distance < 0.26"), "true");
    // Removing the same block a second time must do no harm.
    lua("terrain:RemoveDynamicBlock(gate) terrain:RemoveDynamicBlock(gate)");
    EXPECT_EQ(corners().size(), 2u);

    // The floor ends at x = 10, so the path can only lead part of the way to 50.
    EXPECT_EQ(lua("Nav.CalculatePath(west, Vector3(50, 0, 0)).status == Status.Partial"), "true");
    EXPECT_EQ(lua("#Nav.CalculateTriangulation().indices > 5"), "true");
    go("cave");
    // The cave has no surface, and the town's must not outlive its map.
    EXPECT_EQ(lua("Nav.CalculatePath(west, east).status == Status.None"), "true");
    EXPECT_THAT(errors(), testing::IsEmpty());
}

TEST_F(Paths, AnAgentWaitsBeforeAShutGateAndGoesOnWhenItOpens) {
    lua(R"(hero = Engine.SceneObject.New("hero") hero.transform.position = west
        agent = hero:AddComponent(Navigation.NavAgent) agent.speed = 4 agent:SetDestination(east))");
    // Four frames of 0.25 s at speed 4 are 4 units, from x = -8 to -4.
    frames(4, 0.25);
    EXPECT_NEAR(std::stof(lua("hero.transform.position.x")), -4, 0.01);
    // At 30 the gate is longer than the floor's 20, so there is no way round it.
    lua("gate = block(30, 0)");
    frames(16, 0.25);
    EXPECT_EQ(lua("agent.hasPath, agent.pathStatus == Status.Partial"), "false, true");
    // The gate's near face is at x = -0.5; the agent's middle stops some way before it.
    EXPECT_NEAR(std::stof(lua("hero.transform.position.x")), -1.2, 0.3);
    lua("terrain:RemoveDynamicBlock(gate)");
    // About 9 units are left, and 16 frames are enough for 16.
    frames(16, 0.25);
    EXPECT_EQ(lua("hero.transform.position == east, agent.destination"), "true, nil");
    EXPECT_NEAR(std::stof(lua("hero.transform.forward.x")), 1, 0.05);
}

using Ground = ClientTest;

// The object stays inactive until the mesh is set, so the surface first becomes active with its
// ground. The name "hills" is what the error test looks for.
engine::NavSurface* surface_of(engine::MeshData data) {
    engine::SceneObject* const object = engine::SceneObject::create("hills");
    object->set_active(false);
    auto* const surface = object->add_component<engine::NavSurface>();
    surface->mesh = engine::MeshKind::make(data);
    object->set_active(true);
    return surface;
}

TEST_F(Ground, PathsCrossHillsAtTheirHeight) {
    const auto height = [](float x, float z) { return 3 * std::sin(x / 5) * std::cos(z / 6); };
    constexpr int kSide = 41;
    engine::MeshData hills;
    auto& corners = hills.triangles.emplace_back();
    for (int i = 0; i < kSide * kSide; ++i) {
        const auto x = float(i % kSide), z = float(i / kSide);
        hills.positions.emplace_back(x, height(x, z), z);
        // The first row and column have no cell behind them. Each other corner closes the cell
        // towards smaller x and z with two triangles: 42 gives 0, 41, 42 and 0, 42, 1.
        if (x == 0 || z == 0) continue;
        corners.insert(corners.end(), {i - kSide - 1, i - 1, i, i - kSide - 1, i, i - kSide});
    }
    surface_of(hills);
    frames_until(NavMesh::ready);
    for (int i = 2; i < kSide - 2; ++i) {
        const Vector3 from(i, height(float(i), 2), 2), to(40 - i, height(float(40 - i), 37), 37);
        const NavPath path = NavMesh::calculate_path(from, to);
        ASSERT_EQ(path.status, NavPath::kComplete) << i;
        for (const Vector3 at : path.corners) EXPECT_NEAR(at.y, height(at.x, at.z), 0.06);
        const Vector3 middle(i, height(float(i), float(i)), i);
        EXPECT_TRUE(NavMesh::sample_position(middle, 0.1f)) << i;
    }
}

TEST_F(Ground, ThatCannotBeWalkedIsOneError) {
    engine::MeshData wall;
    wall.positions = {{0, 0, 0}, {0, 9, 0}, {9, 9, 1}};
    wall.triangles = {{0, 1, 2}};
    // The first surface is destroyed while it may still be building, and must not report an error
    // of its own.
    destroy_now(surface_of(wall));
    const auto* const surface = surface_of(wall);
    frames_until([&] { return !surface->building(); });
    EXPECT_THAT(errors(), testing::ElementsAre(testing::HasSubstr("hills")));
}

TEST_F(Ground, ATerrainIsHitAtThePicturesHeights) {
    const engine::Color32 black{0, 0, 0, 255}, white{255, 255, 255, 255};
    auto* const terrain = engine::SceneObject::create()->add_component<engine::TerrainCollider>();
    terrain->set_size({10, 4, 20});
    terrain->set_heights(
        engine::make<engine::Texture2D>(engine::Image{2, 2, {black, black, white, white}}));
    // The black row is at z = 0 and the white one at z = 20, so at z = 15 the height is 4 * 15 /
    // 20 = 3.
    EXPECT_NEAR(
        std::stof(
            lua("Engine.Physics.RaycastAll(Vector3(2, 9, 15), Vector3.down, 99, -1)[1].point.y")),
        3, 1e-4);
}

}  // namespace
}  // namespace client
