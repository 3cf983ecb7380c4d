/*
 * Converts a document between the space of glTF files and the engine's by mirroring x, and finds a
 * node's path and world matrix by recursion up its parents. Both walks end at a parent of -1, so
 * they need nodes that form trees. The public `change_handedness` covers nodes, bind poses, meshes
 * and the keys of clips together, since a part left out would no longer fit the rest.
 */
#include "engine/content/gltf/document.h"

#include <utility>

namespace engine::gltf {
namespace {

void change_handedness(MeshData& mesh) {
    for (Vector3& position : mesh.positions) position.x = -position.x;
    for (Vector3& normal : mesh.normals) normal.x = -normal.x;
    // The bitangent still points up the picture, which the mirrored cross product alone wouldn't.
    for (Vector4& tangent : mesh.tangents) tangent *= Vector4(-1, 1, 1, -1);
    for (std::vector<Vector4>& set : mesh.coordinates) {
        for (Vector4& place : set) place.y = 1 - place.y;
    }
    for (std::vector<std::int32_t>& indices : mesh.triangles) {
        // Mirroring turns a face over; corners 0, 1, 2 become 0, 2, 1 to turn it back.
        for (std::size_t i = 0; i + 2 < indices.size(); i += 3) {
            std::swap(indices[i + 1], indices[i + 2]);
        }
    }
}

// The same as mirroring x before and after the matrix: element [0][0] would change its sign twice,
// and so stays.
void change_handedness(Matrix4x4& matrix) {
    for (int i = 1; i < 4; ++i) {
        matrix[0][i] = -matrix[0][i];
        matrix[i][0] = -matrix[i][0];
    }
}

}  // namespace

std::string Document::path_of(int node) const {
    const Node& own = nodes[std::size_t(node)];
    return own.parent < 0 ? own.name : path_of(own.parent) + "/" + own.name;
}

Matrix4x4 Document::node_to_world(int node) const {
    if (node < 0) return Matrix4x4(1);
    const Node& own = nodes[std::size_t(node)];
    return node_to_world(own.parent) * pose_matrix(own.position, own.rotation, own.scale);
}

void change_handedness(Document& document) {
    for (Node& node : document.nodes) {
        node.position.x = -node.position.x;
        node.rotation.y = -node.rotation.y;
        node.rotation.z = -node.rotation.z;
    }
    for (Skin& skin : document.skins) {
        for (Matrix4x4& pose : skin.bind_poses) change_handedness(pose);
    }
    for (Shape& shape : document.shapes) change_handedness(shape.mesh);
    // The order follows `Channel::Target`. Slopes of cubic keys take the same signs as their
    // values.
    constexpr Vector4 kSigns[]{{-1, 1, 1, 1}, {1, -1, -1, 1}, {1, 1, 1, 1}};  // by target
    for (Clip& clip : document.clips) {
        for (Channel& channel : clip.channels) {
            for (Vector4& value : channel.values) value *= kSigns[channel.target];
        }
    }
}

}  // namespace engine::gltf
