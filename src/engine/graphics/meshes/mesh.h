// `Mesh`: triangles to be drawn, in one or more sub-meshes that can have a material each.
//
//     Mesh* quad = make<Mesh>();
//     quad->set_positions(corners);              // any of the other channels, too
//     quad->set_triangles(0, {indices, 6});
//     quad->recalculate_bounds();
//
// Channels and indices may be handed over as the front part of larger buffers, and vertices that no
// triangle uses may hold anything. A channel with another number of vertices than the positions is
// left out of drawing; so is a sub-mesh whose indices reach beyond them.
#pragma once

#include <cstdint>
#include <span>
#include <vector>

#include "engine/content/asset.h"
#include "engine/graphics/gpu_resource.h"

namespace engine {

class Mesh : public Asset {
public:
    // A set of texture coordinates: two to four numbers for each vertex.
    struct Coordinates {
        int size = 2;
        std::vector<float> numbers;
        std::size_t count() const { return numbers.size() / std::size_t(size); }
    };
    struct SubMesh {
        std::vector<std::uint32_t> indices;  // three for each triangle, clockwise ones face you
        std::uint32_t highest = 0;
    };

    Mesh() = default;

    void set_positions(std::span<const Vector3> positions) { assign(positions_, positions); }
    void set_normals(std::span<const Vector3> normals) { assign(normals_, normals); }
    void set_tangents(std::span<const Vector4> tangents) { assign(tangents_, tangents); }
    void set_colors(std::span<const Color32> colors) { assign(colors_, colors); }
    // Set 0 or 1.
    void set_coordinates(int set, std::span<const Vector2> values) { put(set, 2, values); }
    void set_coordinates(int set, std::span<const Vector3> values) { put(set, 3, values); }
    void set_coordinates(int set, std::span<const Vector4> values) { put(set, 4, values); }

    const std::vector<Vector3>& positions() const { return positions_; }
    const std::vector<Vector3>& normals() const { return normals_; }
    const std::vector<Vector4>& tangents() const { return tangents_; }
    const std::vector<Color32>& colors() const { return colors_; }
    const Coordinates& coordinates(int set) const { return coordinates_[set == 1]; }

    void set_triangles(int sub_mesh, std::span<const std::uint16_t> indices);
    void set_triangles(int sub_mesh, std::span<const std::int32_t> indices);
    const std::vector<SubMesh>& sub_meshes() const { return sub_meshes_; }
    void set_sub_mesh_count(int count);

    Bounds bounds() const { return bounds_; }
    void set_bounds(const Bounds& bounds) { bounds_ = bounds; }
    void recalculate_bounds();  // of the vertices that triangles use

    void clear();

    // Whether the readable copy stays once the mesh is uploaded, which its next draw does. Without
    // it the channels are empty; to change the mesh then, set all of them again.
    void upload(bool keep_readable);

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
    template <typename Index>
    void put_triangles(int sub_mesh, std::span<const Index> indices);

    std::vector<Vector3> positions_, normals_;
    std::vector<Vector4> tangents_;
    std::vector<Color32> colors_;
    Coordinates coordinates_[2];
    std::vector<SubMesh> sub_meshes_;
    Bounds bounds_;
    bool keep_readable_ = true;
    std::uint32_t changes_ = 1, uploaded_ = 0;
    GpuSlot gpu_;
};

// Reads and writes `.mesh.json` files: the channels by name, each a flat list of numbers, and
// "triangles", a list of indices for each sub-mesh.
struct MeshKind {
    struct Data {
        std::vector<Vector3> positions, normals;
        std::vector<Vector4> tangents;
        std::vector<Color32> colors;
        std::vector<Vector4> coordinates[2];
        std::vector<std::vector<std::int32_t>> triangles;
    };
    using Type = Mesh;
    static constexpr std::string_view suffix = ".mesh.json";
    static Data read(std::span<const std::uint8_t> file);
    static Mesh* make(Data& data);
    static std::vector<std::uint8_t> write(const Mesh& mesh, const References&);
};

}  // namespace engine
