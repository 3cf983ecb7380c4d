#include "engine/graphics/meshes/mesh.h"

#include <algorithm>
#include <cstring>
#include <limits>
#include <nlohmann/json.hpp>

#include "engine/json_text.h"
#include "engine/object/describe.h"

namespace engine {

constexpr int kMostSubMeshes = 4096;

template <typename Index>
void Mesh::put_triangles(int sub_mesh, std::span<const Index> indices) {
    if (sub_mesh < 0 || sub_mesh >= kMostSubMeshes) return;
    if (std::size_t(sub_mesh) >= sub_meshes_.size()) set_sub_mesh_count(sub_mesh + 1);
    SubMesh& part = sub_meshes_[std::size_t(sub_mesh)];
    part.indices.assign(indices.begin(), indices.end());
    part.highest = part.indices.empty() ? 0 : *std::ranges::max_element(part.indices);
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
    Vector3 low(0), high(0);
    bool first = true;
    for (const SubMesh& part : sub_meshes_) {
        if (part.highest >= positions_.size()) continue;
        for (const std::uint32_t index : part.indices) {
            const Vector3& point = positions_[index];
            low = first ? point : glm::min(low, point);
            high = first ? point : glm::max(high, point);
            first = false;
        }
    }
    set_bounds({(low + high) * 0.5f, (high - low) * 0.5f});
}

void Mesh::clear() {
    set_positions({});
    set_normals({});
    set_tangents({});
    set_colors({});
    for (Coordinates& set : coordinates_) set = {};
    set_sub_mesh_count(0);
}

void Mesh::upload(bool keep_readable) {
    keep_readable_ = keep_readable;
    if (uploaded_ == changes_) uploaded();
}

void Mesh::uploaded() {
    uploaded_ = changes_;
    if (keep_readable_) return;
    for (auto* channel : {&positions_, &normals_}) std::vector<Vector3>().swap(*channel);
    std::vector<Vector4>().swap(tangents_);
    std::vector<Color32>().swap(colors_);
    for (Coordinates& set : coordinates_) set = {};
    for (SubMesh& part : sub_meshes_) std::vector<std::uint32_t>().swap(part.indices);
}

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
        }>("SetCoordinates")
        .function<[](Mesh& mesh, const std::vector<std::int32_t>& indices, int sub_mesh) {
            mesh.set_triangles(sub_mesh, std::span<const std::int32_t>(indices));
        }>("SetTriangles")
        .property<[](const Mesh& mesh) { return int(mesh.positions().size()); }>("vertexCount")
        .property<[](const Mesh& mesh) { return int(mesh.sub_meshes().size()); },
                  &Mesh::set_sub_mesh_count>("subMeshCount")
        .function<&Mesh::recalculate_bounds>("RecalculateBounds")
        .function<&Mesh::clear>("Clear")
        .function<[](Mesh& mesh, bool unreadable) { mesh.upload(!unreadable); }>("Upload");
}

namespace {

// Files can hold any numbers: those that are too large become the largest there is.
template <typename Number>
std::vector<Number> converted(const std::vector<double>& numbers) {
    using Limits = std::numeric_limits<Number>;
    std::vector<Number> values;
    values.reserve(numbers.size());
    for (const double number : numbers) {
        values.push_back(
            Number(std::clamp(number, double(Limits::lowest()), double(Limits::max()))));
    }
    return values;
}

template <typename T>
std::vector<T> numbers_of(const Json& data, const char* name) {
    using Number = std::conditional_t<std::is_same_v<T, Color32>, std::uint8_t, float>;
    constexpr std::size_t kParts = sizeof(T) / sizeof(Number);
    const auto numbers = converted<Number>(data.value(name, std::vector<double>()));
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
    data[name] = std::vector<Number>(numbers, numbers + values.size() * sizeof(T) / sizeof(Number));
}

constexpr const char* kCoordinates[] = {"coordinates", "coordinates2"};

}  // namespace

MeshKind::Data MeshKind::read(std::span<const std::uint8_t> file) {
    try {
        const Json json = parse_json<Json>(file);
        Data data{numbers_of<Vector3>(json, "positions"),
                  numbers_of<Vector3>(json, "normals"),
                  numbers_of<Vector4>(json, "tangents"),
                  numbers_of<Color32>(json, "colors"),
                  {numbers_of<Vector4>(json, kCoordinates[0]),
                   numbers_of<Vector4>(json, kCoordinates[1])},
                  {}};
        for (const auto& part : json.value("triangles", std::vector<std::vector<double>>())) {
            data.triangles.push_back(converted<std::int32_t>(part));
        }
        return data;
    } catch (const Json::exception& error) {
        throw ContentError(std::string("mesh: ") + error.what());
    }
}

Mesh* MeshKind::make(Data& data) {
    Mesh* mesh = engine::make<Mesh>();
    mesh->set_positions(data.positions);
    mesh->set_normals(data.normals);
    mesh->set_tangents(data.tangents);
    mesh->set_colors(data.colors);
    for (int set = 0; set < 2; ++set) {
        mesh->set_coordinates(set, std::span<const Vector4>(data.coordinates[set]));
    }
    for (std::size_t i = 0; i < data.triangles.size(); ++i) {
        mesh->set_triangles(int(i), data.triangles[i]);
    }
    mesh->recalculate_bounds();
    return mesh;
}

std::vector<std::uint8_t> MeshKind::write(const Mesh& mesh, const References&) {
    Json data = Json::object();
    write_numbers(data, "positions", mesh.positions());
    write_numbers(data, "normals", mesh.normals());
    write_numbers(data, "tangents", mesh.tangents());
    write_numbers(data, "colors", mesh.colors());
    for (int set = 0; set < 2; ++set) {
        const Mesh::Coordinates& from = mesh.coordinates(set);
        std::vector<Vector4> rows(from.count(), Vector4(0));
        for (std::size_t i = 0; i < from.numbers.size(); ++i) {
            rows[i / std::size_t(from.size)][int(i % std::size_t(from.size))] = from.numbers[i];
        }
        write_numbers(data, kCoordinates[set], rows);
    }
    for (const Mesh::SubMesh& part : mesh.sub_meshes()) data["triangles"].push_back(part.indices);
    const std::string text = data.dump();
    return {text.begin(), text.end()};
}

}  // namespace engine
