/*
 * Lays a bloom and a radial blur over a camera's picture, by handing their fields to the shared
 * draw functions. `awake` looks up the shader, and `apply_effect` draws with the values of that
 * moment. The blur also changes over time: `init` sets its course, and `update` moves strength and
 * distance on with each frame.
 */
#include "effects/story/cinema_image_effects.h"

#include "engine/application/time.h"
#include "engine/graphics/shading/shader.h"
#include "engine/object/describe.h"
#include "render/effect_shader.h"

namespace client {

using engine::RenderTexture;

void CinemaImageEffect::describe(engine::Describe<CinemaImageEffect>& c) {
    c.base<ImageEffectBase>();
}

void CinemaBloomOptimized::SetArg(int resolution, int blurType, float threshold, float intensity,
                                  float blurSize, int iterations) {
    // The numbers are cast without a check, so callers must pass values that the two enums have.
    this->resolution = FastBloom::Resolution(resolution);
    this->blurType = FastBloom::BlurType(blurType);
    this->threshold = threshold;
    this->intensity = intensity;
    this->blurSize = blurSize;
    blurIterations = iterations;
}

void CinemaBloomOptimized::awake() { shader = find_effect_shader("K5/ScreenEffect/FastBloom"); }

void CinemaBloomOptimized::apply_effect(RenderTexture* source, RenderTexture* destination) {
    draw_fast_bloom({resolution, blurType, threshold, intensity, blurSize, blurIterations},
                    material(), source, destination);
}

void CinemaBloomOptimized::describe(engine::Describe<CinemaBloomOptimized>& c) {
    using T = CinemaBloomOptimized;
    c.base<CinemaImageEffect>()
        .stored<&T::threshold>("threshold")
        .stored<&T::intensity>("intensity")
        .stored<&T::blurSize>("blurSize")
        .stored<&T::resolution>("resolution")
        .stored<&T::blurIterations>("blurIterations")
        .stored<&T::blurType>("blurType");
}

void CinemaMotionBlur::init(int count, float dist, float strength, float lastTime,
                            float /*delayTime*/) {
    mDownSampleCount = count;
    mSampleDist = mBeginSampleDist = dist;
    mSampleStrength = strength;
    mLastTime = lastTime;
    mPassTime = 0;
    // Full strength is reached in about 20 frames: a strength of 2 grows by 0.1 with each.
    strengthAddend = strength / 20;
}

void CinemaMotionBlur::awake() { shader = find_effect_shader(RadialBlur::kShader); }

void CinemaMotionBlur::update() {
    if (nowStrength < mSampleStrength) nowStrength += strengthAddend;
    // The hold counts from the first frame, while the strength still grows. With 0.2 seconds and
    // frames of 0.15, two frames hold and the third begins to shrink the distance.
    if (mPassTime <= mLastTime) {
        mPassTime += engine::Time::delta();
        return;
    }
    mSampleDist -= 0.02f;
    // A distance of 0.1 gets here in five frames. Time and distance are then put back before the
    // switch-off, so that enabling the component again starts a new hold.
    if (mSampleDist >= 0.009f) return;
    mPassTime = 0;
    mSampleDist = mBeginSampleDist;
    set_enabled(false);
}

void CinemaMotionBlur::apply_effect(RenderTexture* source, RenderTexture* destination) {
    RadialBlur blur{mSampleDist, nowStrength};
    blur.fit_screen(mDownSampleCount);
    draw_radial_blur(blur, material(), source, destination);
}

void CinemaMotionBlur::describe(engine::Describe<CinemaMotionBlur>& c) {
    using T = CinemaMotionBlur;
    // `mPassTime` isn't stored, so the hold of a loaded effect starts from zero.
    c.base<CinemaImageEffect>()
        .stored<&T::mDownSampleCount>("mDownSampleCount")
        .stored<&T::mSampleDist>("mSampleDist")
        .stored<&T::mSampleStrength>("mSampleStrength")
        .stored<&T::mLastTime>("mLastTime")
        .stored<&T::mBeginSampleDist>("mBeginSampleDist")
        .stored<&T::strengthAddend>("strengthAddend")
        .stored<&T::nowStrength>("nowStrength");
}

}  // namespace client
