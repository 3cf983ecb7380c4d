/*
 * Turns a mesh into a closed solid that planes can cut, and pieces of that solid back into mesh
 * data. The constructor lists the triangles, and `solid` passes their corners on in the same
 * order, so that a face's triangle number leads `mesh_of` back to the right entry of `triangles_`.
 * Vertices on what is left of the old surface blend the channels of their original triangle; those
 * on cut faces get values worked out from the plane.
 */
#include "engine/fracture/surface.h"

#include <unordered_map>

#include "engine/color.h"
#include "engine/fracture/fill.h"
#include "engine/graphics/meshes/mesh.h"

namespace engine {
namespace {

using Point = Solid::Point;

// How much of each corner a point of the triangle has.
Vector3 weights_of(Point point, Point a, Point b, Point c) {
    // Each weight is the signed area of the triangle between the point and the other two corners,
    // as a share of the whole: halfway from a to b gives (0.5, 0.5, 0). A triangle without area
    // has nothing to divide by, so a gets all the weight.
    const Point across = glm::cross(b - a, c - a);
    const double whole = glm::dot(across, across);
    if (whole <= 0) return {1, 0, 0};
    const double of_a = glm::dot(glm::cross(b - point, c - point), across) / whole;
    const double of_b = glm::dot(glm::cross(c - point, a - point), across) / whole;
    return Point(of_a, of_b, 1 - of_a - of_b);
}

}  // namespace

Surface::Surface(const Mesh& mesh) : mesh_(mesh), coordinates_(mesh.coordinates(0).rows()) {
    for (const Color32 c : mesh.colors()) colors_.push_back(Vector4(c.r, c.g, c.b, c.a) / 255.0f);
    for (const Color c : mesh.float_colors()) colors_.emplace_back(c.r, c.g, c.b, c.a);
    for (std::size_t sub_mesh = 0; sub_mesh < mesh.sub_meshes().size(); ++sub_mesh) {
        const std::vector<std::uint32_t>& indices = mesh.sub_meshes()[sub_mesh].indices;
        // Indices left over after the last full three are dropped.
        for (std::size_t i = 0; i + 2 < indices.size(); i += 3) {
            triangles_.push_back({{indices[i], indices[i + 1], indices[i + 2]}, sub_mesh});
        }
    }
}

template <typename T>
bool Surface::has(const std::vector<T>& channel) const {
    // One entry for each vertex, since blending reads a channel by vertex number.
    return channel.size() == mesh_.positions().size();
}

std::optional<Solid> Surface::solid() const {
    if (!mesh_.readable()) return std::nullopt;
    std::vector<Vector3> corners;
    for (const Triangle& triangle : triangles_) {
        for (const std::uint32_t vertex : triangle.vertices) {
            // Checked here because the position is read by this index just below.
            if (vertex >= mesh_.positions().size()) return std::nullopt;
            corners.push_back(mesh_.positions()[vertex]);
        }
    }
    return Solid::of(corners);
}

MeshData Surface::mesh_of(const Solid& piece, Point pivot) const {
    MeshData data;
    data.coordinate_size = mesh_.coordinates(0).size;
    data.triangles.resize(mesh_.sub_meshes().size());
    std::unordered_map<std::uint32_t, std::int32_t> vertices;  // of one face, by point
    for (const Solid::Face& face : piece.faces) {
        const bool cut = face.triangle == Solid::Face::kCut;
        // Faces share no vertices, so each keeps its own normal and texture coordinates along a
        // common edge.
        vertices.clear();
        for (const std::uint32_t point : fill_face(piece, face)) {
            const auto [vertex, is_new] =
                vertices.try_emplace(point, std::int32_t(data.positions.size()));
            // Cut faces join the first sub-mesh; `kCut` must not reach `triangles_` as an index.
            data.triangles[cut ? 0 : triangles_[face.triangle].sub_mesh].push_back(vertex->second);
            if (!is_new) continue;
            // Each channel in use has to grow by one along with the positions, which is why both
            // ways to add a vertex test `has` on the same channels.
            data.positions.emplace_back(piece.points[point] - pivot);
            (this->*(cut ? &Surface::add_cut_vertex : &Surface::add_outer_vertex))(
                data, face, piece.points[point]);
        }
    }
    return data;
}

void Surface::add_outer_vertex(MeshData& data, const Solid::Face& face, Point point) const {
    const std::array<std::uint32_t, 3> at = triangles_[face.triangle].vertices;
    const std::vector<Vector3>& positions = mesh_.positions();
    const Vector3 weights = weights_of(point, positions[at[0]], positions[at[1]], positions[at[2]]);
    const auto blend = [&](const auto& channel) {
        return channel[at[0]] * weights.x + channel[at[1]] * weights.y + channel[at[2]] * weights.z;
    };
    data.normals.push_back(has(mesh_.normals()) ? blend(mesh_.normals()) : Vector3(face.normal));
    if (has(mesh_.tangents())) data.tangents.push_back(blend(mesh_.tangents()));
    if (has(coordinates_)) data.coordinates[0].push_back(blend(coordinates_));
    if (has(colors_)) {
        const Vector4 color = blend(colors_);
        data.colors.push_back(to_color32({color.r, color.g, color.b, color.a}));
    }
}

void Surface::add_cut_vertex(MeshData& data, const Solid::Face& face, Point point) const {
    const auto [x, y] = axes_of(face.normal);
    data.normals.emplace_back(face.normal);
    if (has(mesh_.tangents())) data.tangents.emplace_back(Vector3(x), 1);
    if (has(coordinates_)) {
        // Distances along the face's two axes, measured from the mesh's origin rather than the
        // pivot: a point 2.5 along x gets 2.5 as its first coordinate.
        data.coordinates[0].emplace_back(glm::dot(point, x), glm::dot(point, y), 0, 0);
    }
    if (has(colors_)) data.colors.push_back({255, 255, 255, 255});
}

}  // namespace engine
