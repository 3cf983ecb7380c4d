// The grids of `ImageEffectManager`.
#include <algorithm>

#include "core/log/vlog.h"
#include "engine/graphics/meshes/mesh.h"
#include "engine/reset.h"
#include "render/effects/image_effect_manager.h"

namespace client {
namespace {

using engine::Mesh;

// A grid made when it is first asked for, and made again if it has been destroyed since. `get`
// counts on a `Ref` to a destroyed mesh testing as null.
struct SharedGrid {
    const char* name;
    int width, height;
    engine::Ref<Mesh> mesh;

    Mesh* get() {
        if (!mesh) {
            mesh = ImageEffectManager::CreateMesh(width, height);
            mesh->set_name(name);
        }
        return mesh.get();
    }

    void set(Mesh* other) {
        if (!other) return engine::destroy_now(mesh.get());
        VLog::LogError("Do not set ImageEffectManager m_{0} any other null value", name);
    }
};

SharedGrid m_PolygonMesh{"PolygonMesh", 30, 25, {}}, m_SquareMesh{"SquareMesh", 2, 2, {}};

const engine::Reset reset{m_PolygonMesh, m_SquareMesh};

}  // namespace

// Lays the vertices out row by row from the bottom left, so that vertex (i, j) has the index i + j
// * width.
Mesh* ImageEffectManager::CreateMesh(int width, int height) {
    width = std::max(width, 2);
    height = std::max(height, 2);
    // Maps 0 to -1 and count - 1 to 1. The minimum of 2 above keeps the divisor from being 0.
    const auto across = [](int i, int count) { return 2 * (float(i) / float(count - 1) - 0.5f); };
    std::vector<engine::Vector3> positions;
    std::vector<std::int32_t> triangles;
    for (int j = 0; j < height; ++j) {
        for (int i = 0; i < width; ++i) {
            positions.emplace_back(across(i, width), across(j, height), 0);
            // The last column and row only close the cells before them: 30 x 25 vertices make 29 x
            // 24 cells.
            if (i == width - 1 || j == height - 1) continue;
            const int v = i + j * width, above = v + width;
            // Both triangles share the diagonal from `v` to `above + 1` and wind clockwise, with y
            // upwards.
            triangles.insert(triangles.end(), {v, above, above + 1, v, above + 1, v + 1});
        }
    }
    Mesh* const mesh = engine::make<Mesh>();
    mesh->set_positions(positions);
    mesh->set_triangles(0, std::span<const std::int32_t>(triangles));
    mesh->recalculate_bounds();
    return mesh;
}

Mesh* ImageEffectManager::PolygonMesh() { return m_PolygonMesh.get(); }
Mesh* ImageEffectManager::SquareMesh() { return m_SquareMesh.get(); }
void ImageEffectManager::set_PolygonMesh(Mesh* mesh) { m_PolygonMesh.set(mesh); }
void ImageEffectManager::set_SquareMesh(Mesh* mesh) { m_SquareMesh.set(mesh); }

}  // namespace client
