#include "scene/weather/weather_presets.h"

#include "engine/object/describe.h"

namespace client {
namespace {

using engine::Color;
using engine::Vector3;
using engine::Vector4;

// Stores a look's values under the names that they have for scripts.
template <typename Look, typename Config>
void store_look(engine::Describe<Config>& c) {
    [&]<std::size_t... I>(std::index_sequence<I...>) {
        (c.template stored<std::get<I>(Look::fields).field>(std::get<I>(Look::fields).name), ...);
    }
    (std::make_index_sequence<std::tuple_size_v<decltype(Look::fields)>>());
}

}  // namespace

// ---- The presets ----

// clang-format off
RainConfig RainConfig::preset(int selector) {
    const bool light = selector == 2;
    const Color color{0.7568628f, 0.8039216f, 0.9137256f, light ? 0.3960785f : 0.2235294f};
    const Vector4 all(1);
    RainConfig config;
    // For each layer: speed, tiling, brightness, covered distance, cut-off.
    static_cast<RainLook&>(config) = light
        ? RainLook{color, 9, 0, 0,
                   0.03f, 0.15f, 36.6f, 5.7f, 2.85f, 1, 0.65f,
                   0.1f, 0.1f, 70, 19, 0.9f, 4, 0.36f,
                   0.05f, 0.24f, 38.5f, 40.64f, 0, 15, 0.21f,
                   0.05f, 0.23f, 54.29f, 100, 0, 15, 0.2f, 6.5f}
        : RainLook{color, 9, 0, 0,
                   0.05f, 0.19f, 12.5f, 10.5f, 2, 1, 0.44f,
                   0.2f, 0.15f, 40, 38, 1.69f, 4, 0.26f,
                   0.05f, 0.24f, 38.5f, 40.64f, 1, 15, 0.21f,
                   0.05f, 0.23f, 54.29f, 100, 0.92f, 15, 0.2f, 6.5f};
    static_cast<RainSplashesLook&>(config) = {light ? 60 : 120, light ? 10 : 30, 18, 0.2f, 0.2f, {3, 3, 3, 1}};
    config.b_MaskCoefficient = config.f_MaskCoefficient = all;
    config.tf_MaskCoefficient = config.s_MaskCoefficient = all;
    return config;
}

LightningConfig LightningConfig::preset() {
    const Color white{1, 1, 1, 1}, violet{0.8156863f, 0.5490196f, 0.9137256f, 1};
    return {{3, 3, 20, 45, 10, 20, 0.7f, 2, 100, 80, 10, 0, 8, 10, 1, 3,
             white, violet, 0.35f, 45, 0.7f, 2},
            {{1, 3, 0.1f}, {3, 0.25f, 0.2f}, {0.25f, 1.5f, 0.15f}, {1.5f, 1, 0.2f}},
            {{{10, 3, 0.5f, TweenType::Cubic_EaseIn}, 0},
             {{12, 1, 0.6f, TweenType::Cubic_EaseIn}, 0.1f},
             {{8, 1.5f, 0.5f, TweenType::Cubic_EaseIn}, 0.15f}},
            {0, 0}, 15, 5};
}

SnowConfig SnowConfig::preset() {
    return {{70, 0.3f, 1.5f, 2, 0.75f, 0.01f, -0.03f, 1, 0.25f, -0.01f, -0.05f,
             {0.8901961f, 0.9686275f, 1, 0.5019608f}, Vector4(1),
             2.5f, 8, 25, {20, 20, 1}, {-3, -15, 0}, {-1, -7, 0},
             1.5f, 40, {28, 20, 1}, {-10, -60, 1}, {-20, -10, -1}, 25, 15, 0, 45,
             {2, 2, 2, 1}, 3, 150, {80, 28, 16}, 7, 25, 25, 34, 0, 10}};
}
// clang-format on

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
