// Closed meshes to break.
#pragma once

#include <numbers>

#include "engine/graphics/meshes/mesh.h"

namespace engine {

// A profile, as radius and height, turned about y in so many steps. Faces are flat, and share no
// vertices.
inline Mesh* turned(const std::vector<Vector2>& profile, int steps) {
    MeshData data;
    data.triangles.resize(1);
    const auto at = [&](std::size_t i, int step) {
        const float angle = 2 * std::numbers::pi_v<float> * float(step % steps) / float(steps);
        return Vector3(profile[i].x * std::cos(angle), profile[i].y,
                       profile[i].x * std::sin(angle));
    };
    for (std::size_t i = 0; i + 1 < profile.size(); ++i) {
        for (int step = 0; step < steps; ++step) {
            for (const Vector3 corner : {at(i, step), at(i + 1, step), at(i + 1, step + 1),
                                         at(i, step), at(i + 1, step + 1), at(i, step + 1)}) {
                data.triangles[0].push_back(int(data.positions.size()));
                data.positions.push_back(corner);
            }
        }
    }
    Mesh* const mesh = make<Mesh>();
    mesh->assign(data);
    return mesh;
}

inline Mesh* crystal() { return turned({{0, -1}, {0.5f, -0.3f}, {0.5f, 0.3f}, {0, 1}}, 6); }
inline Mesh* ring() {
    return turned({{1, -0.2f}, {1, 0.2f}, {0.6f, 0.2f}, {0.6f, -0.2f}, {1, -0.2f}}, 12);
}
// Most cuts through it have a hole.
inline Mesh* bottle() {
    return turned({{0, -1},
                   {1, -1},
                   {1, 1},
                   {0.2f, 1},
                   {0.2f, 0.8f},
                   {0.8f, 0.8f},
                   {0.8f, -0.8f},
                   {0, -0.8f}},
                  8);
}

}  // namespace engine
