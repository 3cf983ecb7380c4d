// Image effects that an author puts on a story's cameras, with all their values. One without its
// shader switches itself off at its start.
#pragma once

#include "render/effects/blurs/fast_bloom.h"
#include "render/effects/blurs/radial_blur.h"
#include "render/effects/image_effect_base.h"

namespace client {

class CinemaImageEffect : public ImageEffectBase {
public:
    static void describe(engine::Describe<CinemaImageEffect>& c);
};

class CinemaBloomOptimized : public CinemaImageEffect {
public:
    void SetArg(int resolution, int blurType, float threshold, float intensity, float blurSize,
                int iterations);

    void awake() override;
    void apply_effect(engine::RenderTexture* source, engine::RenderTexture* destination) override;
    static void describe(engine::Describe<CinemaBloomOptimized>& c);

private:
    float threshold = 0.25f, intensity = 0.75f, blurSize = 1;
    FastBloom::Resolution resolution = FastBloom::Resolution::Low;
    int blurIterations = 1;
    FastBloom::BlurType blurType = FastBloom::BlurType::Standard;
};

// A radial blur that gains `strengthAddend` with each frame and holds for `mLastTime` seconds. Then
// it loses 0.02 of its distance with each frame, and switches itself off.
class CinemaMotionBlur : public CinemaImageEffect {
public:
    void init(int count, float dist, float strength, float lastTime, float delayTime);

    void awake() override;
    void update() override;
    void apply_effect(engine::RenderTexture* source, engine::RenderTexture* destination) override;
    static void describe(engine::Describe<CinemaMotionBlur>& c);

private:
    int mDownSampleCount = 4;
    float mSampleDist = RadialBlur::kUsualDistance, mSampleStrength = RadialBlur::kUsualStrength;
    float mLastTime = 0.2f, mPassTime = 0;
    float mBeginSampleDist = -1;  // what the distance is put back to
    float strengthAddend = 0, nowStrength = 0;
};

}  // namespace client
