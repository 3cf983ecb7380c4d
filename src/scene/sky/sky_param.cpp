/*
 * Tells the engine which fields of the sky's parameters are stored, and under which names. Air and
 * clouds each exist in two forms, a plain struct inside the asset and a component, so one template
 * lists the fields for both, and the `describe` functions add what is particular to their own
 * form. The default gradient for the night's zenith is built here too.
 */
#include "scene/sky/sky_param.h"

#include "engine/object/describe.h"

namespace client {
namespace {

// Lists the fields of `Atmosphere` once for `SkyParam` and `SkySetting`, so that both store the
// same names. A new field of `Atmosphere` has to be added here to be stored in either. The word
// `template` before `stored` is needed because the type of `c` depends on `T`.
template <typename T>
void describe_air(engine::Describe<T>& c) {
    c.template stored<&T::ambientSkyColor>("ambientSkyColor")
        .template stored<&T::ambientIntensity>("ambientIntensity")
        .template stored<&T::LightColor>("LightColor")
        .template stored<&T::directLightSunIntensity>("directLightSunIntensity")
        .template stored<&T::directLightMoonIntensity>("directLightMoonIntensity")
        .template stored<&T::ExposureCurve>("ExposureCurve")
        .template stored<&T::RayleighScatteringCurve>("RayleighScatteringCurve")
        .template stored<&T::MieScattering>("MieScattering")
        .template stored<&T::SunAnisotropyFactor>("SunAnisotropyFactor")
        .template stored<&T::SunSize>("SunSize")
        .template stored<&T::Wavelengths>("Wavelengths")
        .template stored<&T::SkyTint>("SkyTint")
        .template stored<&T::GroundColor>("GroundColor")
        .template stored<&T::moonTex>("moonTex")
        .template stored<&T::NightSky>("NightSky")
        .template stored<&T::NightZenithColor>("NightZenithColor")
        .template stored<&T::NightHorizonColor>("NightHorizonColor")
        .template stored<&T::StarIntensity>("StarIntensity")
        .template stored<&T::OuterSpaceIntensity>("OuterSpaceIntensity")
        .template stored<&T::MoonInnerCorona>("MoonInnerCorona")
        .template stored<&T::MoonOuterCorona>("MoonOuterCorona")
        .template stored<&T::MoonSize>("MoonSize")
        .template stored<&T::MoonPositionOffset>("MoonPositionOffset")
        .template stored<&T::LinearSpace>("LinearSpace")
        .template stored<&T::SkyboxHDR>("SkyboxHDR");
}

// Does for `CloudParam` and `CloudSetting` what `describe_air` does for the air. The fields that
// are only stored are listed as well, so their values outlast loading and saving.
template <typename T>
void describe_clouds(engine::Describe<T>& c) {
    c.template stored<&T::skyRTDownScale>("skyRTDownScale")
        .template stored<&T::skyboxScale>("skyboxScale")
        .template stored<&T::customWeatherMap>("customWeatherMap")
        .template stored<&T::bottomCloudHeight>("bottomCloudHeight")
        .template stored<&T::topCloudHeight>("topCloudHeight")
        .template stored<&T::cloudsWorldScale>("cloudsWorldScale")
        .template stored<&T::cloudsHeightMod>("cloudsHeightMod")
        .template stored<&T::useWindZoneDirection>("useWindZoneDirection")
        .template stored<&T::cloudsWindDirectionX>("cloudsWindDirectionX")
        .template stored<&T::cloudsWindDirectionY>("cloudsWindDirectionY")
        .template stored<&T::AlphaSaturation>("AlphaSaturation")
        .template stored<&T::AlphaEPower>("AlphaEPower")
        .template stored<&T::Attenuation>("Attenuation")
        .template stored<&T::stepSize>("stepSize")
        .template stored<&T::BeepPower>("BeepPower")
        .template stored<&T::NoiseTex>("NoiseTex")
        .template stored<&T::NoiseSpeed>("NoiseSpeed")
        .template stored<&T::NoiseWeight>("NoiseWeight")
        .template stored<&T::NoiseTilling>("NoiseTilling")
        .template stored<&T::hgPhase>("hgPhase")
        .template stored<&T::HaloIntensity>("HaloIntensity")
        .template stored<&T::HgIntensity>("HgIntensity")
        .template stored<&T::MinHg>("MinHg")
        .template stored<&T::SunColorIntensity>("SunColorIntensity")
        .template stored<&T::SkyColorIntensity>("SkyColorIntensity");
}

}  // namespace

// The times are shares of a day: dark until 0.225, which is 5:24, light from 0.25 to 0.75, which
// is 6:00 to 18:00, and dark again from 0.775, which is 18:36. The colour blends over the 36
// minutes between. The keys are in rising order, and the last two hold alpha at 1 all day.
engine::Gradient Atmosphere::usual_night_zenith() {
    // The divisor has to be a float: with whole numbers, 50 / 255 would be 0 and the colour black.
    constexpr engine::Color kDark{50 / 255.0f, 71 / 255.0f, 99 / 255.0f, 1};
    constexpr engine::Color kLight{74 / 255.0f, 107 / 255.0f, 148 / 255.0f, 1};
    return {{{kDark, 0.225f}, {kLight, 0.25f}, {kLight, 0.75f}, {kDark, 0.775f}}, {{1, 0}, {1, 1}}};
}

void SkyParam::describe(engine::Describe<SkyParam>& c) {
    describe_air(c);
    // `describe_air` returns nothing, so the list goes on from `c`. These two are added here
    // because `Atmosphere` doesn't have them, and `SkySetting` therefore doesn't store them.
    c.stored<&SkyParam::SunDiskColor>("SunDiskColor")
        .stored<&SkyParam::SkyBottomColor>("SkyBottomColor");
}

// A component has fields of its own, which `base` brings in before those of the air. `SkyParam` is
// a plain struct and goes without.
void SkySetting::describe(engine::Describe<SkySetting>& c) { describe_air(c.base<Component>()); }

void CloudParam::describe(engine::Describe<CloudParam>& c) { describe_clouds(c); }

void CloudSetting::describe(engine::Describe<CloudSetting>& c) {
    describe_clouds(c.base<Component>());
}

// Stores the four groups as nested values under their own names, so a field such as `SunSize` lies
// within `skyParam`. `timeParam` is also what a `SkyMgr` lets its clock write to, so what is
// stored there is only where the clock's record begins.
void SkyParamCollection::describe(engine::Describe<SkyParamCollection>& c) {
    c.base<Asset>()
        .stored<&SkyParamCollection::skyParam>("skyParam")
        .stored<&SkyParamCollection::cloudParam>("cloudParam")
        .stored<&SkyParamCollection::lightShaftParam>("lightShaftParam")
        .stored<&SkyParamCollection::timeParam>("timeParam");
}

}  // namespace client
