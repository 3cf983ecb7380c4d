// For numbers from scripts and content that are kept and worked with in every frame: one that is
// infinite, or no number, would spoil all that follows from it. Both give 0 for what is no number.
#pragma once

#include <cmath>

namespace engine {

inline float finite_or_zero(float number) { return std::isfinite(number) ? number : 0; }

inline float clamp01(float number) { return number > 0 ? (number < 1 ? number : 1) : 0; }

}  // namespace engine
