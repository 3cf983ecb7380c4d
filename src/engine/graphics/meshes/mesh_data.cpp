#include "engine/graphics/meshes/mesh_data.h"

namespace engine {

std::int32_t MeshData::append_vertices(const MeshData& other) {
    const std::size_t first = positions.size(), count = first + other.positions.size();
    const auto append = [&]<typename T>(std::vector<T>& own, const std::vector<T>& more, T plain) {
        if (own.empty() && more.empty()) return;
        own.resize(first, plain);
        own.insert(own.end(), more.begin(), more.end());
        own.resize(count, plain);
    };
    append(positions, other.positions, Vector3(0));
    append(normals, other.normals, kUp);
    append(tangents, other.tangents, Vector4(kRight, 1));
    append(colors, other.colors, Color32{255, 255, 255, 255});
    for (int set = 0; set < 2; ++set) append(coordinates[set], other.coordinates[set], Vector4(0));
    append(bone_weights, other.bone_weights, BoneWeights());
    return std::int32_t(first);
}

}  // namespace engine
