#include "engine/graphics/meshes/gltf_mesh.h"

#include <algorithm>

#include "engine/content/gltf/document.h"

namespace engine {

MeshData GltfMeshKind::read(std::span<const std::uint8_t> file) {
    gltf::Document document = gltf::read(file);
    if (document.shapes.empty()) throw ContentError("glTF: it has no mesh");
    MeshData mesh = std::move(document.shapes[0].mesh);
    const auto skinned = std::ranges::find_if(
        document.nodes, [](const gltf::Node& node) { return node.shape == 0 && node.skin >= 0; });
    if (skinned != document.nodes.end()) {
        mesh.bind_poses = document.skins[std::size_t(skinned->skin)].bind_poses;
    }
    return mesh;
}

}  // namespace engine
