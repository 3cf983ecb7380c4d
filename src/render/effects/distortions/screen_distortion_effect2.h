// `ScreenDistortionEffect2`: a growing ring for which the camera draws at a reduced size. Without
// its shader nothing shows, but the run lasts as long and calls back.
#pragma once

#include "render/effects/distortions/growing_ring.h"
#include "render/effects/distortions/redirecting_effect.h"

namespace client {

class ScreenDistortionEffect2 : public RedirectingEffect {
public:
    static constexpr float kNoDelay = 0.0001f;  // seconds, or less

    GrowingRing ring;  // `ImageEffectManager` counts its delay down

    // It begins at the radius `curValue`; `sampleCnt` divides the screen's sides. The callback of a
    // run that this replaces isn't called.
    void Init(engine::Vector2 center, float curValue, float deltaValue, float maxValue,
              float waveSize, float delayTime, float sampleCnt, engine::LuaFunction endCallBack);

    void awake() override;
    void update() override { ring.grow(*this); }
    void before_render() override;
    static void describe(engine::Describe<ScreenDistortionEffect2>& c);

private:
    float mDownSampleCount = 2;
};

}  // namespace client
