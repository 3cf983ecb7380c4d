// Makes one mesh of the sub-meshes of several, each in its own space.
//
//     const CombineEntry parts[]{{body, 0}, {coat, 0}, {coat, 1}};
//     Mesh* figure = combine(parts, Combined::kSubMeshForEach);
//
// Each entry brings the vertices that its triangles use, and all bind poses of its mesh: also when
// an earlier entry had the same mesh. A skinned renderer therefore needs the bones of each entry's
// mesh, in the order of the entries. The bounds go around all of them.
#pragma once

#include "engine/graphics/meshes/mesh.h"

namespace engine {

struct CombineEntry {
    const Mesh* mesh = nullptr;
    int sub_mesh = 0;
};

enum class Combined { kOneSubMesh, kSubMeshForEach };

// A new mesh. An entry whose mesh is missing or unreadable, or lacks the sub-mesh, has no
// triangles.
Mesh* combine(std::span<const CombineEntry> entries, Combined how);

}  // namespace engine
