/*
 * Builds flat rectangles from four corners and two triangles, and keeps one of them for all
 * callers.
 */
#include "render/quality/common_static_mesh.h"

#include "engine/graphics/meshes/mesh.h"
#include "engine/reset.h"

namespace client {
namespace {

engine::Ref<engine::Mesh> head_light;

const engine::Reset reset{head_light};

}  // namespace

engine::Mesh* CommonStaticMesh::CreateMesh(std::string_view name, float width, float height) {
    const float x = width / 2, y = 0.01f, z = height / 2;
    const engine::Vector3 corners[]{{-x, y, -z}, {x, y, -z}, {x, y, z}, {-x, y, z}};
    const engine::Vector2 places[]{{0, 0}, {1, 0}, {1, 1}, {0, 1}};
    // Each triangle runs so that the cross product of its first two edges points up. Reversing the
    // order would turn the quad face down.
    const std::uint16_t triangles[]{0, 2, 1, 0, 3, 2};
    auto* const mesh = engine::make<engine::Mesh>();
    mesh->set_name(name);
    mesh->set_positions(corners);
    mesh->set_coordinates(0, std::span<const engine::Vector2>(places));
    mesh->set_triangles(0, std::span<const std::uint16_t>(triangles));
    mesh->recalculate_bounds();
    return mesh;
}

engine::Mesh* CommonStaticMesh::sharedHeadLightMesh() {
    // Callers share this mesh, so none may destroy it. An empty reference makes a new one.
    if (!head_light) head_light = CreateMesh("HeadLightMesh", 24, 24);
    return head_light.get();
}

}  // namespace client
