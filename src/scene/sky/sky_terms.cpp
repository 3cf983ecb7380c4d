/*
 * Turns a sky's parameters and hour into the numbers its shader needs, and hands them over.
 * sky_terms sets the directions and the time of day first, then three steps fill in the same
 * SkyTerms; add_day has to run before add_night, which reads NightTime. fill_sky_material writes
 * the result through put: sun, moon and air to the global values, the rest and the clouds to the
 * sky's own material.
 */
#include "scene/sky/sky_terms.h"

#include <cmath>

#include "engine/application/time.h"
#include "engine/finite.h"
#include "engine/graphics/shading/material.h"
#include "engine/graphics/shading/shader_globals.h"
#include "engine/scene/transform.h"
#include "render/divisors.h"
#include "render/lighting/light_colors.h"

namespace client {
namespace {

using engine::clamp01;
using engine::Matrix4x4;
using engine::Property;
using engine::Vector3;
using engine::Vector4;

constexpr Vector3 kUsualSun{0.321f, 0.766f, -0.557f};
constexpr engine::Quaternion kUsualMoon{0.3826835f, -0.9238795f, 8.817204e-8f, 8.817204e-8f};
constexpr float kBetaM = 0.004f * 0.9f;

Vector3 rgb(const engine::Color& color) { return channels_of(color); }

// Scattering goes with one over the fourth power of the wavelength. A tint of 0.5 leaves a
// wavelength as it is, 0 adds 150 nm and 1 takes 150 nm off. An unchanged 650 nm gives about
// 0.00696.
Vector3 rayleigh_of(const Atmosphere& air) {
    Vector3 beta;
    for (int c = 0; c < 3; ++c) {
        const float nanometres = air.Wavelengths[c] + 150 - 300 * clamp01(rgb(air.SkyTint)[c]);
        // The floor of 1 nm keeps the fourth power away from 0, which the next line divides by.
        const float metres = std::max(std::abs(nanometres), 1.0f) * 1e-9f;
        beta[c] = 1000 * 0.00054550945f / (7.635e25f * std::pow(metres, 4.0f) * 5.755f);
    }
    return beta;
}

Vector4 corona(const engine::Color& color, float strength, float narrowness) {
    return {rgb(color) * strength, narrowness / away_from_zero(color.a)};
}

void add_day(SkyTerms& t, const SkyInputs& in) {
    // At the lowest y, -0.1975, the arc tangent just cancels 0.739, so uMuS ends near 0; a sun
    // straight above gives about 2. DayTime is full from a y of about 0.055, some 3 degrees up.
    t.uMuS = std::atan(std::max(t.SunDir.y, -0.1975f) * 5.35f) / 1.1f + 0.739f;
    t.DayTime = clamp01(t.uMuS);
    t.NightTime = 1 - t.DayTime;
    // Stays 0 until uMuS passes 1 and then grows with the sun's height. With a rayleigh of 1 it is
    // full at a uMuS of 1.67.
    t.SunsetTime = clamp01((t.uMuS - 1) * (1.5f / std::pow(in.rayleigh, 4.0f)));
    t.skyMultiplier = {t.SunsetTime,
                       in.exposure * 4 * t.DayTime * std::sqrt(std::max(in.rayleigh, 0.0f)),
                       t.NightTime};
    // The floor leaves clouds an eighth of the light at night, with an exposure of 1.
    t.cloud_light = std::max(0.125f, t.DayTime) * std::sqrt(std::max(in.exposure, 0.0f));
}

void add_scattering(SkyTerms& t, const SkyInputs& in) {
    t.BetaR = rayleigh_of(in.air);
    t.betaR_RayleighOffset = t.BetaR * std::max(0.001f, in.rayleigh);
    // Red divided by each channel: red gets 1, and a channel that the air scatters more gets less
    // haze.
    t.mieConst = t.BetaR.x / t.BetaR * kBetaM * in.air.MieScattering;
    const float g = in.air.SunAnisotropyFactor;
    // The parts of the Cornette-Shanks phase function that do not depend on the angle. With g at 0
    // and a gain of 1 they are 0.5, 1 and 0.
    t.miePhase_g = {(1 - g * g) / (2 + g * g) * in.factors.mie_gain, 1 + g * g, 2 * g};
    for (int c = 0; c < 3; ++c) {
        t.bottomTint[c] = t.betaR_RayleighOffset[c] /
                          (in.factors.ground_share * away_from_zero(rgb(in.air.GroundColor)[c]));
    }
}

void add_night(SkyTerms& t, const SkyInputs& in) {
    const bool turns = in.air.NightSky == NightModes::Rotation;
    t.getNightHorizonColor = scaled(in.air.NightHorizonColor, t.NightTime);
    t.getNightZenithColor = scaled(in.air.NightZenithColor.evaluate(t.Timeline01), 0.01f);
    // With Rotation the glow follows how far the light stands below the horizon. Without a light
    // to_light is zero, and so is the glow.
    const float glow = t.NightTime * (turns ? -t.to_light.y : 1);
    t.getMoonInnerCorona = corona(in.air.MoonInnerCorona, glow, 400);
    t.getMoonOuterCorona = corona(in.air.MoonOuterCorona, glow / 4, in.factors.outer_corona);

    const Matrix4x4 into_light = in.light ? in.light->world_to_local() : Matrix4x4(1);
    t.night_rotation = turns ? into_light : Matrix4x4(1);
    t.getMoonMatrix = in.light ? into_light : glm::mat4_cast(kUsualMoon);
    if (in.light) t.getMoonMatrix[2].w *= -1;
}

// The names are looked up once.
template <std::size_t N>
struct Name {
    // Not explicit, so that a string literal can be the template argument. N counts the closing
    // zero, which is copied too.
    constexpr Name(const char (&name)[N]) { std::copy_n(name, N, text); }
    char text[N];
};

// Each name makes a function of its own, so the static property inside belongs to that name alone.
template <Name name, typename Value>
void put(auto& values, const Value& value) {
    static const Property property = static_cast<const char*>(name.text);
    if constexpr (std::is_same_v<Value, Vector3>) {
        values.set(property, Vector4(value, 0));
    } else {
        values.set(property, value);
    }
}

// How far the weather map has moved by now, and the noise on it. They begin anew after a hundred
// maps, and after one noise: with a whole `NoiseTilling` nobody sees it.
Vector4 cloud_drift(double noise_speed) {
    // The remainders are taken in double and narrowed afterwards, so a long way does not cost them
    // their fraction. A way of 3000.5 gives 150.025 for the map, which becomes 50.025, and 0.5 for
    // the noise.
    const double way = engine::Time::now() * noise_speed;
    return {float(std::fmod(way * 0.05, 100)), float(std::fmod(way, 1)), 0, 0};
}

void fill_clouds(engine::Material& m, const CloudParam& clouds) {
    const float bottom = clouds.bottomCloudHeight + clouds.cloudsHeightMod;
    const float top = clouds.topCloudHeight + clouds.cloudsHeightMod, g = clouds.hgPhase;
    put<"_WeatherMap">(m, clouds.customWeatherMap.get());
    put<"_CloudsParameter">(m, Vector4(bottom, top, top - bottom, clouds.cloudsWorldScale * 10));
    put<"_Gparam">(m, Vector3(1 - g * g, 1 + g * g, 2 * g));
    put<"AlphaSaturation">(m, clouds.AlphaSaturation);
    put<"_AlphaEPower">(m, clouds.AlphaEPower);
    put<"Attenuation">(m, clouds.Attenuation);
    put<"stepSize">(m, clouds.stepSize);
    put<"_BeepPower">(m, clouds.BeepPower);
    put<"_NoiseTex">(m, clouds.NoiseTex.get());
    put<"_NoiseSpeed">(m, clouds.NoiseSpeed);
    put<"_CloudDrift">(m, cloud_drift(clouds.NoiseSpeed));
    put<"_NoiseWeight">(m, clouds.NoiseWeight);
    put<"_NoiseTilling">(m, clouds.NoiseTilling);
    put<"_HaloIntensity">(m, clouds.HaloIntensity);
    put<"_HgIntensity">(m, clouds.HgIntensity);
    put<"_MinHg">(m, clouds.MinHg);
    put<"_SunColorIntensity">(m, clouds.SunColorIntensity);
    put<"_SkyColorIntensity">(m, clouds.SkyColorIntensity);
}

}  // namespace

SkyTerms sky_terms(const SkyInputs& in) {
    SkyTerms terms{};
    terms.Timeline01 = in.timeline / 24;
    // forward is the way the light travels, so its opposite points to the sun.
    terms.SunDir = in.sun ? -in.sun->forward() : kUsualSun;
    terms.to_light = in.light ? -in.light->forward() : Vector3(0);
    terms.ColorCorrection = in.factors.color_correction;
    add_day(terms, in);
    add_scattering(terms, in);
    add_night(terms, in);
    return terms;
}

void fill_sky_material(engine::Material& m, const SkyTerms& t, const Atmosphere& air,
                       const CloudParam& clouds, engine::Color light) {
    engine::ShaderGlobals& globals = engine::shader_globals();
    put<"_SunDir">(globals, t.SunDir);
    put<"_SunDirReal">(globals, t.to_light);
    put<"_MoonDir">(globals, -t.getMoonMatrix[2]);
    put<"_Moon_wtl">(globals, t.getMoonMatrix);
    put<"_betaR">(globals, t.betaR_RayleighOffset);
    put<"_betaM">(globals, Vector3(kBetaM));
    put<"_SkyMultiplier">(globals, t.skyMultiplier);

    put<"_SunSize">(m, 32 / away_from_zero(air.SunSize));
    put<"_mieConst">(m, t.mieConst);
    put<"_miePhase_g">(m, t.miePhase_g);
    put<"_GroundColor">(m, t.bottomTint);
    put<"_NightHorizonColor">(m, t.getNightHorizonColor);
    put<"_NightZenithColor">(m, t.getNightZenithColor);
    put<"_MoonInnerCorona">(m, t.getMoonInnerCorona);
    put<"_MoonOuterCorona">(m, t.getMoonOuterCorona);
    put<"_MoonSize">(m, air.MoonSize);
    put<"_colorCorrection">(m, Vector4(t.ColorCorrection, 0, 0));
    put<"rotationMatrix">(m, t.night_rotation);
    put<"_OuterSpaceIntensity">(m, air.OuterSpaceIntensity);
    put<"ShadeColorFromSun">(m, scaled(light, t.cloud_light));
    fill_clouds(m, clouds);
}

void publish_sky_range(const Atmosphere& air) {
    static const engine::Keyword hdr = "DELVA_HDR_MODE";
    engine::shader_globals().keywords.set(hdr, air.SkyboxHDR);
}

}  // namespace client
