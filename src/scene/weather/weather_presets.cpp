/*
 * Holds the built-in values of rain, lightning and snow, builds the preset configurations from
 * them, and names the fields under which configurations are stored. The looks are compile-time
 * constants, and each `preset` returns a fresh copy that the caller may edit. The `describe`
 * functions take the names of a look's values from the look's own `fields` table, and add by hand
 * whatever the configuration has besides.
 */
#include "scene/weather/weather_presets.h"

#include "engine/object/describe.h"

namespace client {
namespace {

using engine::Vector4;

// Stores a look's values under the names that they have for scripts.
template <typename Look, typename Config>
void store_look(engine::Describe<Config>& c) {
    // Expands to one `stored` call for each entry of `Look::fields`, in the table's order. Each
    // entry's member pointer is a template argument, so the table must be a compile-time constant.
    // A value added to the table is stored without a change here; one left out of it is not.
    [&]<std::size_t... I>(std::index_sequence<I...>) {
        (c.template stored<std::get<I>(Look::fields).field>(std::get<I>(Look::fields).name), ...);
    }
    (std::make_index_sequence<std::tuple_size_v<decltype(Look::fields)>>());
}

constexpr RainLook kHeavyRain{
    .rainColor = {0.7568628f, 0.8039216f, 0.9137256f, 0.2235294f},
    .rainSpeed = 9,
    .layer1SpeedX = 0.05f,
    .layer1SpeedY = 0.19f,
    .layer1TilingU = 12.5f,
    .layer1TilingV = 10.5f,
    .layer1Brightness = 2,
    .layer1CoveredDistance = 1,
    .layer1CutOff = 0.44f,
    .layer2SpeedX = 0.2f,
    .layer2SpeedY = 0.15f,
    .layer2TilingU = 40,
    .layer2TilingV = 38,
    .layer2Brightness = 1.69f,
    .layer2CoveredDistance = 4,
    .layer2CutOff = 0.26f,
    .layer3SpeedX = 0.05f,
    .layer3SpeedY = 0.24f,
    .layer3TilingU = 38.5f,
    .layer3TilingV = 40.64f,
    .layer3Brightness = 1,
    .layer3CoveredDistance = 15,
    .layer3CutOff = 0.21f,
    .layer4SpeedX = 0.05f,
    .layer4SpeedY = 0.23f,
    .layer4TilingU = 54.29f,
    .layer4TilingV = 100,
    .layer4Brightness = 0.92f,
    .layer4CoveredDistance = 15,
    .layer4CutOff = 0.2f,
    .movingThreshhold = 6.5f,
};

// Only two layers of it show.
constexpr RainLook kLightRain = [] {
    // Starts as a copy of the heavy rain, so whatever isn't set below follows `kHeavyRain` when
    // that is edited: `rainSpeed` stays 9, for instance, and `movingThreshhold` 6.5.
    RainLook look = kHeavyRain;
    look.rainColor.a = 0.3960785f;
    look.layer1SpeedX = 0.03f;
    look.layer1SpeedY = 0.15f;
    look.layer1TilingU = 36.6f;
    look.layer1TilingV = 5.7f;
    look.layer1Brightness = 2.85f;
    look.layer1CutOff = 0.65f;
    look.layer2SpeedX = 0.1f;
    look.layer2SpeedY = 0.1f;
    look.layer2TilingU = 70;
    look.layer2TilingV = 19;
    look.layer2Brightness = 0.9f;
    look.layer2CutOff = 0.36f;
    // Brightness 0 is all that sets these two layers apart from the heavy rain's; their speeds,
    // tilings and cut-offs are still its values.
    look.layer3Brightness = 0;
    look.layer4Brightness = 0;
    return look;
}();

// Lower and upper limits are separate fields, so keep each pair in order when editing: starts lie
// between 80 and 100, ends between 0 and 10.
constexpr LightningLook kLightning{
    .maxReserve = 3,
    .maxNumOfLightning = 3,
    .frame = 20,
    .polarAngle = 45,
    .minPolarRadius = 10,
    .maxPolarRadius = 20,
    .minForkScale = 0.7f,
    .maxForkScale = 2,
    .startHeightUpper = 100,
    .startHeightLower = 80,
    .endHeightUpper = 10,
    .endHeightLower = 0,
    .minJitterIntensity = 8,
    .maxJitterIntensity = 10,
    .minForkDensity = 1,
    .maxForkDensity = 3,
    .outsideColor = {1, 1, 1, 1},
    .insideColor = {0.8156863f, 0.5490196f, 0.9137256f, 1},
    .randomMidOffsetRadius = 0.35f,
    .randomRotation = 45,
    .widthAttenuation = 0.7f,
    .segmentWidth = 2,
};

// The angles here are degrees, such as 45 for `tanStretchTheta`. They become radians in
// `WeatherControllerProxy::ApplySnowConfig`, so this look must not go to the controller without
// that step.
constexpr SnowLook kSnow{
    .coldDomeRadius = 70,
    .layer0Strength = 0.3f,
    .layer1Strength = 1.5f,
    .layer0TilingU = 2,
    .layer0TilingV = 0.75f,
    .layer0ScrollingU = 0.01f,
    .layer0ScrollingV = -0.03f,
    .layer1TilingU = 1,
    .layer1TilingV = 0.25f,
    .layer1ScrollingU = -0.01f,
    .layer1ScrollingV = -0.05f,
    .coldDomeEffectColor = {0.8901961f, 0.9686275f, 1, 0.5019608f},
    .stretchTint = {1, 1, 1, 1},
    .fixStretchLifetime = 2.5f,
    .fixStretchMax = 8,
    .fixStretchHeight = 25,
    .fixStretchEmitterScale = {20, 20, 1},
    .fixStretchMinSpeed = {-3, -15, 0},
    .fixStretchMaxSpeed = {-1, -7, 0},
    .tanStretchLifetime = 1.5f,
    .tanStretchMax = 40,
    .tanStretchEmitterScale = {28, 20, 1},
    .tanStretchMinSpeed = {-10, -60, 1},
    .tanStretchMaxSpeed = {-20, -10, -1},
    .tanStretchRadius = 25,
    .tanStretchDistance = 15,
    .tanStretchPhi = 0,
    .tanStretchTheta = 45,
    .pieceTint = {2, 2, 2, 1},
    .pieceLifetime = 3,
    .pieceMax = 150,
    .pieceEmitterScale = {80, 28, 16},
    .pieceMinSpeed = 7,
    .pieceMaxSpeed = 25,
    .pieceRadius = 25,
    .pieceDistance = 34,
    .pieceDirectionPhi = 0,
    .pieceDirectionTheta = 10,
};

}  // namespace

// ---- The presets ----

RainConfig RainConfig::preset(int selector) {
    // Any selector but 2, including 0 and negative ones, gives the heavy rain. The two inner
    // braces fill the base classes in the order of their declaration: first the streaks, then the
    // splashes.
    const bool light = selector == 2;
    RainConfig config{
        light ? kLightRain : kHeavyRain,
        {
            .maxParticles = light ? 60 : 120,
            .minParticles = light ? 10 : 30,
            .sideLen = 18,
            .splashSize = 0.2f,
            .lifeTime = 0.2f,
            .intensity = {3, 3, 3, 1},
        },
    };
    // Mask coefficients are 0 in a new configuration and become 1 here; the constants stay 0.
    config.b_MaskCoefficient = config.f_MaskCoefficient = Vector4(1);
    config.tf_MaskCoefficient = config.s_MaskCoefficient = Vector4(1);
    return config;
}

LightningConfig LightningConfig::preset() {
    constexpr TweenType kType = TweenType::Cubic_EaseIn;
    LightningConfig config;
    // Assigns only the base part; the steps and times that `LightningConfig` adds are filled in
    // below, and `center` stays at (0, 0).
    static_cast<LightningLook&>(config) = kLightning;
    // Each step begins where the one before ended, 1 to 3 to 0.25 to 1.5 to 1, so the brightness
    // returns to its start, after 0.65 seconds in all. Keep the chain unbroken when editing, or it
    // jumps. The type is left at `Linear`.
    config.flashTweenData = {
        {.from = 1, .to = 3, .duration = 0.1f},
        {.from = 3, .to = 0.25f, .duration = 0.2f},
        {.from = 0.25f, .to = 1.5f, .duration = 0.15f},
        {.from = 1.5f, .to = 1, .duration = 0.2f},
    };
    // The inner braces fill the `FlashTweenData` base, and the number after them is the `delay`.
    // Unlike the flash, these steps don't join up: each starts high and falls, as from 12 to 1.
    config.strikeTweenData = {
        {{.from = 10, .to = 3, .duration = 0.5f, .type = kType}, 0},
        {{.from = 12, .to = 1, .duration = 0.6f, .type = kType}, 0.1f},
        {{.from = 8, .to = 1.5f, .duration = 0.5f, .type = kType}, 0.15f},
    };
    config.interval = 15;
    config.error = 5;
    return config;
}

SnowConfig SnowConfig::preset() { return {kSnow}; }

// ---- In content ----

void FlashTweenData::describe(engine::Describe<FlashTweenData>& c) {
    c.stored<&FlashTweenData::from>("from")
        .stored<&FlashTweenData::to>("to")
        .stored<&FlashTweenData::duration>("duration")
        .stored<&FlashTweenData::type>("type");
}

void StrikeTweenData::describe(engine::Describe<StrikeTweenData>& c) {
    c.base<FlashTweenData>().stored<&StrikeTweenData::delay>("delay");
}

void RainConfig::describe(engine::Describe<RainConfig>& c) {
    store_look<RainLook>(c);
    // The splashes' values are listed by hand, under stored names that differ from most of the
    // members': `maxParticles` is kept as "centerMax", `minParticles` as "surroundingMax". A new
    // member of `RainSplashesLook` needs its own line here, unlike one in `RainLook::fields`.
    c.stored<&RainConfig::maxParticles>("centerMax")
        .stored<&RainConfig::minParticles>("surroundingMax")
        .stored<&RainConfig::sideLen>("areaSideLen")
        .stored<&RainConfig::splashSize>("splashSize")
        .stored<&RainConfig::lifeTime>("splashLifeTime")
        .stored<&RainConfig::intensity>("splashColorTint")
        .stored<&RainConfig::b_MaskCoefficient>("b_MaskCoefficient")
        .stored<&RainConfig::b_MaskConsttant>("b_MaskConsttant")
        .stored<&RainConfig::f_MaskCoefficient>("f_MaskCoefficient")
        .stored<&RainConfig::f_MaskConsttant>("f_MaskConsttant")
        .stored<&RainConfig::tf_MaskCoefficient>("tf_MaskCoefficient")
        .stored<&RainConfig::tf_MaskConsttant>("tf_MaskConsttant")
        .stored<&RainConfig::s_MaskCoefficient>("s_MaskCoefficient")
        .stored<&RainConfig::s_MaskConsttant>("s_MaskConsttant");
}

void LightningConfig::describe(engine::Describe<LightningConfig>& c) {
    store_look<LightningLook>(c);
    c.stored<&LightningConfig::flashTweenData>("flashTweenData")
        .stored<&LightningConfig::strikeTweenData>("strikeTweenData")
        .stored<&LightningConfig::center>("center")
        .stored<&LightningConfig::interval>("interval")
        .stored<&LightningConfig::error>("error");
}

void SnowConfig::describe(engine::Describe<SnowConfig>& c) { store_look<SnowLook>(c); }

}  // namespace client
