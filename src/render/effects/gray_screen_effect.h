// `GrayScreenEffect`: the picture in gray, for as long as it is on, or as a flash.
#pragma once

#include "render/effects/image_effect_base.h"

namespace client {

class GrayScreenEffect : public ImageEffectBase {
public:
    // The gray swells to that intensity and ebbs again within so many seconds; twice, a shorter and
    // weaker pulse comes first. Switches the effect on now, and off afterwards.
    void FadeGrayScreen(float deltaTime, float intensity, bool flashTwice);
    bool steady_afterwards = false;  // it stays on instead
    bool is_steady() const { return pulses_left_ == 0 || steady_afterwards; }

    void start() override;
    void update() override;
    void disable() override;
    void apply_effect(engine::RenderTexture* source, engine::RenderTexture* destination) override;
    static void describe(engine::Describe<GrayScreenEffect>& c);

private:
    int pulses_left_ = 0;  // with the one that runs; none: steady
    float mPastTime = 0, mDeltaTime = 0, mIntensity = 1;
};

}  // namespace client
