// `LightProbeUtility`: ambient light as spherical harmonics of the second order, packed into the
// seven vectors "model_kovra_SHAr" to "model_kovra_SHC".
//
// A light adds what a matt surface would receive from it: 1/4 + cos/2 + 5/32 (3 cos² - 1) of its
// colour. `sample/include/scene/lighting.inc` counts on these numbers.
#pragma once

#include <array>

#include "engine/math.h"

namespace engine {
class Material;
class PropertyBlock;
}  // namespace engine

namespace client {

struct LightProbeUtility {
    // A for red, green and blue, B likewise, and C.
    using Vectors = std::array<engine::Vector4, 7>;

    // Light from above, from in front and from below. Publishes the vectors as global values. They
    // keep only what changes with the height of a surface's normal.
    static Vectors SetGradientAmbientSHCoefficients(engine::Color skyColor,
                                                    engine::Color equatorColor,
                                                    engine::Color groundColor, float skyIntensity,
                                                    float equatorIntensity, float groundIntensity);

    // All coefficients of the light at a place, for one draw or one material. Scenes have no light
    // probes: everywhere, that is the last gradient.
    static void SetSHCoefficients(engine::Vector3 position, engine::PropertyBlock& block);
    static void SetSHCoefficients(engine::Vector3 position, engine::Material& material);
};

}  // namespace client
