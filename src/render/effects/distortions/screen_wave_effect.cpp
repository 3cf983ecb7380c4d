/*
 * Redirects the camera into a texture, has the plane shadows drawn into that, and leaves the rest
 * to `RedirectingEffect`. `Init` must have supplied a material first. Whenever there is no such
 * texture, or the effect is switched off, the shadows' own camera is switched on instead.
 */
#include "render/effects/distortions/screen_wave_effect.h"

#include "core/log/vlog.h"
#include "engine/graphics/cameras/camera.h"
#include "engine/object/describe.h"
#include "render/effect_shader.h"
#include "ui/toolkit/bridge/res_common.h"

namespace client {
namespace {

void let_shadows_draw_themselves() {
    const auto& find_camera = ResCommon::instance().getPlaneShadowCamera;
    if (engine::Camera* const camera = find_camera ? find_camera() : nullptr) {
        camera->set_enabled(true);
    }
}

}  // namespace

void ScreenWaveEffect::Init(float sampleCnt, engine::Vector2 center, float distanceFactor,
                            float timeFactor, float totalFactor, float waveWidth) {
    engine::Material* const material = make_effect_material("V/ScreenEffect/ScreenWave");
    if (!material) {
        VLog::LogWarningOrError(
            "ScreenDistortionEffect V/ScreenEffect/ScreenWave shader create failed");
        // An earlier material stays in place here, as the swap below isn't reached.
        return set_enabled(false);
    }
    material->set("_CenterX", center.x);
    material->set("_CenterY", center.y);
    material->set("_DistanceFactor", distanceFactor);
    material->set("_TimeFactor", timeFactor);
    material->set("_TotalFactor", totalFactor);
    material->set("_WaveWidth", waveWidth);
    // Each call makes a new material, so the one it replaces is destroyed here or it would be left
    // over.
    engine::destroy_now(std::exchange(mDistortionMaterial, material).get());
    mDownSampleCount = sampleCnt;
}

void ScreenWaveEffect::before_render() {
    const auto& shadows_are_on = ResCommon::instance().getOpenPlaneShadow;
    redirect(mDownSampleCount, shadows_are_on && shadows_are_on() ? 24 : 16);  // for their stencil
}

void ScreenWaveEffect::after_render() {
    const auto& draw_shadows = ResCommon::instance().handlePlaneShadowCamForPostEffect;
    // Without a texture the camera wasn't redirected, so there is nothing to draw shadows into.
    if (!mMainRT) return let_shadows_draw_themselves();
    if (draw_shadows) draw_shadows(mMainRT.get());
    // Comes last: shadows drawn after this would miss the picture that goes to the camera's
    // target.
    RedirectingEffect::after_render();
}

void ScreenWaveEffect::disable() {
    RedirectingEffect::disable();
    let_shadows_draw_themselves();
}

void ScreenWaveEffect::describe(engine::Describe<ScreenWaveEffect>& c) {
    c.base<RedirectingEffect>();
}

}  // namespace client
