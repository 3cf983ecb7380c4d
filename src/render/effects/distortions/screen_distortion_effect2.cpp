/*
 * Runs a growing ring over a picture that the camera draws into a smaller texture. `Init` stores
 * the run and the divisor, and `before_render` writes the ring to the material before it redirects
 * the camera. The material is made once, in `awake`, and later runs reuse it.
 */
#include "render/effects/distortions/screen_distortion_effect2.h"

#include "core/log/vlog.h"
#include "engine/graphics/shading/material.h"
#include "engine/object/describe.h"
#include "render/divisors.h"
#include "render/effect_shader.h"

namespace client {

void ScreenDistortionEffect2::Init(engine::Vector2 center, float curValue, float deltaValue,
                                   float maxValue, float waveSize, float delayTime, float sampleCnt,
                                   engine::LuaFunction endCallBack) {
    // Turns a wave's length into radians per unit: 0.1 gives about 62.8. The helper keeps a length
    // of 0 from dividing by zero.
    const float frequency = 6.2831855f / away_from_zero(waveSize);
    ring = {center, curValue, deltaValue, maxValue, frequency, delayTime, std::move(endCallBack)};
    mDownSampleCount = sampleCnt;
}

void ScreenDistortionEffect2::awake() {
    mDistortionMaterial = make_effect_material("V/FX/ScreenDistortionEffect2");
    if (mDistortionMaterial) return;
    VLog::LogWarningOrError(
        "ScreenDistortionEffect V/FX/ScreenDistortionEffect2 shader create failed");
}

void ScreenDistortionEffect2::before_render() {
    if (mDistortionMaterial) ring.write(*mDistortionMaterial);
    redirect(mDownSampleCount, 16);
}

void ScreenDistortionEffect2::describe(engine::Describe<ScreenDistortionEffect2>& c) {
    c.base<RedirectingEffect>();
}

}  // namespace client
