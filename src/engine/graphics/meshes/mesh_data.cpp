/*
 * Joins meshes and cuts parts out of them as plain data, keeping each filled channel in step with
 * the positions, so that one index means the same vertex in all of them.
 */
#include "engine/graphics/meshes/mesh_data.h"

namespace engine {

// Triangles are left alone: the caller has to add the returned index to the other's corners before
// using them here.
std::int32_t MeshData::append_vertices(const MeshData& other) {
    const std::size_t first = positions.size(), count = first + other.positions.size();
    const auto append = [&]<typename T>(std::vector<T>& own, const std::vector<T>& more, T plain) {
        if (own.empty() && more.empty()) return;
        // Fills up the own side first: 3 vertices here without normals and 2 there with them give
        // `kUp` three times, then the 2 given.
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

MeshData MeshData::with_only(std::span<const std::int32_t> corners) const {
    MeshData part;
    part.coordinate_size = coordinate_size;
    std::vector<std::int32_t>& new_corners = part.triangles.emplace_back();
    std::vector<std::int32_t> used, new_index(positions.size(), -1);
    for (const std::int32_t corner : corners) {
        // Numbers vertices by first use: corners 7, 5, 7 become 0, 1, 0, and `used` holds 7, 5.
        // Each corner must be a valid index into the positions.
        std::int32_t& index = new_index[std::size_t(corner)];
        if (index < 0) {
            index = std::int32_t(used.size());
            used.push_back(corner);
        }
        new_corners.push_back(index);
    }
    const auto pick = [&]<typename T>(const std::vector<T>& channel, std::vector<T>& into) {
        if (channel.size() != positions.size()) return;
        into.reserve(used.size());
        for (const std::int32_t index : used) into.push_back(channel[std::size_t(index)]);
    };
    pick(positions, part.positions);
    pick(normals, part.normals);
    pick(tangents, part.tangents);
    pick(colors, part.colors);
    for (int set = 0; set < 2; ++set) pick(coordinates[set], part.coordinates[set]);
    pick(bone_weights, part.bone_weights);
    return part;
}

}  // namespace engine
