// Breaking meshes, as scripts ask for it.

#include "engine/fracture/fractured_object.h"
#include "engine/graphics/meshes/renderer.h"
#include "engine/scene/scene_object.h"
#include "script/lua_script_mgr.h"
#include "shapes.h"
#include "tests/support/client_fixture.h"

namespace client {
namespace {

using namespace engine;

// Breaks meshes through the script call FracturerHelper.FractureToChunks and checks the resulting
// chunks from C++. breakable() builds an object around a mesh and exposes its FracturedObject to
// Lua as thing; shatter() then acts on whatever thing currently is, so breakable() has to come
// first. measure() judges the geometry of a mesh without relying on what the fracturing code says
// about it.
class Fracture : public ClientTest {
public:
    FracturedObject* breakable(Mesh* mesh) {
        SceneObject* const object = SceneObject::create("thing");
        object->add_component<MeshFilter>()->set_mesh(mesh);
        object->add_component<MeshRenderer>()->set_shared_material(make<Material>());
        auto* const thing = object->add_component<FracturedObject>();
        expose("thing", thing);
        return thing;
    }
    // The arguments are pasted into Lua source, so they may be expressions such as
    // FracturedObject.Pattern.BSP. Success is read from the printed result.
    bool shatter(const std::string& arguments) {
        return lua("FracturerHelper.FractureToChunks(thing, " + arguments + ")") == "true";
    }
};

struct Measures {
    double volume = 0;
    double backwards = 0;  // the area of triangles that face against their normals
    // A lone edge counts twice here, once for each direction left unbalanced. Zero means that the
    // surface is closed.
    int open_edges = 0;
};

Measures measure(const Mesh& mesh) {
    Measures result;
    // Keyed by position rather than by index, because flat faces share no vertices. Neighbours
    // therefore match only if their corners are exactly equal.
    std::map<std::array<float, 6>, int> edges;
    const auto& indices = mesh.sub_meshes()[0].indices;
    for (std::size_t i = 0; i < indices.size(); i += 3) {
        const auto corner = [&](std::size_t k) { return mesh.positions()[indices[i + k % 3]]; };
        const glm::dvec3 a = corner(0), b = corner(1), c = corner(2);
        // The signed volume of the tetrahedron between the triangle and the origin. Over a closed
        // surface the parts outside cancel out. Corners (1,0,0), (0,1,0), (0,0,1) give 1/6.
        result.volume += glm::dot(a, glm::cross(b, c)) / 6;
        if (!mesh.normals().empty()) {
            const glm::dvec3 normal = mesh.normals()[indices[i]];
            // Clamped at zero, or the triangles that face the right way would hide the wrong ones
            // in the sum.
            result.backwards += std::max(-glm::dot(glm::cross(b - a, c - a), normal) / 2, 0.0);
        }
        for (std::size_t k = 0; k < 3; ++k) {
            const Vector3 from = corner(k), to = corner(k + 1);
            ++edges[{from.x, from.y, from.z, to.x, to.y, to.z}];
            --edges[{to.x, to.y, to.z, from.x, from.y, from.z}];
        }
    }
    for (const auto& [edge, balance] : edges) result.open_edges += balance != 0;
    return result;
}

TEST_F(Fracture, ChunksAreClosedAndAddUpToTheSource) {
    for (const auto& [name, shape] :
         {std::pair("crystal", &crystal), {"ring", &ring}, {"bottle", &bottle}}) {
        FracturedObject* const thing = breakable(shape());
        const double whole = measure(*thing->object().component<MeshFilter>()->mesh()).volume;
        for (const int pattern : {0, 1}) {
            for (const int count : {1, 2, 2, 2, 2, 2, 3, 3, 5, 9, 40}) {
                SCOPED_TRACE(testing::Message() << name << " " << pattern << " " << count);
                // A new seed for each round, so the repeated counts of 2 and 3 try different cuts.
                ++thing->seed;
                ASSERT_TRUE(
                    shatter(std::to_string(pattern) + ", " + std::to_string(count) + ", false"));
                ASSERT_EQ(std::ssize(thing->chunks()), count);
                double sum = 0;
                for (const FracturedChunk* chunk : thing->chunks()) {
                    const Measures is = measure(*chunk->object().component<MeshFilter>()->mesh());
                    EXPECT_EQ(is.open_edges, 0);
                    EXPECT_LT(is.backwards, 1e-5);
                    EXPECT_GT(is.volume, 0);
                    EXPECT_NEAR(is.volume, chunk->volume(), 1e-5);
                    sum += is.volume;
                }
                EXPECT_NEAR(sum, whole, whole * 1e-5);
            }
        }
    }
}

TEST_F(Fracture, AThousandAtMostTakeTheSourcesPlace) {
    FracturedObject* const thing = breakable(crystal());
    thing->transform().set_parent(&SceneObject::create()->transform());
    thing->transform().parent()->set_position({5, 0, 0});
    thing->transform().set_local_euler_angles({20, 30, 40});
    thing->transform().set_local_scale({1, 2, 3});
    ASSERT_TRUE(shatter("FracturedObject.Pattern.BSP, 1e6, true"));
    EXPECT_EQ(lua("#thing.chunks, thing.object.active"), "1000, false");

    SceneObject& chunk = thing->chunks()[7]->object();
    // A chunk's own origin lies at its center() in the source's space, so one unit up in the chunk
    // is center() + kUp in the source, under the same turn and uneven scale.
    const Vector3 wanted = thing->transform().point_to_world(thing->chunks()[7]->center() + kUp);
    EXPECT_LT(glm::distance(chunk.transform().point_to_world(kUp), wanted), 1e-4);
    EXPECT_EQ(chunk.component<MeshRenderer>()->shared_material(),
              thing->object().component<MeshRenderer>()->shared_material());

    const Ref<Mesh> mesh = chunk.component<MeshFilter>()->mesh();
    // Breaking again replaces the thousand chunks. After a frame their meshes are gone, which
    // empties the Ref, and the parent holds the source and two new chunks: 3 children.
    ASSERT_TRUE(shatter("1, 2, true"));
    frame();
    EXPECT_FALSE(mesh);
    EXPECT_EQ(thing->transform().parent()->children().size(), 3u);
}

TEST_F(Fracture, WhatCannotBreakStaysAsItIs) {
    Mesh *const unreadable = crystal(), *const beyond = crystal();
    unreadable->upload(false);
    // A crystal has 3 bands of 6 steps with 6 corners each, 108 vertices, so index 9999 lies far
    // beyond them.
    beyond->set_triangles(0, std::vector<std::int32_t>{0, 1, 9999});
    // In order: no chunks wanted, a shape left open at the top, an unreadable mesh, an index out
    // of range, an empty mesh, a corner that is not a number, and no mesh.
    const std::pair<Mesh*, int> cases[]{
        {crystal(), 0},    {turned({{0, -1}, {1, 0}, {1, 1}}, 6), 4},
        {unreadable, 4},   {beyond, 4},
        {make<Mesh>(), 4}, {turned({{0, -1}, {NAN, 0}, {0, 1}}, 6), 4},
        {nullptr, 4}};
    for (const auto& [mesh, count] : cases) {
        breakable(mesh);
        EXPECT_FALSE(shatter("1, " + std::to_string(count) + ", true"));
        // The last argument was true, which hides the source on success, so a failure must leave
        // it active.
        EXPECT_EQ(lua("#thing.chunks, thing.object.active"), "0, true");
    }
}

}  // namespace
}  // namespace client
