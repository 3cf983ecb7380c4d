/*
 * Sorts triangles into a tree of boxes that lies flat in `nodes_`, each node followed by all below
 * it. A search walks the array forward without a stack: where a box is missed it jumps to `next`,
 * else it goes on by one. `of` shares one tree among all who ask for the same mesh and holds it
 * weakly, so that it goes with its last user.
 */
#include "engine/physics/triangle_tree.h"

#include <algorithm>
#include <limits>
#include <unordered_map>

#include "engine/graphics/meshes/mesh.h"
#include "engine/physics/slab.h"

namespace engine {
namespace {

constexpr std::uint32_t kPerNode = 4;
constexpr float kNever = std::numeric_limits<float>::infinity();

Vector3 middle(const TriangleTree::Triangle& t) { return (t.a + t.b + t.c) / 3.0f; }

// Clockwise triangles face the viewer.
float distance_to(const TriangleTree::Triangle& t, const Ray& ray, bool back) {
    const Vector3 ab = t.b - t.a, ac = t.c - t.a;
    const Vector3 across = glm::cross(ray.direction, ac);
    const float facing = glm::dot(ab, across);
    // Drops the side that isn't asked for, and either way a ray along the plane, where `facing` is
    // 0 and couldn't be divided by.
    if (back ? facing >= 0 : facing <= 0) return kNever;
    const Vector3 from_a = ray.origin - t.a;
    const float u = glm::dot(from_a, across) / facing;
    const Vector3 turned = glm::cross(from_a, ab);
    const float v = glm::dot(ray.direction, turned) / facing;
    // `u` and `v` are the shares of `ab` and `ac` at the crossing. For a (0, 0, 0), b (0, 0, 1), c
    // (1, 0, 1) and a ray down from (0.25, 5, 0.5), both are 0.25 and the distance is 5. The
    // negated test rejects NaN too.
    if (!(u >= 0 && v >= 0 && u + v <= 1)) return kNever;
    const float distance = glm::dot(ac, turned) / facing;
    return distance >= 0 ? distance : kNever;
}

}  // namespace

TriangleTree::TriangleTree(std::vector<Triangle> triangles) : triangles_(std::move(triangles)) {
    build(0, static_cast<std::uint32_t>(triangles_.size()));
}

void TriangleTree::build(std::uint32_t first, std::uint32_t end) {
    // An index, not a reference, since the recursion below adds nodes and may move them all.
    const std::size_t at = nodes_.size();
    Node node{Vector3(kNever), Vector3(-kNever), 0, 0, 0};
    for (std::uint32_t i = first; i < end; ++i) {
        const Triangle& t = triangles_[i];
        node.low = glm::min(node.low, glm::min(t.a, glm::min(t.b, t.c)));
        node.high = glm::max(node.high, glm::max(t.a, glm::max(t.b, t.c)));
    }
    nodes_.push_back(node);
    if (end - first <= kPerNode) {
        nodes_[at].first = first;
        nodes_[at].end = end;
    } else {
        // Halves along the longest side.
        const Vector3 size = node.high - node.low;
        const int axis = size.x >= size.y && size.x >= size.z ? 0 : size.y >= size.z ? 1 : 2;
        // Ten triangles split into 5 and 5, each of those into 2 and 3: seven nodes. Node 1 has
        // its leaves at 2 and 3, so its `next` is 4.
        const std::uint32_t half = first + (end - first) / 2;
        // Puts the smaller middles before `half` without a full sort. A triangle goes to one half
        // whole, so the boxes of the halves may overlap.
        std::nth_element(triangles_.begin() + first, triangles_.begin() + half,
                         triangles_.begin() + end, [axis](const Triangle& a, const Triangle& b) {
                             return middle(a)[axis] < middle(b)[axis];
                         });
        build(first, half);
        build(half, end);
    }
    // Known only now that both halves are in place: the first node that isn't below this one.
    nodes_[at].next = static_cast<std::uint32_t>(nodes_.size());
}

std::vector<TriangleTree::Triangle> TriangleTree::triangles_of(const Mesh& mesh) {
    const std::vector<Vector3>& positions = mesh.positions();
    std::vector<Triangle> triangles;
    for (const Mesh::SubMesh& sub_mesh : mesh.sub_meshes()) {
        // An index past the positions rules out the whole sub-mesh, and so does a mesh without
        // positions.
        if (sub_mesh.highest >= positions.size()) continue;
        for (std::size_t i = 0; i + 2 < sub_mesh.indices.size(); i += 3) {
            triangles.push_back({positions[sub_mesh.indices[i]], positions[sub_mesh.indices[i + 1]],
                                 positions[sub_mesh.indices[i + 2]]});
        }
    }
    return triangles;
}

std::shared_ptr<const TriangleTree> TriangleTree::of(Mesh& mesh) {
    struct Made {
        std::uint32_t changes = 0;
        std::weak_ptr<const TriangleTree> tree;
    };
    static std::unordered_map<std::uint32_t, Made> made;  // by the mesh's number

    Made& known = made[mesh.id()];
    std::shared_ptr<const TriangleTree> tree = known.tree.lock();
    if (tree && known.changes == mesh.changes()) return tree;
    std::vector<Triangle> triangles = triangles_of(mesh);
    // Gives the older tree if somebody still holds it, else null.
    if (triangles.empty()) return tree;  // of before it was uploaded
    tree = std::make_shared<TriangleTree>(std::move(triangles));
    // Keeps the table from growing with trees that nobody holds. It may erase the entry behind
    // `known`, so the next line looks the mesh up again.
    std::erase_if(made, [](const auto& entry) { return entry.second.tree.expired(); });
    made[mesh.id()] = {mesh.changes(), tree};
    return tree;
}

Bounds TriangleTree::bounds() const {
    return {(nodes_[0].low + nodes_[0].high) * 0.5f, (nodes_[0].high - nodes_[0].low) * 0.5f};
}

float TriangleTree::distance(const Ray& ray, bool backs) const {
    float nearest = kNever;
    for (std::size_t i = 0; i < nodes_.size();) {
        const Node& node = nodes_[i];
        // `nearest` shrinks with each hit: after one at 7, a box that the ray enters at 9 is
        // skipped.
        if (!meets_box(ray, node.low, node.high, nearest)) {
            i = node.next;
            continue;
        }
        for (std::uint32_t t = node.first; t < node.end; ++t) {
            nearest = std::min(nearest, distance_to(triangles_[t], ray, backs));
        }
        ++i;
    }
    return nearest;
}

}  // namespace engine
