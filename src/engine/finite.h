// For numbers from scripts and content that are kept and worked with in every frame: one that is
// infinite, or no number, would spoil all that follows from it.
#pragma once

#include <cmath>

namespace engine {

inline float finite_or_zero(float number) { return std::isfinite(number) ? number : 0; }

}  // namespace engine
