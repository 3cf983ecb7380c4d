/*
 * Joins the meshes of many renderers into a few large ones in the world's space. `combine_static`
 * gathers what can be joined into groups with equal vertex channels, sorts each group by material
 * and then by place, and cuts it into runs that `fitting` measures. `make_one_mesh` copies a run's
 * vertices and triangles, and hands each filter a piece that tells which sub-meshes of the large
 * mesh are its own.
 */
#include "engine/graphics/meshes/static_combining.h"

#include <algorithm>
#include <map>
#include <tuple>

#include "engine/affine.h"
#include "engine/box.h"
#include "engine/graphics/meshes/placed_mesh.h"
#include "engine/graphics/meshes/renderer.h"
#include "engine/scene/scene_object.h"

namespace engine {
namespace {

constexpr std::size_t kMostVertices = 0x10000;  // their indices take two bytes
constexpr std::size_t kMostParts = 4096;

struct Member {
    MeshRenderer* renderer;
    MeshFilter* filter;
    const Mesh* mesh;
    std::uint32_t material;  // the first one's number
    std::uint32_t place = 0;
};

bool can_join(const MeshRenderer& renderer, const MeshFilter& filter) {
    const Mesh* const mesh = filter.mesh();
    if (!mesh || !mesh->readable() || !mesh->bone_weights().empty() || filter.piece()) return false;
    const std::size_t vertices = mesh->positions().size();
    // An index past the mesh's own vertices would reach into those of the next member once they
    // are joined.
    const auto whole = [&](const Mesh::SubMesh& part) { return part.highest < vertices; };
    // Zero, infinite and NaN volumes are turned down, so a thing scaled flat stays out. A negative
    // one, of a mirrored thing, is normal and passes.
    const float volume = glm::determinant(renderer.place());
    return vertices > 0 && !mesh->sub_meshes().empty() && mesh->float_colors().empty() &&
           std::ranges::all_of(mesh->sub_meshes(), whole) && std::isnormal(volume);
}

// A shader reads plain values for a channel that a mesh lacks, so only equals go together.
unsigned channels_of(const Mesh& mesh) {
    // One bit for each of five channels, then three bits for each coordinate size. Normals and two
    // sets of size 2 give 10011 in binary, 19, so the key is 19 * 64 + 2 * 8 + 2 = 1234.
    unsigned bits = 0;
    for (const std::size_t count :
         {mesh.normals().size(), mesh.tangents().size(), mesh.colors().size(),
          mesh.coordinates(0).count(), mesh.coordinates(1).count()}) {
        bits = bits << 1 | (count == mesh.positions().size());
    }
    return bits << 6 | unsigned(mesh.coordinates(0).size << 3 | mesh.coordinates(1).size);
}

// Along a curve that fills the ground, so that what is seen together lies together.
std::uint32_t place_on_curve(Vector3 point, const Bounds& all) {
    // One side for both axes keeps the cells square, and the least extent avoids a division by
    // zero when all centres coincide.
    const float side = 2 * std::max({all.extents.x, all.extents.z, 1e-3f});
    const Vector3 cell = (point - all.center + all.extents) / side * 1023.0f;
    const auto x = number_cast<std::uint32_t>(cell.x), z = number_cast<std::uint32_t>(cell.z);
    std::uint32_t place = 0;
    // Weaves the bits together, those of x at even places and those of z at odd ones: x = 3 and z
    // = 1 give 0111, which is 7. Ten bits each are enough for cells 0 to 1023.
    for (int bit = 0; bit < 10; ++bit) place |= ((x >> bit & 1) | (z >> bit & 1) << 1) << 2 * bit;
    return place;
}

MeshData vertices_in_world(const Mesh& mesh, const Matrix4x4& place) {
    // A channel of the wrong length counts as lacking, just as in `channels_of`; otherwise the
    // members' rows would no longer line up with their vertices.
    const auto complete = [&]<typename T>(std::vector<T> channel) {
        return channel.size() == mesh.positions().size() ? channel : std::vector<T>();
    };
    MeshData data;
    data.positions = mesh.positions();
    data.normals = complete(mesh.normals());
    data.tangents = complete(mesh.tangents());
    data.colors = complete(mesh.colors());
    for (int set = 0; set < 2; ++set)
        data.coordinates[set] = complete(mesh.coordinates(set).rows());
    place_mesh(data, place);
    return data;
}

// Expects at least one member, and that all have the same key from `channels_of`: the first one's
// coordinate sizes stand for the rest.
void make_one_mesh(std::span<const Member> members, const std::string& name) {
    struct Part {
        std::uint32_t material;
        std::size_t member, index;
        std::int32_t first_vertex;
    };
    MeshData whole;
    const Mesh& any = *members.front().mesh;
    whole.coordinate_size = std::max(any.coordinates(0).size, any.coordinates(1).size);
    std::vector<Part> parts;
    std::vector<MeshFilter::Piece> pieces;
    for (const Member& member : members) {
        const Matrix4x4& place = member.renderer->place();
        const std::int32_t first = whole.append_vertices(vertices_in_world(*member.mesh, place));
        const std::size_t count = member.mesh->sub_meshes().size();
        for (std::size_t i = 0; i < count; ++i) {
            const Material* const material = member.renderer->shared_material(int(i));
            parts.push_back({material ? material->id() : 0, pieces.size(), i, first});
        }
        pieces.push_back({std::vector<int>(count), member.renderer->bounds(), place});
    }
    // Parts of one material come to lie side by side, and being stable the sort keeps the members'
    // order along the curve within each.
    std::ranges::stable_sort(parts, {}, &Part::material);
    for (const Part& part : parts) {
        // The piece keeps the order of the mesh's own sub-meshes. If A and B both use materials 5
        // and 9, the sorted parts are A5, B5, A9, B9, so A gets {0, 2} and B gets {1, 3}.
        pieces[part.member].parts[part.index] = int(whole.triangles.size());
        const auto& indices = members[part.member].mesh->sub_meshes()[part.index].indices;
        // Rounds down to whole triangles: of 7 indices 6 are kept.
        std::vector<std::int32_t>& corners = whole.triangles.emplace_back(indices.size() / 3 * 3);
        for (std::size_t i = 0; i < corners.size(); ++i) {
            corners[i] = part.first_vertex + std::int32_t(indices[i]);
        }
        if (!mirrors(pieces[part.member].place)) continue;
        // Mirroring turns the faces' winding round; swapping two corners, (0, 1, 2) to (0, 2, 1),
        // turns it back.
        for (std::size_t i = 2; i < corners.size(); i += 3) std::swap(corners[i - 1], corners[i]);
    }
    Mesh* const mesh = MeshKind::make(whole);
    mesh->set_name(name);
    mesh->upload(false);
    for (std::size_t i = 0; i < members.size(); ++i) {
        // The filters change last, after everything has been read from the meshes they showed.
        members[i].filter->set_piece(mesh, std::move(pieces[i]));
    }
}

// How many from the front fit into one mesh.
std::size_t fitting(std::span<const Member> members) {
    std::size_t count = 0, vertices = 0, parts = 0;
    for (const Member& member : members) {
        vertices += member.mesh->positions().size();
        parts += member.mesh->sub_meshes().size();
        // With 40000, 20000 and 10000 vertices the third would make 70000, so the count is 2.
        if (vertices > kMostVertices || parts > kMostParts) break;
        ++count;
    }
    // A mesh that is over a limit by itself still goes alone, and the caller's loop always gets
    // further.
    return std::max<std::size_t>(count, 1);
}

}  // namespace

void combine_static(const SceneObject& root) {
    std::map<unsigned, std::vector<Member>> by_channels;
    Extent all;
    for (MeshRenderer* renderer : root.components_in_children<MeshRenderer>()) {
        SceneObject& object = renderer->object();
        MeshFilter* const filter = object.component<MeshFilter>();
        // Two renderers on one object would share its filter, so just the one that the object
        // itself answers with is taken.
        if (!filter || !object.active() || object.component<MeshRenderer>() != renderer) continue;
        if (!can_join(*renderer, *filter)) continue;
        const Material* const material = renderer->shared_material();
        by_channels[channels_of(*filter->mesh())].push_back(
            {renderer, filter, filter->mesh(), material ? material->id() : 0});
        all.add(renderer->bounds().center);
    }
    int made = 0;
    for (auto& [channels, members] : by_channels) {
        // A second pass, because the box around all centres is known only once everything is
        // gathered.
        for (Member& member : members) {
            member.place = place_on_curve(member.renderer->bounds().center, all.bounds());
        }
        std::ranges::stable_sort(members, {}, [](const Member& member) {
            return std::pair(member.material, member.place);
        });
        for (std::span<const Member> left = members; !left.empty();) {
            const std::size_t count = fitting(left);
            // The number runs on across groups, so no two names from one call are equal.
            make_one_mesh(left.first(count), std::string(kCombinedMeshName) + " (" + root.name() +
                                                 ") " + std::to_string(++made));
            left = left.subspan(count);
        }
    }
}

}  // namespace engine
