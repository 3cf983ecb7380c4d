/*
 * Blurs the picture by passing a reduced copy back and forth between two textures, then copies the
 * result out. The textures are taken at the first drawn frame and kept across frames until
 * `Reset`, which switching off also calls.
 */
#include "render/effects/blurs/blur_screen_effect.h"

#include "engine/graphics/graphics.h"
#include "engine/object/describe.h"
#include "render/divisors.h"
#include "render/effect_shader.h"

namespace client {
namespace {

using engine::Graphics;

const engine::Property kBlurSpread = "_BlurSpread";

}  // namespace

void BlurScreenEffect::Reset() {
    buffer0.give_back();
    buffer1.give_back();
}

void BlurScreenEffect::start() {
    shader = find_effect_shader("V/ScreenEffect/GaussianBlur");
    ImageEffectBase::start();
}

void BlurScreenEffect::disable() {
    Reset();
    ImageEffectBase::disable();
}

void BlurScreenEffect::apply_effect(engine::RenderTexture* source,
                                    engine::RenderTexture* destination) {
    if (!can_draw(material())) return Graphics::copy(source, destination);
    // Both buffers are taken and given back together, so testing one is enough. A new `downSample`
    // shows only after `Reset`.
    if (!buffer0) {
        buffer0.take(reduced_format(*source, downSample));
        buffer1.take(reduced_format(*source, downSample));
    }
    Graphics::copy(source, buffer0.get());
    // Each iteration ends in `buffer0`, where the next one and the final copy read. With a
    // `blurSpread` of 0.6 the spreads are 1, 1.6 and 2.2.
    for (int i = 0; i < std::min(iterations, kMostBlurIterations); ++i) {
        material()->set(kBlurSpread, float(i) * blurSpread + 1);
        draw(buffer0.get(), buffer1.get(), 0);
        draw(buffer1.get(), buffer0.get(), 1);
    }
    Graphics::copy(buffer0.get(), destination);
}

void BlurScreenEffect::describe(engine::Describe<BlurScreenEffect>& c) {
    c.base<ImageEffectBase>()
        .stored<&BlurScreenEffect::downSample>("downSample")
        .stored<&BlurScreenEffect::iterations>("iterations")
        .stored<&BlurScreenEffect::blurSpread>("blurSpread");
}

}  // namespace client
