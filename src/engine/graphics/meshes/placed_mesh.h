// Moves, turns and scales the vertices of a mesh. Its triangles keep facing outwards, also when
// that mirrors them.
#pragma once

#include "engine/graphics/meshes/mesh_data.h"

namespace engine {

void place_mesh(MeshData& mesh, const Matrix4x4& place);

}  // namespace engine
