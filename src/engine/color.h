// Colours from one form into the other, and blended.
#pragma once

#include "engine/finite.h"
#include "engine/math.h"

namespace engine {

// 0 to 1 as 0 to 255, clamped and rounded.
inline std::uint8_t to_byte(float part) {
    return static_cast<std::uint8_t>(clamp01(part) * 255.0f + 0.5f);
}

inline Color32 to_color32(const Color& c) {
    return {to_byte(c.r), to_byte(c.g), to_byte(c.b), to_byte(c.a)};
}

// `from` at 0 and `to` at 1, and on beyond both.
inline Color mix(const Color& from, const Color& to, float share) {
    const auto part = [share](float a, float b) { return a * (1 - share) + b * share; };
    return {part(from.r, to.r), part(from.g, to.g), part(from.b, to.b), part(from.a, to.a)};
}

}  // namespace engine
