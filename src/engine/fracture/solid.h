// `Solid`: a closed shape that planes cut, as plain data.
//
// A face is a flat region, given by the edges around it and around its holes, in no order. Faces
// only become triangles at the very end (`fill.h`), so repeated cuts make no slivers. Neighbours
// share their points by number, and a cut makes one point for each edge that it crosses: whatever
// rounding does, a solid stays closed.
#pragma once

#include <cstdint>
#include <optional>
#include <span>
#include <vector>

#include "engine/math.h"

namespace engine {

struct Solid {
    using Point = glm::dvec3;

    struct Edge {
        std::uint32_t from, to;  // seen from outside, the face lies to its right
    };
    struct Face {
        static constexpr std::uint32_t kCut = ~0u;

        std::uint32_t triangle;  // which of the original ones it is a part of, or `kCut`
        Point normal;
        std::size_t first_edge, edge_count;
    };
    struct Mass {
        double volume;
        Point center;
    };

    std::vector<Point> points;
    std::vector<Edge> edges;
    std::vector<Face> faces;

    // Of triangles, three corners each; corners at one place are one point. None when they leave a
    // gap or hold no volume.
    static std::optional<Solid> of(std::span<const Vector3> corners);

    std::span<const Edge> edges_of(const Face& face) const {
        return std::span(edges).subspan(face.first_edge, face.edge_count);
    }

    Mass mass() const;

    // The part behind the plane through that point, closed by one new face.
    Solid behind(Point through, Point normal) const;
};

}  // namespace engine
