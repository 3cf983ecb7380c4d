/*
 * Stores a mesh's vertex channels and sub-meshes, derives bounds from them, and reads and writes
 * them as JSON. Changes to the triangles raise `changes_`, which `upload` and `uploaded` compare
 * with the version last uploaded to decide when the arrays may be freed. Loading goes from
 * `MeshKind::read` through `make` to `assign`, which calls the single setters and recalculates the
 * bounds last; `link` then reports members that nobody read.
 */
#include "engine/graphics/meshes/mesh.h"

#include <algorithm>
#include <cstring>
#include <limits>
#include <nlohmann/json.hpp>

#include "engine/box.h"
#include "engine/graphics/meshes/last_reading.h"
#include "engine/json_text.h"
#include "engine/object/content_faults.h"
#include "engine/object/describe.h"

namespace engine {

// Keeps a wild index from a script or a file from allocating huge numbers of empty sub-meshes.
constexpr int kMostSubMeshes = 4096;

std::vector<Vector4> Mesh::Coordinates::rows() const {
    std::vector<Vector4> rows(count(), Vector4(0));
    for (std::size_t i = 0; i < rows.size(); ++i) {
        // Copies `size` floats from x on and leaves the rest zero: a row of size 2 holding (0.5,
        // 1) becomes (0.5, 1, 0, 0).
        std::copy_n(&numbers[i * std::size_t(size)], size, &rows[i].x);
    }
    return rows;
}

void Mesh::assign(const MeshData& data) {
    set_positions(data.positions);
    set_normals(data.normals);
    set_tangents(data.tangents);
    set_colors(data.colors);
    for (int set = 0; set < 2; ++set) {
        const std::vector<Vector4>& rows = data.coordinates[set];
        // Wide rows are stored only when they are needed; otherwise z and w are dropped here.
        if (data.coordinate_size > 2 && !rows.empty()) {
            set_coordinates(set, rows);
        } else {
            set_coordinates(set, std::vector<Vector2>(rows.begin(), rows.end()));
        }
    }
    set_bone_weights(data.bone_weights);
    set_bind_poses(data.bind_poses);
    // Removes the sub-meshes from before, which would stay if the new data had fewer.
    set_sub_mesh_count(0);
    for (std::size_t i = 0; i < data.triangles.size(); ++i)
        set_triangles(int(i), data.triangles[i]);
    // Must come last, as it needs the positions, triangles, weights and bind poses set above.
    recalculate_bounds();
}

void Mesh::set_colors(std::span<const Color32> colors) {
    // Only one of the two colour channels is filled at a time, so setting either empties the
    // other.
    float_colors_.clear();
    assign(colors_, colors);
}

void Mesh::set_float_colors(std::span<const Color> colors) {
    colors_.clear();
    assign(float_colors_, colors);
}

// Brings each vertex's weights into a form that other code relies on: largest first, zeros last,
// and a sum of 1. (0.2, 0, 0.6, -1) becomes (0.75, 0.25, 0, 0), with the bones moved along. A
// vertex without any positive weight ends up with four zeros.
void Mesh::set_bone_weights(std::span<const BoneWeights> weights) {
    assign(bone_weights_, weights);
    for (BoneWeights& vertex : bone_weights_) {
        std::array<std::pair<float, std::uint16_t>, 4> shares;
        float sum = 0;
        for (std::size_t i = 0; i < 4; ++i) {
            const float weight = vertex.weights[int(i)];
            // Negative weights and NaN fail the comparison and become 0. The cap keeps the sum of
            // four finite, so that an infinite weight doesn't lead to a division of infinity by
            // infinity.
            shares[i] = {weight > 0 ? std::min(weight, 1e30f) : 0, vertex.bones[i]};
            sum += shares[i].first;
        }
        std::ranges::sort(shares, std::greater());
        vertex = {};
        for (std::size_t i = 0; i < 4 && shares[i].first > 0; ++i) {
            vertex.weights[int(i)] = shares[i].first / sum;
            vertex.bones[i] = shares[i].second;
        }
    }
}

template <typename Index>
void Mesh::put_triangles(int sub_mesh, std::span<const Index> indices) {
    if (sub_mesh < 0 || sub_mesh >= kMostSubMeshes) return;
    // Grows the list as needed: with one sub-mesh, setting number 3 makes four, of which 1 and 2
    // are empty.
    if (std::size_t(sub_mesh) >= sub_meshes_.size()) set_sub_mesh_count(sub_mesh + 1);
    SubMesh& part = sub_meshes_[std::size_t(sub_mesh)];
    part.indices.assign(indices.begin(), indices.end());
    part.highest = 0;
    // The comparison is unsigned, so an index of -1 becomes 4294967295. `highest` then lies beyond
    // the vertices, and one comparison is enough to reject the sub-mesh elsewhere.
    for (const std::uint32_t index : part.indices) part.highest = std::max(part.highest, index);
    ++changes_;
}

void Mesh::set_triangles(int sub_mesh, std::span<const std::uint16_t> indices) {
    put_triangles(sub_mesh, indices);
}
void Mesh::set_triangles(int sub_mesh, std::span<const std::int32_t> indices) {
    put_triangles(sub_mesh, indices);
}

void Mesh::set_sub_mesh_count(int count) {
    sub_meshes_.resize(std::size_t(std::clamp(count, 0, kMostSubMeshes)));
    ++changes_;
}

void Mesh::recalculate_bounds() {
    Extent all;
    for (const SubMesh& part : sub_meshes_) {
        // Sub-meshes that point past the vertices are left out whole, which makes the lookup below
        // stay in range. Vertices that no triangle uses don't count towards the bounds.
        if (part.highest >= positions_.size()) continue;
        for (const std::uint32_t index : part.indices) all.add(positions_[index]);
    }
    set_bounds(all.bounds());
    recalculate_bone_bounds();
}

// Finds, for each bone, the box around the vertices that it moves, in the mesh's unposed space. A
// vertex with several bones counts for each of them. Without bind poses, or when weights and
// positions differ in number, there are no such boxes.
void Mesh::recalculate_bone_bounds() {
    bone_bounds_.clear();
    if (bind_poses_.empty() || bone_weights_.size() != positions_.size()) return;
    const std::size_t resting = bind_poses_.size();
    // The extra slot at the end collects vertices that no bone moves, and those whose bone has no
    // bind pose. With 20 poses it is entry 20.
    std::vector<Extent> moved(resting + 1);
    for (std::size_t i = 0; i < positions_.size(); ++i) {
        const auto& [bones, weights] = bone_weights_[i];
        if (weights[0] == 0) moved[resting].add(positions_[i]);
        // Stopping at the first zero is right only because `set_bone_weights` sorted them.
        for (std::size_t k = 0; k < 4 && weights[int(k)] > 0; ++k) {
            moved[std::min<std::size_t>(bones[k], resting)].add(positions_[i]);
        }
    }
    for (std::size_t bone = 0; bone < moved.size(); ++bone) {
        // Bones without vertices get no entry, so look at the stored bone number, not at the
        // position in the list.
        if (!moved[bone].empty()) bone_bounds_.push_back({bone, moved[bone].bounds()});
    }
}

void Mesh::clear() {
    set_positions({});
    set_normals({});
    set_tangents({});
    set_colors({});
    for (Coordinates& set : coordinates_) set = {};
    set_bone_weights({});
    set_bind_poses({});
    set_sub_mesh_count(0);
}

void Mesh::upload(bool keep_readable) {
    // Listeners are told while the arrays are still filled; once they are freed it would be too
    // late to copy from them.
    if (!keep_readable && !positions_.empty()) last_reading(*this);
    keep_readable_ = keep_readable;
    // If the latest version is already uploaded, the arrays can go at once. Otherwise they are
    // kept until `uploaded` is next called.
    if (uploaded_ == changes_) uploaded();
}

void Mesh::uploaded() {
    uploaded_ = changes_;
    if (keep_readable_) return;
    // Swapping with an empty vector gives the memory back, which `clear()` needn't do. The
    // channels are emptied directly and `changes_` stays as it is, so the mesh doesn't look
    // changed and in need of another upload. Bind poses, bounds and each `highest` remain.
    for (auto* channel : {&positions_, &normals_}) std::vector<Vector3>().swap(*channel);
    std::vector<Vector4>().swap(tangents_);
    std::vector<Color32>().swap(colors_);
    std::vector<Color>().swap(float_colors_);
    std::vector<BoneWeights>().swap(bone_weights_);
    for (Coordinates& set : coordinates_) set = {};
    for (SubMesh& part : sub_meshes_) std::vector<std::uint32_t>().swap(part.indices);
}

namespace {

// Of an unreadable mesh only the triangles' reach is left.
int vertex_count(const Mesh& mesh) {
    if (mesh.readable() || !mesh.positions().empty()) return int(mesh.positions().size());
    std::uint32_t count = 0;
    // Indices count from 0, so a highest index of 23 means at least 24 vertices. Vertices beyond
    // the last one used are not counted.
    for (const Mesh::SubMesh& part : mesh.sub_meshes()) count = std::max(count, part.highest + 1);
    return int(count);
}

}  // namespace

void Mesh::describe(Describe<Mesh>& c) {
    c.base<Asset>()
        .function<[]() { return make<Mesh>(); }>("New")
        .property<&Mesh::positions,
                  [](Mesh& mesh, const std::vector<Vector3>& v) { mesh.set_positions(v); }>(
            "positions")
        .property<&Mesh::normals,
                  [](Mesh& mesh, const std::vector<Vector3>& v) { mesh.set_normals(v); }>("normals")
        .function<[](Mesh& mesh, int set, const std::vector<Vector2>& values) {
            mesh.set_coordinates(set, std::span<const Vector2>(values));
        }>("SetCoordinates", "set, values")
        .function<[](Mesh& mesh, const std::vector<std::int32_t>& indices, int sub_mesh) {
            // The explicit span picks the overload for 32-bit indices. `Upload` further down takes
            // the opposite of `keep_readable`, hence the negation there.
            mesh.set_triangles(sub_mesh, std::span<const std::int32_t>(indices));
        }>("SetTriangles", "indices, subMesh")
        .property<&vertex_count>("vertexCount")
        .property<[](const Mesh& mesh) { return int(mesh.sub_meshes().size()); },
                  &Mesh::set_sub_mesh_count>("subMeshCount")
        .property<&Mesh::readable>("readable")
        .function<&Mesh::recalculate_bounds>("RecalculateBounds")
        .function<&Mesh::clear>("Clear")
        .function<[](Mesh& mesh, bool unreadable) { mesh.upload(!unreadable); }>("Upload",
                                                                                 "unreadable");
}

namespace {

// Files can hold any numbers: those that are too large become the largest there is.
template <typename Number>
std::vector<Number> converted(const std::vector<double>& numbers) {
    using Limits = std::numeric_limits<Number>;
    std::vector<Number> values;
    values.reserve(numbers.size());
    for (const double number : numbers) {
        // Clamped before the cast, because converting a double that is out of range is undefined.
        // For a colour byte, 300 becomes 255 and -5 becomes 0, while a fraction is cut off.
        values.push_back(
            Number(std::clamp(number, double(Limits::lowest()), double(Limits::max()))));
    }
    return values;
}

// Takes them out of the file's content.
template <typename T>
std::vector<T> take_numbers(Json& data, const char* name) {
    using Number = std::conditional_t<std::is_same_v<T, Color32>, std::uint8_t, float>;
    constexpr std::size_t kParts = sizeof(T) / sizeof(Number);
    const auto numbers = converted<Number>(data.value(name, std::vector<double>()));
    // Removing what was read leaves only unknown members in the object, which `read` collects at
    // its end.
    data.erase(name);
    // Nine numbers make three `Vector3`s, while ten are refused. A missing member counts as no
    // numbers and passes.
    if (numbers.size() % kParts != 0) throw ContentError(std::string(name) + ": not whole");
    std::vector<T> values(numbers.size() / kParts);
    if (!values.empty()) {
        std::memcpy(static_cast<void*>(values.data()), numbers.data(),
                    numbers.size() * sizeof(Number));
    }
    return values;
}

template <typename T>
void write_numbers(Json& data, const char* name, const std::vector<T>& values) {
    using Number = std::conditional_t<std::is_same_v<T, Color32>, std::uint8_t, float>;
    if (values.empty()) return;
    const auto* numbers = reinterpret_cast<const Number*>(values.data());
    // The vector's elements are taken as one flat run: two `Vector3`s are 2 * 12 / 4 = 6 numbers.
    data[name] = std::vector<Number>(numbers, numbers + values.size() * sizeof(T) / sizeof(Number));
}

constexpr const char* kCoordinates[] = {"coordinates", "coordinates2"};
constexpr std::string_view kMembers[] = {"positions",   "normals",      "tangents", "colors",
                                         "coordinates", "coordinates2", "triangles"};

}  // namespace

MeshKind::File MeshKind::read(std::span<const std::uint8_t> file) {
    try {
        auto json = parse_json<Json>(file);
        File data;
        data.positions = take_numbers<Vector3>(json, "positions");
        data.normals = take_numbers<Vector3>(json, "normals");
        data.tangents = take_numbers<Vector4>(json, "tangents");
        data.colors = take_numbers<Color32>(json, "colors");
        for (int set = 0; set < 2; ++set) {
            data.coordinates[set] = take_numbers<Vector4>(json, kCoordinates[set]);
        }
        for (const auto& part : json.value("triangles", std::vector<std::vector<double>>())) {
            data.triangles.push_back(converted<std::int32_t>(part));
        }
        json.erase("triangles");
        // Has to follow all the reading and erasing above, or known members would be reported as
        // unread.
        for (const auto& [name, value] : json.items()) data.unread.push_back(name);
        return data;
    } catch (const Json::exception& error) {
        // A member of the wrong type throws from the JSON library too, so callers see a
        // `ContentError` for that as well.
        throw ContentError(std::string("mesh: ") + error.what());
    }
}

Mesh* MeshKind::make(MeshData& data) {
    // Qualified, because inside this class plain `make` would find the member function instead of
    // the template.
    Mesh* mesh = engine::make<Mesh>();
    mesh->assign(data);
    return mesh;
}

void MeshKind::link(Mesh&, const File& file, const References& refs) {
    for (const std::string& name : file.unread) {
        ContentFaults::tell_unread(refs, class_of<Mesh>(), name, kMembers);
    }
}

std::vector<std::uint8_t> MeshKind::write(const Mesh& mesh, const References&) {
    Json data = Json::object();
    write_numbers(data, "positions", mesh.positions());
    write_numbers(data, "normals", mesh.normals());
    write_numbers(data, "tangents", mesh.tangents());
    write_numbers(data, "colors", mesh.colors());
    for (int set = 0; set < 2; ++set) {
        // Written as four numbers for each vertex, whatever the stored size, because `read` takes
        // them back as `Vector4`.
        write_numbers(data, kCoordinates[set], mesh.coordinates(set).rows());
    }
    // The first `push_back` creates the array, so a mesh without sub-meshes has no such member,
    // which `read` accepts.
    for (const Mesh::SubMesh& part : mesh.sub_meshes()) data["triangles"].push_back(part.indices);
    const std::string text = data.dump();
    return {text.begin(), text.end()};
}

}  // namespace engine
