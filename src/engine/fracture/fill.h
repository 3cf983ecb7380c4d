// Fills a face of a `Solid` with triangles: also a concave one, one in several parts, and one with
// holes. Every edge of the face becomes an edge of one triangle, and no point is added.
#pragma once

#include <array>

#include "engine/fracture/solid.h"

namespace engine {

// The numbers of their points, three for each.
std::vector<std::uint32_t> fill_face(const Solid& solid, const Solid::Face& face);

// Two directions within the plane of that normal, at right angles; their cross product is it.
std::array<Solid::Point, 2> axes_of(Solid::Point normal);

}  // namespace engine
