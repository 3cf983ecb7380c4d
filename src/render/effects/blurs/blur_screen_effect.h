// `BlurScreenEffect`: a gaussian blur of the whole picture, made at a reduced size.
#pragma once

#include "render/effects/image_effect_base.h"
#include "render/pooled_texture.h"

namespace client {

class BlurScreenEffect : public ImageEffectBase {
public:
    int downSample = 2;  // divides the picture's sides
    int iterations = 3;
    float blurSpread = 0.6f;  // what each iteration adds to the texels between its taps

    // Its two textures keep their size until this, also when the screen's changes.
    void Reset();

    void start() override;
    void disable() override;
    void apply_effect(engine::RenderTexture* source, engine::RenderTexture* destination) override;
    static void describe(engine::Describe<BlurScreenEffect>& c);

private:
    PooledTexture buffer0, buffer1;
};

}  // namespace client
