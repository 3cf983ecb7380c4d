// `MeshData`: a mesh as plain data, which any thread may make and read. `Mesh::assign` takes it.
#pragma once

#include <array>
#include <cstdint>
#include <span>
#include <vector>

#include "engine/math.h"

namespace engine {

// The bones that move one vertex, and the share of each. A vertex without any weight rests.
struct BoneWeights {
    std::array<std::uint16_t, 4> bones{};
    Vector4 weights{0};
    bool operator==(const BoneWeights&) const = default;
};

// Each channel is empty, or has a value for each position.
struct MeshData {
    std::vector<Vector3> positions, normals;
    std::vector<Vector4> tangents;
    std::vector<Color32> colors;
    std::vector<Vector4> coordinates[2];
    int coordinate_size = 4;  // how many of their numbers count
    std::vector<BoneWeights> bone_weights;
    std::vector<Matrix4x4> bind_poses;                 // for each bone, the mesh's space to its own
    std::vector<std::vector<std::int32_t>> triangles;  // for each sub-mesh

    // Adds the other's vertices behind the own, and tells the index of the first. A channel that
    // only one of the two has gets plain values for the vertices of the other.
    std::int32_t append_vertices(const MeshData& other);

    // These triangles as the only sub-mesh, with the vertices that they use and no bind poses.
    MeshData with_only(std::span<const std::int32_t> corners) const;
};

}  // namespace engine
