// `Mesh`: triangles to be drawn, in one or more sub-meshes that can have a material each.
//
//     Mesh* quad = make<Mesh>();
//     quad->set_positions(corners);              // any of the other channels, too
//     quad->set_triangles(0, {indices, 6});
//     quad->recalculate_bounds();
//
// Channels and indices may be handed over as the front part of larger buffers, and vertices that no
// triangle uses may hold anything. A channel with another number of vertices than the positions is
// left out of drawing; so is a sub-mesh whose indices reach beyond them. Shaders get the
// values as they are given: nothing is normalised but the bone weights.
#pragma once

#include <cstdint>
#include <span>
#include <string>
#include <vector>

#include "engine/content/asset.h"
#include "engine/graphics/gpu_resource.h"
#include "engine/graphics/meshes/mesh_data.h"

namespace engine {

class Mesh : public Asset {
public:
    // A set of texture coordinates: two to four numbers for each vertex.
    struct Coordinates {
        int size = 2;
        std::vector<float> numbers;
        std::size_t count() const { return numbers.size() / std::size_t(size); }
        std::vector<Vector4> rows() const;  // filled up with zeros
    };
    struct SubMesh {
        std::vector<std::uint32_t> indices;  // three for each triangle, clockwise ones face you
        std::uint32_t highest = 0;
    };

    // The box around the vertices that one bone moves.
    struct BoneBounds {
        std::size_t bone;  // for those that rest, one past the bind poses
        Bounds box;
    };

    Mesh() = default;

    // All channels and sub-meshes, and the bounds around them.
    void assign(const MeshData& data);

    void set_positions(std::span<const Vector3> positions) { assign(positions_, positions); }
    void set_normals(std::span<const Vector3> normals) { assign(normals_, normals); }
    void set_tangents(std::span<const Vector4> tangents) { assign(tangents_, tangents); }
    // As bytes or as four floats of any size: either takes the place of the other.
    void set_colors(std::span<const Color32> colors);
    void set_float_colors(std::span<const Color> colors);
    // Set 0 or 1.
    void set_coordinates(int set, std::span<const Vector2> values) { put(set, 2, values); }
    void set_coordinates(int set, std::span<const Vector3> values) { put(set, 3, values); }
    void set_coordinates(int set, std::span<const Vector4> values) { put(set, 4, values); }

    const std::vector<Vector3>& positions() const { return positions_; }
    const std::vector<Vector3>& normals() const { return normals_; }
    const std::vector<Vector4>& tangents() const { return tangents_; }
    const std::vector<Color32>& colors() const { return colors_; }
    const std::vector<Color>& float_colors() const { return float_colors_; }
    const Coordinates& coordinates(int set) const { return coordinates_[set == 1]; }

    // For a `SkinnedMeshRenderer`, or a shader that bends by itself. The weights of a vertex are
    // kept heaviest first, and add up to 1 unless there are none.
    void set_bone_weights(std::span<const BoneWeights> weights);
    void set_bind_poses(std::span<const Matrix4x4> poses) { assign(bind_poses_, poses); }
    const std::vector<BoneWeights>& bone_weights() const { return bone_weights_; }
    const std::vector<Matrix4x4>& bind_poses() const { return bind_poses_; }

    void set_triangles(int sub_mesh, std::span<const std::uint16_t> indices);
    void set_triangles(int sub_mesh, std::span<const std::int32_t> indices);
    const std::vector<SubMesh>& sub_meshes() const { return sub_meshes_; }
    void set_sub_mesh_count(int count);

    Bounds bounds() const { return bounds_; }
    void set_bounds(const Bounds& bounds) { bounds_ = bounds; }
    void recalculate_bounds();  // of the vertices that triangles use; those of the bones too
    const std::vector<BoneBounds>& bone_bounds() const { return bone_bounds_; }

    void clear();

    // Whether it stays readable. If not, it counts as unreadable at once, and its next draw empties
    // the channels; to change the mesh then, set all of them again. Bind poses and bounds stay.
    void upload(bool keep_readable);
    bool readable() const { return keep_readable_; }

    // For back ends.
    std::uint32_t changes() const { return changes_; }
    void uploaded();
    GpuSlot& gpu() { return gpu_; }

    static void describe(Describe<Mesh>& c);

private:
    template <typename T>
    void assign(std::vector<T>& channel, std::span<const T> values) {
        channel.assign(values.begin(), values.end());
        ++changes_;
    }
    template <typename T>
    void put(int set, int size, std::span<const T> values) {
        if (set < 0 || set > 1) return;
        const auto* numbers = reinterpret_cast<const float*>(values.data());
        coordinates_[set].size = size;
        coordinates_[set].numbers.assign(numbers, numbers + values.size() * std::size_t(size));
        ++changes_;
    }
    void recalculate_bone_bounds();
    template <typename Index>
    void put_triangles(int sub_mesh, std::span<const Index> indices);

    std::vector<Vector3> positions_, normals_;
    std::vector<Vector4> tangents_;
    std::vector<Color32> colors_;
    std::vector<Color> float_colors_;
    Coordinates coordinates_[2];
    std::vector<BoneWeights> bone_weights_;
    std::vector<Matrix4x4> bind_poses_;
    std::vector<BoneBounds> bone_bounds_;
    std::vector<SubMesh> sub_meshes_;
    Bounds bounds_;
    bool keep_readable_ = true;
    std::uint32_t changes_ = 1, uploaded_ = 0;
    GpuSlot gpu_;
};

// Reads and writes `.mesh.json` files: the channels by name, each a flat list of numbers, and
// "triangles", a list of indices for each sub-mesh. For the few meshes that are written by hand:
// others come as `.mesh.glb` (`gltf_mesh.h`), which is read much faster and can have bones.
struct MeshKind {
    using Type = Mesh;
    static constexpr std::string_view suffix = ".mesh.json";
    struct File : MeshData {
        std::vector<std::string> unread;  // members that no mesh has
    };
    static File read(std::span<const std::uint8_t> file);
    static Mesh* make(MeshData& data);
    static void link(Mesh& mesh, const File& file, const References& refs);
    static std::vector<std::uint8_t> write(const Mesh& mesh, const References&);
};

}  // namespace engine
