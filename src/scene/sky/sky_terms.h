// From a sky's parameters and its hour to the numbers that its shader scatters light by.
//
//     const SkyTerms terms = sky_terms({air, factors, hours, exposure, rayleigh, sun, light});
//     fill_sky_material(*material, terms, air, clouds, light_color);
//
// No term is ever not-a-number for a zero among the parameters.
#pragma once

#include "scene/sky/sky_param.h"

namespace engine {
class Material;
}

namespace client {

// What depends on the space and the range that the picture's colours have.
struct SkyFactors {
    float mie_gain = 1, ground_share = 0.02f, outer_corona = 8;
    engine::Vector2 color_correction{1, 1};  // a factor, then a power
};
inline constexpr engine::Vector2 kHdrSkyCorrection{0.38317f, 1.413f};

struct SkyInputs {
    const Atmosphere& air;
    SkyFactors factors;
    float timeline, exposure, rayleigh;    // the hour, and the two curves' values
    const engine::Transform *sun, *light;  // without one, a fixed direction stands in
};

struct SkyTerms {
    float Timeline01;
    engine::Vector3 SunDir, to_light;

    // How much air and haze scatter of red, green and blue, for each kilometre.
    engine::Vector3 BetaR, betaR_RayleighOffset, mieConst, miePhase_g, bottomTint;

    // By the sun's height. `DayTime` is 0.739 on the horizon, and 0 from 11 degrees below it.
    float uMuS, DayTime, SunsetTime, NightTime;
    engine::Vector3 skyMultiplier;  // sunset, brightness, night
    engine::Vector2 ColorCorrection;
    float cloud_light;  // the share of the light's colour that clouds get

    engine::Color getNightHorizonColor, getNightZenithColor;
    engine::Vector4 getMoonInnerCorona, getMoonOuterCorona;
    engine::Matrix4x4 getMoonMatrix, night_rotation;
};

SkyTerms sky_terms(const SkyInputs& inputs);

// Also sets the global values that tell other shaders of sun, moon and air.
void fill_sky_material(engine::Material& material, const SkyTerms& terms, const Atmosphere& air,
                       const CloudParam& clouds, engine::Color light);

// The global keyword "DELVA_HDR_MODE".
void publish_sky_range(const Atmosphere& air);

}  // namespace client
