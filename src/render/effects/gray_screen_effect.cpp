/*
 * Drives the gray of the picture, either steadily with the shader's own strength or in one or two
 * sine-shaped pulses. `FadeGrayScreen` sets the pulses up, `update` times them, and `apply_effect`
 * turns the time into a strength. `pulses_left_` ties these together: at 0 the material is left as
 * it is.
 */
#include "render/effects/gray_screen_effect.h"

#include <cmath>
#include <numbers>
#include <utility>

#include "engine/application/time.h"
#include "engine/graphics/shading/material.h"
#include "engine/object/describe.h"
#include "render/effect_shader.h"

namespace client {
namespace {

constexpr float mDoubleTimeDamp = 2, mDoubleIntensityDamp = 1.3f;

const engine::Property kGrayPercent = "_GrayPercent";

}  // namespace

void GrayScreenEffect::FadeGrayScreen(float deltaTime, float intensity, bool flashTwice) {
    set_enabled(true);
    pulses_left_ = flashTwice ? 2 : 1;
    mPastTime = 0;
    // For 1 second at 0.65, twice: the first pulse lasts 0.5 seconds at 0.5, then `update`
    // multiplies both back to 1 and 0.65. Together that is 1.5 seconds.
    mDeltaTime = flashTwice ? deltaTime / mDoubleTimeDamp : deltaTime;
    mIntensity = flashTwice ? intensity / mDoubleIntensityDamp : intensity;
}

void GrayScreenEffect::start() {
    shader = find_effect_shader("V/ScreenEffect/GrayScreen_Effect_Shader");
    ImageEffectBase::start();
}

void GrayScreenEffect::update() {
    if (pulses_left_ == 0) return;
    mPastTime += engine::Time::delta();
    if (mPastTime < mDeltaTime) return;
    mPastTime = 0;
    mDeltaTime *= mDoubleTimeDamp;
    mIntensity *= mDoubleIntensityDamp;
    if (--pulses_left_ > 0) return;
    if (!steady_afterwards) return set_enabled(false);
    ImageEffectBase::disable();  // a new material has the shader's own gray
}

void GrayScreenEffect::disable() {
    // With its camera a flash ends for good: or it would come back as a steady gray.
    if (std::exchange(pulses_left_, 0) > 0 && !steady_afterwards) set_enabled(false);
    ImageEffectBase::disable();
}

void GrayScreenEffect::apply_effect(engine::RenderTexture* source,
                                    engine::RenderTexture* destination) {
    if (material() && pulses_left_ > 0) {
        // `update` keeps the time below the duration, so progress stays under 1 and peaks halfway.
        // The test for 0 avoids 0 / 0 with a duration of 0.
        const float progress = mPastTime > 0 ? mPastTime / mDeltaTime : 0;
        const float pulse = mIntensity * std::sin(std::numbers::pi_v<float> * progress);
        material()->set(kGrayPercent, pulse);
    }
    draw(source, destination);
}

void GrayScreenEffect::describe(engine::Describe<GrayScreenEffect>& c) {
    c.base<ImageEffectBase>();
}

}  // namespace client
