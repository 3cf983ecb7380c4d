// `MotionBlurScreenEffectOriginVer`: the older radial blur. It holds for some seconds, fades by
// 0.02 of distance with each frame, switches itself off, and then calls back, once.
#pragma once

#include "engine/lua/values.h"
#include "render/effects/blurs/radial_blur.h"
#include "render/effects/image_effect_base.h"

namespace client {

class MotionBlurScreenEffectOriginVer : public ImageEffectBase {
public:
    float mDelayTime = 0;  // only kept

    // Arms it anew. `count` divides the screen's sides; no strength means the usual one.
    void init(int count, float dist, float strength, float lastTime, float delayTime,
              engine::LuaFunction callBack = {});
    void SetArg(float sampleDist, float sampleStrength);

    void awake() override;
    void update() override;
    void apply_effect(engine::RenderTexture* source, engine::RenderTexture* destination) override;
    static void describe(engine::Describe<MotionBlurScreenEffectOriginVer>& c);

private:
    RadialBlur blur_;
    int mDownSampleCount = 4;
    float mBeginSampleDist = RadialBlur::kUsualDistance;
    float mLastTime = 0.2f, mPassTime = 0;
    engine::LuaFunction mEndCallBack;
};

}  // namespace client
