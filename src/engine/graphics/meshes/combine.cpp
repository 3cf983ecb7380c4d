/*
 * Joins sub-meshes by appending each one's vertices, bind poses and triangles to one growing
 * `MeshData`. Each part is first cut out with its own numbering, then its bones and corners are
 * shifted by what is already there.
 */
#include "engine/graphics/meshes/combine.h"

#include <algorithm>

namespace engine {
namespace {

// The sub-mesh alone, with the vertices that it uses.
MeshData cut_out(const Mesh& mesh, int sub_mesh) {
    const MeshData all{.positions = mesh.positions(),
                       .normals = mesh.normals(),
                       .tangents = mesh.tangents(),
                       .colors = mesh.colors(),
                       .coordinates = {mesh.coordinates(0).rows(), mesh.coordinates(1).rows()},
                       .bone_weights = mesh.bone_weights(),
                       .bind_poses = {},
                       .triangles = {}};
    std::vector<std::int32_t> corners;
    // A negative sub-mesh turns into a huge number here and fails the test like one that is too
    // high.
    if (mesh.readable() && std::size_t(sub_mesh) < mesh.sub_meshes().size()) {
        const auto& [indices, highest] = mesh.sub_meshes()[std::size_t(sub_mesh)];
        // One index past the vertices drops the whole sub-mesh, so `with_only` never gets a corner
        // without a vertex.
        if (highest < all.positions.size()) corners.assign(indices.begin(), indices.end());
    }
    return all.with_only(corners);
}

// Makes the part's own bones those from `first` on. Any other would be another part's.
void renumber_bones(MeshData& part, std::size_t own, std::size_t first) {
    for (BoneWeights& vertex : part.bone_weights) {
        for (int i = 0; i < 4; ++i) {
            std::uint16_t& bone = vertex.bones[std::size_t(i)];
            // With 4 poses, bone 5 would land among the next part's bones after the shift, so its
            // weight is taken away.
            if (bone >= own) vertex.weights[i] = 0;
            bone = std::uint16_t(first + bone);
        }
    }
}

}  // namespace

Mesh* combine(std::span<const CombineEntry> entries, Combined how) {
    MeshData whole;
    whole.coordinate_size = 2;
    for (const auto& [mesh, sub_mesh] : entries) {
        // Done before the check for a missing mesh, so that with `kSubMeshForEach` entry 2 is
        // sub-mesh 2 even if entry 1 is empty.
        if (whole.triangles.empty() || how == Combined::kSubMeshForEach) {
            whole.triangles.emplace_back();
        }
        if (!mesh) continue;
        MeshData part = cut_out(*mesh, sub_mesh);
        const std::vector<Matrix4x4>& poses = mesh->bind_poses();
        // Has to run before the poses are added, since their count so far is the offset: after a
        // mesh with 20 poses, bone 3 becomes 23.
        renumber_bones(part, poses.size(), whole.bind_poses.size());
        whole.bind_poses.insert(whole.bind_poses.end(), poses.begin(), poses.end());
        whole.coordinate_size =
            std::max({whole.coordinate_size, mesh->coordinates(0).size, mesh->coordinates(1).size});
        const std::int32_t first = whole.append_vertices(part);
        for (const std::int32_t corner : part.triangles[0]) {
            whole.triangles.back().push_back(first + corner);
        }
    }
    return MeshKind::make(whole);
}

}  // namespace engine
