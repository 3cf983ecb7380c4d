/*
 * Takes the first shape of a glTF document and brings it into the space that the engine expects. A
 * skinned mesh only gets its skin's bind poses, while another is transformed by the first node
 * that shows it.
 */
#include "engine/graphics/meshes/gltf_mesh.h"

#include <algorithm>
#include <cmath>

#include "engine/content/gltf/document.h"
#include "engine/graphics/meshes/placed_mesh.h"

namespace engine {
namespace {

bool is_finite(Vector3 v) { return std::isfinite(v.x) && std::isfinite(v.y) && std::isfinite(v.z); }

}  // namespace

MeshData GltfMeshKind::read(std::span<const std::uint8_t> file) {
    gltf::Document document = gltf::read(file);
    if (document.shapes.empty()) throw ContentError("glTF: it has no mesh");
    MeshData mesh = std::move(document.shapes[0].mesh);
    // A skinned use wins over a plain one, even if the plain node comes first in the file.
    const auto skinned = std::ranges::find_if(
        document.nodes, [](const gltf::Node& node) { return node.shape == 0 && node.skin >= 0; });
    if (skinned != document.nodes.end()) {
        mesh.bind_poses = document.skins[std::size_t(skinned->skin)].bind_poses;
        return mesh;
    }
    const auto node = std::ranges::find(document.nodes, 0, &gltf::Node::shape);
    if (node == document.nodes.end()) return mesh;
    Matrix4x4 place = document.node_to_world(int(node - document.nodes.begin()));
    // Column 3 holds the translation; clearing it keeps only the turn and the scale of the node
    // and its parents.
    place[3] = {0, 0, 0, 1};
    if (place == Matrix4x4(1)) return mesh;
    place_mesh(mesh, place);
    // Finite positions can still overflow when large scales multiply, so they are checked after
    // the transform.
    if (!std::ranges::all_of(mesh.positions, is_finite)) {
        throw ContentError("glTF: the mesh's node is too large");
    }
    return mesh;
}

}  // namespace engine
