/*
 * Holds a radial blur for `mLastTime` seconds, then shortens its streaks frame by frame until the
 * run ends. `init` sets the values and the clock but leaves switching on to its caller; `update`
 * does the rest.
 */
#include "render/effects/blurs/motion_blur_screen_effect_origin_ver.h"

#include "engine/application/time.h"
#include "engine/graphics/shading/shader.h"
#include "engine/object/describe.h"
#include "render/effect_shader.h"

namespace client {

void MotionBlurScreenEffectOriginVer::awake() {
    if (!shader) shader = find_effect_shader(RadialBlur::kShader);
    blur_.fit_screen(mDownSampleCount);
}

void MotionBlurScreenEffectOriginVer::init(int count, float dist, float strength, float lastTime,
                                           float delayTime, engine::LuaFunction callBack) {
    mDownSampleCount = count;
    blur_.distance = mBeginSampleDist = dist;
    // A negative strength counts as none too.
    blur_.strength = strength > 0.00001f ? strength : RadialBlur::kUsualStrength;
    mLastTime = lastTime;
    mPassTime = 0;
    mDelayTime = delayTime;
    mEndCallBack = std::move(callBack);
    // Fits the blur's size to the new count; the shader is looked up only if there is none yet.
    awake();
}

void MotionBlurScreenEffectOriginVer::SetArg(float sampleDist, float sampleStrength) {
    blur_.distance = sampleDist;
    blur_.strength = sampleStrength;
}

void MotionBlurScreenEffectOriginVer::update() {
    if (mPassTime <= mLastTime) {
        mPassTime += engine::Time::delta();
        return;
    }
    // From a distance of 0.26, twelve frames leave about 0.02, and the thirteenth goes below the
    // limit and ends the run.
    blur_.distance -= 0.02f;
    if (blur_.distance >= 0.009f) return;
    mPassTime = 0;
    // Put back before the callback, so that switching on again starts from the full distance.
    blur_.distance = mBeginSampleDist;
    set_enabled(false);
    std::exchange(mEndCallBack, nullptr).call();
}

void MotionBlurScreenEffectOriginVer::apply_effect(engine::RenderTexture* source,
                                                   engine::RenderTexture* destination) {
    draw_radial_blur(blur_, material(), source, destination);
}

void MotionBlurScreenEffectOriginVer::describe(
    engine::Describe<MotionBlurScreenEffectOriginVer>& c) {
    c.base<ImageEffectBase>();
}

}  // namespace client
