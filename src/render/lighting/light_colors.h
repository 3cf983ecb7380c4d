// Colours of lights, as shaders get them. Products take all four channels, alpha too.
#pragma once

#include "engine/math.h"

namespace client {

inline engine::Vector4 channels_of(const engine::Color& c) { return {c.r, c.g, c.b, c.a}; }

inline engine::Color scaled(const engine::Color& c, float by) {
    return {c.r * by, c.g * by, c.b * by, c.a * by};
}

// By a cubic that keeps 0 and 1. Alpha stays.
inline engine::Color linear_color(const engine::Color& gamma) {
    const auto linear = [](float c) {
        return c * (c * (c * 0.30530602f + 0.6821711f) + 0.012522878f);
    };
    return {linear(gamma.r), linear(gamma.g), linear(gamma.b), gamma.a};
}

}  // namespace client
