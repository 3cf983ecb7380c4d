/*
 * Builds one mesh of rolling ground, writes it once as binary glTF and once as JSON, and times
 * reading the two. Only the reading is inside the measured work.
 */
#include <nlohmann/json.hpp>

#include "bench/ratio.h"
#include "engine/content/gltf/document.h"
#include "engine/graphics/meshes/gltf_mesh.h"

namespace {

using namespace engine;

// Drops references when writing and gives back empty ones when reading.
struct NoReferences : References {
    void write(Json&, const AnyRef&) const override {}
    AnyRef read(const Json&, const ClassInfo&) const override { return {}; }
};

// Rolling ground of 100 x 100 vertices.
MeshData ground() {
    constexpr int kSide = 100;
    MeshData mesh;
    mesh.triangles.resize(1);
    for (int i = 0; i < kSide * kSide; ++i) {
        const Vector2 place = Vector2(i % kSide, i / kSide) / 7.0f;
        mesh.positions.push_back({place.x, std::sin(place.x * place.y), place.y});
        // Not the surface's true normals, only unit vectors that vary from vertex to vertex.
        mesh.normals.push_back(glm::normalize(mesh.positions.back() + kUp));
        mesh.coordinates[0].push_back({place, 0, 0});
        // The first column and the first row have no neighbours behind them to form a cell with.
        if (i % kSide == 0 || i < kSide) continue;
        // Steps back to the corners of the cell's two triangles: vertex 101 gives 101, 1, 0 and
        // 101, 0, 100.
        for (const int back : {0, kSide, kSide + 1, 0, kSide + 1, 1}) {
            mesh.triangles[0].push_back(i - back);
        }
    }
    return mesh;
}

const bench::Group group([] {
    MeshData mesh = ground();
    gltf::Document document;
    document.shapes = {{"ground", mesh, {}}};
    const auto binary = gltf::write_glb(document);
    const auto text = MeshKind::write(*MeshKind::make(mesh), NoReferences());
    // 0.08 to 0.11: numbers are copied here and parsed there, and machines are quick at either.
    bench::ratio(
        "reading a mesh of 10,000 vertices as glTF against JSON", 0.12,
        [&] { GltfMeshKind::read(binary); }, [&] { MeshKind::read(text); });
});

}  // namespace
