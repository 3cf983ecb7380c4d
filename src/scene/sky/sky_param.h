// What a sky looks like. `SkyMgr` has all of it in one asset, a `SkyParamCollection`; `SkyCtrl`
// takes air and clouds from two components, `SkySetting` and `CloudSetting`.
#pragma once

#include "engine/animation/curve.h"
#include "engine/animation/gradient.h"
#include "engine/graphics/textures/texture.h"
#include "render/stack/light_shaft_param.h"
#include "scene/sky/time_param.h"

namespace client {

enum class NightModes : int { Off = 1, Static, Rotation };

// What both forms of the air have.
struct Atmosphere {
    // By the solar time. Only `SkyCtrl` lights the scene with them.
    engine::Gradient ambientSkyColor, LightColor;
    engine::Curve ambientIntensity;

    engine::Curve ExposureCurve, RayleighScatteringCurve;  // by the hour
    float MieScattering = 1, SunAnisotropyFactor = 0.76f, SunSize = 1;
    engine::Vector3 Wavelengths{680, 550, 440};  // in nm
    engine::Color SkyTint{0.5f, 0.5f, 0.5f, 1};  // shifts each by up to 150
    engine::Color GroundColor{0.369f, 0.349f, 0.341f, 1};
    bool SkyboxHDR = false;

    NightModes NightSky = NightModes::Static;
    engine::Gradient NightZenithColor = usual_night_zenith();  // by the share of the day
    engine::Color NightHorizonColor{0.43f, 0.47f, 0.5f, 1};
    float OuterSpaceIntensity = 0.25f;
    engine::Ref<engine::Texture> moonTex;
    float MoonSize = 0.15f;
    engine::Color MoonInnerCorona{1, 1, 1, 0.5f};  // their alpha is their size
    engine::Color MoonOuterCorona{0.25f, 0.39f, 0.5f, 0.5f};

    // Only stored.
    engine::Curve directLightSunIntensity, directLightMoonIntensity;
    float StarIntensity = 1, MoonPositionOffset = 0;
    bool LinearSpace = false;

    static engine::Gradient usual_night_zenith();
};

struct SkyParam : Atmosphere {
    engine::Color SunDiskColor{1, 1, 1, 1}, SkyBottomColor{1, 1, 1, 1};

    static void describe(engine::Describe<SkyParam>& c);
};

class SkySetting : public engine::Component, public Atmosphere {
public:
    static void describe(engine::Describe<SkySetting>& c);
};

struct CloudParam {
    float skyboxScale = 1000;  // of the sky's mesh, when the stack draws it

    // A layer around a globe whose radius is ten times `cloudsWorldScale`.
    engine::Ref<engine::Texture> customWeatherMap, NoiseTex;
    float bottomCloudHeight = 3000, topCloudHeight = 7000, cloudsHeightMod = 0;
    float cloudsWorldScale = 113081;

    // For the shader, as they are.
    float AlphaSaturation = 2, AlphaEPower = 1, Attenuation = 0.6f, stepSize = 0.004f;
    float BeepPower = 1, NoiseSpeed = 0.01f, NoiseWeight = 0.1f, NoiseTilling = 10;
    float hgPhase = 0.5f, HaloIntensity = 5, HgIntensity = 2, MinHg = 0.73f;
    float SunColorIntensity = 4, SkyColorIntensity = 1.5f;

    // Only stored.
    int skyRTDownScale = 2;
    bool useWindZoneDirection = false;
    float cloudsWindDirectionX = 1, cloudsWindDirectionY = 1;

    static void describe(engine::Describe<CloudParam>& c);
};

class CloudSetting : public engine::Component, public CloudParam {
public:
    static void describe(engine::Describe<CloudSetting>& c);
};

class SkyParamCollection : public engine::Asset {
public:
    SkyParam skyParam;
    CloudParam cloudParam;
    LightShaftParam lightShaftParam;
    TimeParam timeParam;

    static void describe(engine::Describe<SkyParamCollection>& c);
};

}  // namespace client
