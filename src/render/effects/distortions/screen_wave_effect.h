// `ScreenWaveEffect`: waves that run over the picture until it is switched off. The characters'
// plane shadows are drawn into that picture first, so that they bend with it.
#pragma once

#include "engine/math.h"
#include "render/effects/distortions/redirecting_effect.h"

namespace client {

class ScreenWaveEffect : public RedirectingEffect {
public:
    // `sampleCnt` divides the screen's sides; the rest is the shader's. Without that, the effect
    // switches itself off.
    void Init(float sampleCnt, engine::Vector2 center, float distanceFactor, float timeFactor,
              float totalFactor, float waveWidth);

    void before_render() override;
    void after_render() override;
    void disable() override;
    static void describe(engine::Describe<ScreenWaveEffect>& c);

private:
    float mDownSampleCount = 1;
};

}  // namespace client
