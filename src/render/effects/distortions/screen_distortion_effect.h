// `ScreenDistortionEffect`: a growing ring that bends the finished picture.
#pragma once

#include "render/effects/distortions/growing_ring.h"
#include "render/effects/image_effect_base.h"

namespace client {

class ScreenDistortionEffect : public ImageEffectBase {
public:
    static constexpr float kNoDelay = 0.01f;  // seconds, or less

    GrowingRing ring;  // `ImageEffectManager` counts its delay down

    // The callback of a run that this replaces isn't called.
    void Init(engine::Vector2 center, float deltaValue, float maxValue, float waveSize,
              float delayTime, engine::LuaFunction endCallBack);

    void start() override;
    void update() override { ring.grow(*this); }
    void apply_effect(engine::RenderTexture* source, engine::RenderTexture* destination) override;
    static void describe(engine::Describe<ScreenDistortionEffect>& c);
};

}  // namespace client
