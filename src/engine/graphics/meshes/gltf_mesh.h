// Reads `.mesh.glb` files: the first mesh of a binary glTF file, in its own space, with a sub-mesh
// for each of its primitives and the bind poses of its skin.
#pragma once

#include "engine/graphics/meshes/mesh.h"

namespace engine {

struct GltfMeshKind {
    using Type = Mesh;
    static constexpr std::string_view suffix = ".mesh.glb";
    static MeshData read(std::span<const std::uint8_t> file);
    static Mesh* make(MeshData& data) { return MeshKind::make(data); }
};

}  // namespace engine
