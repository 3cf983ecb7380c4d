/*
 * Joins the clock to the sky's material for scripts. A frame runs `UpdateTime`, which moves
 * `timeline` and places the bodies through `GameClock::step`, then `UpdateSky`, which samples the
 * curves at that hour and fills the material. The clock's record lies in the parameter asset, and
 * `look` and the terms read from the same asset. Terms aren't kept: they are worked out from the
 * present state whenever they are asked for.
 */
#include "scene/sky/sky_mgr.h"

#include <map>

#include "engine/graphics/lights/light.h"
#include "engine/graphics/shading/material.h"
#include "engine/object/describe.h"
#include "engine/scene/scene_object.h"
#include "ui/toolkit/bridge/res_common.h"

namespace client {
namespace {

const engine::Property kMoon = "_MoonSampler", kSunDisk = "_SunDiskColor",
                       kBottom = "_SkyBottomColor";

// Makes a getter out of a pointer to a member of `SkyTerms`, for the properties in `describe`. A
// read works out all the terms and hands back one, so a script that needs a value often in one
// frame does well to keep it.
template <auto Term>
auto term(SkyMgr& sky) {
    return sky.terms().*Term;
}

// Hands the date over as three named numbers, or as nothing when the record's date is outside the
// calendar.
std::optional<std::map<std::string, int>> date_for_scripts(SkyMgr& sky) {
    const auto date = sky.CreateSystemDate();
    if (!date) return std::nullopt;
    return std::map<std::string, int>{{"Year", int(date->year())},
                                      {"Month", int(unsigned(date->month()))},
                                      {"Day", int(unsigned(date->day()))}};
}

}  // namespace

void SkyMgr::start() {
    const auto& find_shader = ResCommon::instance().findShader;
    for (const auto& [material, shader] : {std::pair{&skyMat, "V/Environ/Skybox"},
                                           {&blitMat, "V/Environ/Blit"},
                                           {&lightshaftMat, "V/Environ/LightShafts"},
                                           {&clearlightshaftMat, "V/Environ/ClearLightShafts"}}) {
        // A material that was already set is kept, and stays out of `own_materials_`, so that
        // `end` doesn't destroy what belongs to others.
        if (*material) continue;
        *material = engine::make<engine::Material>(find_shader ? find_shader(shader)
                                                               : engine::Shader::find(shader));
        own_materials_.push_back(*material);
    }
    UpdateSkyMaterial();
}

void SkyMgr::update() {
    // Comes first because the sky depends on it: the terms take the sun's transform, which the
    // clock has just moved.
    UpdateTime();
    UpdateSky();
}

void SkyMgr::end() {
    for (const auto& material : own_materials_) engine::destroy_now(material.get());
}

std::optional<GameClock::Parts> SkyMgr::parts() {
    if (!demands_.all_set(*this, {{"skyParamCollection", skyParamCollection},
                                  {"sky", sky},
                                  {"sun", sun},
                                  {"moon", moon},
                                  {"stars", stars}})) {
        return std::nullopt;
    }
    // These are references into the asset and the scene, so they are fetched anew for a call and
    // not stored. The clock writes its hours and minutes into the asset itself, and skies that
    // share one asset share that record.
    return Parts{*this, skyParamCollection->timeParam, *sky, *sun, *moon, *stars};
}

std::optional<SkyBase::Look> SkyMgr::look() const {
    if (!skyParamCollection) return std::nullopt;
    const SkyParamCollection& all = *skyParamCollection;
    return Look{all.cloudParam.skyboxScale, all.timeParam.solarTime, all.lightShaftParam};
}

// The result of `step` isn't needed: if a part is missing, the bodies stay where they are and
// `UpdateSky` still runs with the hour.
void SkyMgr::UpdateTime() { step(timeline, autoTime, timeSpeed); }

void SkyMgr::UpdateSky() {
    // Scripts may set any number: 25 becomes 0, and -1 becomes 24. At the next step the clock sees
    // that `timeline` is no longer its own value and counts on from the new one. This comes before
    // the check, so the hour is brought into range even without parameters.
    timeline = within_day(timeline);
    if (!demands_.all_set(*this, {{"skyParamCollection", skyParamCollection}})) return;
    const SkyParam& air = skyParamCollection->skyParam;
    exposure = air.ExposureCurve.evaluate(timeline);
    rayleighScattering = air.RayleighScatteringCurve.evaluate(timeline);
    UpdateSkyMaterial();
    publish_sky_range(air);
}

SkyTerms SkyMgr::terms() const {
    // Made at the first call and shared by all skies, so that a script can read the properties
    // before the parameters are there.
    static const SkyParam usual;
    const SkyParam& air = skyParamCollection ? skyParamCollection->skyParam : usual;
    // Names just the two factors that HDR changes; the others keep their defaults.
    const SkyFactors hdr{.mie_gain = 2, .color_correction = kHdrSkyCorrection};
    return sky_terms({air, air.SkyboxHDR ? hdr : SkyFactors(), timeline, exposure,
                      rayleighScattering, sun.get(), mainLightTransform.get()});
}

void SkyMgr::UpdateSkyMaterial() {
    if (!skyMat || !skyParamCollection) return;
    // Tried again at each call until a `Light` is found, as the transform may be set after the
    // start.
    if (!mainLight && mainLightTransform) {
        mainLight = mainLightTransform->object().component<engine::Light>();
    }
    // The second demand is only made once the first is met, so a missing transform isn't also
    // reported as a missing light. Without a light the sky is filled with white for its colour.
    const bool lit = demands_.all_set(*this, {{"mainLightTransform", mainLightTransform}}) &&
                     demands_.all_set(*this, {{"mainLight", mainLight}});
    const SkyParam& air = skyParamCollection->skyParam;
    fill_sky_material(*skyMat, terms(), air, skyParamCollection->cloudParam,
                      lit ? mainLight->color : engine::Color{1, 1, 1, 1});
    skyMat->set(kMoon, air.moonTex.get());
    // This colour and the next are in `SkyParam` alone, not in the `Atmosphere` it shares with
    // `SkySetting`, so they are set here.
    skyMat->set(kSunDisk, air.SunDiskColor);
    skyMat->set(kBottom, air.SkyBottomColor);
}

void SkyMgr::describe(engine::Describe<SkyMgr>& c) {
    using S = SkyMgr;
    // The strings are what scripts call, so changing one breaks them. `OrbitalToLocal` and `Remap`
    // are static, and the lambdas give them the object that a script's call passes.
    // `CreateSystemDate` goes through `date_for_scripts` to become a table of numbers.
    c.base<SkyBase>()
        .function<&S::UpdateSky>("UpdateSky")
        .function<&S::UpdateTime>("UpdateTime")
        .function<&S::SetInternalTimeOfDay>("SetInternalTimeOfDay", "inHours")
        .function<&S::SetTime>("SetTime", "hour, minute, seconds")
        .function<&date_for_scripts>("CreateSystemDate")
        .function<[](S&, float theta, float phi) { return OrbitalToLocal(theta, phi); }>(
            "OrbitalToLocal", "theta, phi")
        .function<[](S&, float value, float from1, float to1, float from2, float to2) {
            return Remap(value, from1, to1, from2, to2);
        }>("Remap", "value, from1, to1, from2, to2")
        .function<&S::CalculateSunPosition>("CalculateSunPosition", "d, ecl, simpleMoon")
        .function<&S::CalculateMoonPosition>("CalculateMoonPosition", "d, ecl")
        .function<&S::UpdateTimeSunAndMoonPosition>("UpdateTimeSunAndMoonPosition")
        .function<&S::CalculateStarsPosition>("CalculateStarsPosition", "siderealTime")
        .property<&term<&SkyTerms::Timeline01>>("Timeline01")
        .property<&term<&SkyTerms::SunDir>>("SunDir")
        .property<&term<&SkyTerms::BetaR>>("BetaR")
        .property<&term<&SkyTerms::uMuS>>("uMuS")
        .property<&term<&SkyTerms::DayTime>>("DayTime")
        .property<&term<&SkyTerms::SunsetTime>>("SunsetTime")
        .property<&term<&SkyTerms::NightTime>>("NightTime")
        .property<&term<&SkyTerms::miePhase_g>>("miePhase_g")
        .property<&term<&SkyTerms::mieConst>>("mieConst")
        .property<&term<&SkyTerms::skyMultiplier>>("skyMultiplier")
        .property<&term<&SkyTerms::ColorCorrection>>("ColorCorrection")
        .property<&term<&SkyTerms::getNightHorizonColor>>("getNightHorizonColor")
        .property<&term<&SkyTerms::getNightZenithColor>>("getNightZenithColor")
        .setting<&S::skyParamCollection>("skyParamCollection")
        .setting<&S::mainLightTransform>("mainLightTransform")
        .setting<&S::sky>("sky")
        .setting<&S::moon>("moon")
        .setting<&S::stars>("stars")
        .setting<&S::autoTime>("autoTime")
        .setting<&S::timeSpeed>("timeSpeed")
        .setting<&S::bNight>("bNight")
        .setting<&S::timeline>("timeline");
}

}  // namespace client
