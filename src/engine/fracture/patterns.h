// The ways to break a `Solid` into exactly so many pieces, which fill it without overlap. Equal
// seeds give equal pieces. A piece of a concave solid may consist of several parts.
#pragma once

#include "engine/fracture/solid.h"

namespace engine {

// Cuts the largest piece through its middle, in a random direction, again and again.
std::vector<Solid> break_by_planes(const Solid& whole, std::size_t count, std::uint32_t seed);

// Each piece is what lies nearest to one of so many random points inside. Only for an uncut solid.
std::vector<Solid> break_into_cells(const Solid& whole, std::size_t count, std::uint32_t seed);

}  // namespace engine
