// `Surface`: a mesh as the fracturer sees it, and the way from its pieces back to meshes.
#pragma once

#include <optional>
#include <vector>

#include "engine/fracture/solid.h"
#include "engine/graphics/meshes/mesh_data.h"

namespace engine {

class Mesh;

class Surface {
public:
    explicit Surface(const Mesh& mesh);  // has to outlive it

    // None unless the mesh is readable and closed.
    std::optional<Solid> solid() const;

    // A piece of that solid, with the pivot at the origin.
    MeshData mesh_of(const Solid& piece, Solid::Point pivot) const;

private:
    struct Triangle {
        std::array<std::uint32_t, 3> vertices;
        std::size_t sub_mesh;
    };

    void add_outer_vertex(MeshData& data, const Solid::Face& face, Solid::Point point) const;
    void add_cut_vertex(MeshData& data, const Solid::Face& face, Solid::Point point) const;
    template <typename T>
    bool has(const std::vector<T>& channel) const;

    const Mesh& mesh_;
    std::vector<Triangle> triangles_;
    std::vector<Vector4> coordinates_, colors_;
};

}  // namespace engine
