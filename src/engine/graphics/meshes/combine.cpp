#include "engine/graphics/meshes/combine.h"

#include <algorithm>

namespace engine {
namespace {

// The sub-mesh alone, with the vertices that it uses.
MeshData cut_out(const Mesh& mesh, int sub_mesh) {
    MeshData part;
    std::vector<std::int32_t>& corners = part.triangles.emplace_back();
    const std::size_t count = mesh.positions().size();
    if (!mesh.readable() || std::size_t(sub_mesh) >= mesh.sub_meshes().size()) return part;
    const Mesh::SubMesh& wanted = mesh.sub_meshes()[std::size_t(sub_mesh)];
    if (wanted.highest >= count) return part;

    std::vector<std::uint32_t> used;
    std::vector<std::int32_t> new_index(count, -1);
    for (const std::uint32_t index : wanted.indices) {
        if (new_index[index] < 0) {
            new_index[index] = std::int32_t(used.size());
            used.push_back(index);
        }
        corners.push_back(new_index[index]);
    }
    const auto pick = [&]<typename T>(const std::vector<T>& channel, std::vector<T>& into) {
        if (channel.size() != count) return;
        into.reserve(used.size());
        for (const std::uint32_t index : used) into.push_back(channel[index]);
    };
    pick(mesh.positions(), part.positions);
    pick(mesh.normals(), part.normals);
    pick(mesh.tangents(), part.tangents);
    pick(mesh.colors(), part.colors);
    for (int set = 0; set < 2; ++set) pick(mesh.coordinates(set).rows(), part.coordinates[set]);
    pick(mesh.bone_weights(), part.bone_weights);
    return part;
}

// Makes the part's own bones those from `first` on. Any other would be another part's.
void renumber_bones(MeshData& part, std::size_t own, std::size_t first) {
    for (BoneWeights& vertex : part.bone_weights) {
        for (int i = 0; i < 4; ++i) {
            std::uint16_t& bone = vertex.bones[std::size_t(i)];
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
        if (whole.triangles.empty() || how == Combined::kSubMeshForEach) {
            whole.triangles.emplace_back();
        }
        if (!mesh) continue;
        MeshData part = cut_out(*mesh, sub_mesh);
        const std::vector<Matrix4x4>& poses = mesh->bind_poses();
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
