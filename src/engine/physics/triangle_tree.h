// `TriangleTree`: a mesh's triangles, sorted so that a ray or a box meets few of them.
#pragma once

#include <cstdint>
#include <memory>
#include <vector>

#include "engine/math.h"

namespace engine {

class Mesh;

class TriangleTree {
public:
    struct Triangle {
        Vector3 a, b, c;
    };

    explicit TriangleTree(std::vector<Triangle> triangles);

    // One tree for each mesh, made on first use and again when the mesh has changed; shared as long
    // as anybody holds it. Null when the mesh has no readable triangles.
    static std::shared_ptr<const TriangleTree> of(Mesh& mesh);

    static std::vector<Triangle> triangles_of(const Mesh& mesh);

    Bounds bounds() const;

    // How many times the ray's direction it is to the nearest triangle that faces the ray's origin,
    // or has its back to it; infinite when there is none.
    float distance(const Ray& ray, bool backs) const;

    template <typename Visit>
    void each_within(const Bounds& box, const Visit& visit) const {
        const Vector3 low = box.center - box.extents, high = box.center + box.extents;
        for (std::size_t i = 0; i < nodes_.size();) {
            const Node& node = nodes_[i];
            if (glm::any(glm::greaterThan(node.low, high)) ||
                glm::any(glm::lessThan(node.high, low))) {
                i = node.next;
                continue;
            }
            for (std::uint32_t t = node.first; t < node.end; ++t) visit(triangles_[t]);
            ++i;
        }
    }

private:
    // In the order in which they are visited; `next` skips all below one.
    struct Node {
        Vector3 low, high;
        std::uint32_t first, end;  // triangles; none but for the lowest nodes
        std::uint32_t next;
    };

    void build(std::uint32_t first, std::uint32_t end);

    std::vector<Triangle> triangles_;
    std::vector<Node> nodes_;
};

}  // namespace engine
