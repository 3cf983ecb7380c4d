/*
 * Adds three coloured lights up into nine harmonic terms and packs these into seven shader
 * vectors, in one of two layouts. The gradient call fills a shared sum, publishes its packed form
 * and returns it. The calls for a block or a material pack the same sum in the other layout, so a
 * gradient has to be set before they carry light.
 */
#include "render/lighting/light_probe_utility.h"

#include "engine/graphics/shading/material.h"
#include "engine/graphics/shading/shader_globals.h"
#include "engine/reset.h"

namespace client {
namespace {

using engine::Vector3;
using Vectors = LightProbeUtility::Vectors;

// Red, green and blue for each term.
using Harmonics = std::array<Vector3, 9>;
// `add_light` fills its shares by position, so the two orders must stay the same.
enum Term : std::size_t { kConstant, kY, kZ, kX, kXY, kYZ, kZZ, kXZ, kXXYY };

// Keeps the full nine terms between calls, because `as_gradient` drops those that `as_probe` still
// needs.
Harmonics last_gradient{};
const engine::Reset reset{last_gradient};

const std::array<engine::Property, 7> kNames{
    "model_kovra_SHAr", "model_kovra_SHAg", "model_kovra_SHAb", "model_kovra_SHBr",
    "model_kovra_SHBg", "model_kovra_SHBb", "model_kovra_SHC"};

void add_light(Harmonics& sum, Vector3 from, engine::Color color, float intensity) {
    const float x = from.x, y = from.y, z = from.z;
    // From straight above, y is 1: the constant is 1/4, kY 1/2, kZZ -5/64, kXXYY -15/64 and the
    // rest 0.
    const float shares[] = {0.25f,
                            y / 2,
                            z / 2,
                            x / 2,
                            x * y * 15 / 16,
                            y * z * 15 / 16,
                            (3 * z * z - 1) * 5 / 64,
                            x * z * 15 / 16,
                            (x * x - y * y) * 15 / 64};
    for (std::size_t i = 0; i < sum.size(); ++i) {
        sum[i] += Vector3(color.r, color.g, color.b) * (intensity * shares[i]);
    }
}

Vectors as_gradient(const Harmonics& k) {
    Vectors packed;
    for (int c = 0; c < 3; ++c) {
        packed[std::size_t(c)] = {0, k[kY][c], 0, k[kConstant][c] - k[kZZ][c]};
        // With B's third channel on z² and C on x² - y², kXXYY weighs x² - y² + z², which is 1 -
        // 2y² for a unit normal: height alone. For light from above or below it equals 3 * kZZ, so
        // it covers that term too.
        packed[std::size_t(c + 3)] = {0, 0, k[kXXYY][c], 0};
    }
    packed[6] = {k[kXXYY], 1};
    return packed;
}

// Not in the order of the terms, nor C in that of the channels: the studio's shaders know it so.
Vectors as_probe(const Harmonics& k) {
    Vectors packed;
    for (int c = 0; c < 3; ++c) {
        packed[std::size_t(c)] = {k[kX][c], k[kY][c], k[kZ][c], k[kConstant][c] - k[kZZ][c]};
        packed[std::size_t(c + 3)] = {k[kXY][c], k[kZZ][c], 3 * k[kYZ][c], k[kXZ][c]};
    }
    packed[6] = {k[kXXYY].r, k[kXXYY].b, k[kXXYY].g, 1};
    return packed;
}

// Pairs names and vectors by index, so `kNames` must keep the order red, green, blue for A, the
// same for B, then C.
void hand_over(const Vectors& vectors, auto& values) {
    for (std::size_t i = 0; i < kNames.size(); ++i) values.set(kNames[i], vectors[i]);
}

}  // namespace

Vectors LightProbeUtility::SetGradientAmbientSHCoefficients(
    engine::Color skyColor, engine::Color equatorColor, engine::Color groundColor,
    float skyIntensity, float equatorIntensity, float groundIntensity) {
    last_gradient = {};
    add_light(last_gradient, engine::kUp, skyColor, skyIntensity);
    add_light(last_gradient, engine::kForward, equatorColor, equatorIntensity);
    add_light(last_gradient, -engine::kUp, groundColor, groundIntensity);
    const Vectors vectors = as_gradient(last_gradient);
    hand_over(vectors, engine::shader_globals());
    return vectors;
}

void LightProbeUtility::SetSHCoefficients(Vector3, engine::PropertyBlock& block) {
    hand_over(as_probe(last_gradient), block);
}

void LightProbeUtility::SetSHCoefficients(Vector3, engine::Material& material) {
    hand_over(as_probe(last_gradient), material);
}

}  // namespace client
