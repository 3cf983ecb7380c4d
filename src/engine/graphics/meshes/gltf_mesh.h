// Reads `.mesh.glb` files: the first mesh of a binary glTF file, with a sub-mesh for each of its
// primitives. It is turned and scaled as its node is, about that node's own place; one with a skin
// stands as its bones have it, and comes with their bind poses.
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
