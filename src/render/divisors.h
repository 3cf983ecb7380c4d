// Dividing by numbers that scripts have chosen, and repeating as often as they say.
#pragma once

#include <algorithm>
#include <cmath>

#include "engine/application/device.h"
#include "engine/graphics/textures/render_texture.h"

namespace client {

// More only cost time: the picture is one colour long before.
inline constexpr int kMostBlurIterations = 64;

// A side of a picture, divided and truncated. A divisor of 0 or less counts as 1. The result is
// from 1 to four times the side, within what the device can do.
inline int reduced(int side, int divisor) { return std::max(side / std::max(divisor, 1), 1); }
inline int reduced(int side, float divisor) {
    const float exact = float(side) / (divisor > 0 ? std::max(divisor, 0.25f) : 1);
    return std::clamp(int(exact), 1, engine::Device::current().graphics.largest_texture);
}

// For a copy of the picture with both sides reduced.
engine::RenderTextureFormat reduced_format(
    const engine::Texture& picture, auto divisor,
    engine::PixelFormat pixels = engine::PixelFormat::kDefault) {
    return {reduced(picture.width(), divisor), reduced(picture.height(), divisor), 0, pixels};
}

// The number, but 0.0001 or more in size.
inline float away_from_zero(float divisor) {
    constexpr float kLeast = 0.0001f;
    return std::abs(divisor) >= kLeast ? divisor : std::copysign(kLeast, divisor);
}

}  // namespace client
