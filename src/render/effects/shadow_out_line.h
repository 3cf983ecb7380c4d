// `ShadowOutLine`: outlines the shadows in the picture. A scene puts it on its camera.
#pragma once

#include "render/effects/image_effect_base.h"

namespace client {

class ShadowOutLine : public ImageEffectBase {
public:
    void start() override;
    void apply_effect(engine::RenderTexture* source, engine::RenderTexture* destination) override {
        draw(source, destination, 0);
    }
    static void describe(engine::Describe<ShadowOutLine>& c);
};

}  // namespace client
