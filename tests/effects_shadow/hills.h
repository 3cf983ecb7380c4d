// Rolling ground as a `MeshTree`, and what it takes to search it for decals.
#pragma once

#include <cmath>

#include "effects/shadow/mesh_tree.h"
#include "effects/shadow/mesh_tree_search.h"
#include "effects/shadow/v_mesh_projector.h"
#include "engine/graphics/meshes/mesh.h"
#include "engine/physics/collider.h"
#include "engine/scene/scene_object.h"

namespace client {

// Squares of one unit around the origin, two triangles each.
inline MeshTree* hills(int columns, int rows) {
    std::vector<engine::Vector3> positions;
    std::vector<std::int32_t> indices;
    for (int z = 0; z <= rows; ++z) {
        for (int x = 0; x <= columns; ++x) {
            const int at = int(positions.size()), behind = at + columns + 1;
            positions.emplace_back(x, std::sin(float(x) * 0.9f) * std::cos(float(z) * 0.7f), z);
            if (x == columns || z == rows) continue;
            indices.insert(indices.end(), {at, behind, behind + 1, at, behind + 1, at + 1});
        }
    }
    auto* const mesh = engine::make<engine::Mesh>();
    mesh->set_positions(positions);
    mesh->set_triangles(0, indices);
    auto* const ground = engine::SceneObject::create()->add_component<engine::MeshCollider>();
    ground->set_mesh(mesh);
    ground->transform().set_position({-columns / 2, 0, -rows / 2});

    auto* const tree = engine::make<MeshTree>();
    const engine::MeshCollider* const colliders[] = {nullptr, ground};
    tree->Build(colliders);
    return tree;
}

// The same triangles in one leaf that crosses every side: a search cuts each of them in turn.
inline MeshTreeData without_tree(MeshTreeData data) {
    MeshTreeData::TreeNode leaf{{engine::Vector3(0), engine::Vector3(1e6f)}, -1, {}};
    for (int first = 0; first < int(data.m_indices.size()); first += 3) {
        leaf.m_triangles.push_back(first);
    }
    data.m_treeNodes = {leaf};
    return data;
}

// From 20 units away.
inline VMeshProjector* projector_on(engine::Vector3 point, engine::Vector3 angles, float size) {
    auto* const projector = engine::SceneObject::create()->add_component<VMeshProjector>();
    projector->orthographicSize = size;
    projector->transform().set_euler_angles(angles);
    projector->transform().set_position(point - projector->direction() * 20.0f);
    return projector;
}

inline void aim(MeshTreeSearch& search, const VMeshProjector& projector) {
    projector.GetClipPlanes(search.m_clipPlanes);
    search.SetProjectionDir(projector.direction(), projector.position());
}

// The corners of the triangles found, in an order of their own.
inline std::vector<std::array<float, 9>> faces_of(const MeshTreeSearch& search) {
    std::vector<std::array<float, 9>> faces;
    for (std::span left = search.triangles(); !left.empty(); left = left.subspan(3)) {
        if (left[0] == left[1]) continue;
        auto& face = faces.emplace_back();
        for (std::size_t i = 0; i < 9; ++i) {
            face[i] = search.vertices()[std::size_t(left[i / 3])][int(i % 3)];
        }
    }
    std::ranges::sort(faces);
    return faces;
}

}  // namespace client
