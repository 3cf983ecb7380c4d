/*
 * Blurs a reduced copy of the picture with the material's pass 0 and hands it to pass 1, which
 * draws the picture to the destination with that blur at hand.
 */
#include "render/effects/blurs/radial_blur.h"

#include "engine/graphics/graphics.h"
#include "render/divisors.h"
#include "render/effect_shader.h"
#include "render/pooled_texture.h"

namespace client {
namespace {

using engine::Graphics;

const engine::Property kSampleDist = "_SampleDist", kSampleStrength = "_SampleStrength",
                       kBlurTex = "_BlurTex";

}  // namespace

// The size is fixed until the next call and doesn't follow the screen by itself. Before the first
// call it is 1 by 1.
void RadialBlur::fit_screen(int divisor) {
    width = reduced(engine::Screen::width(), divisor);
    height = reduced(engine::Screen::height(), divisor);
}

void draw_radial_blur(const RadialBlur& blur, engine::Material* material,
                      engine::RenderTexture* source, engine::RenderTexture* destination) {
    if (blur.distance == 0 || !can_draw(material)) return Graphics::copy(source, destination);
    material->set(kSampleStrength, blur.strength);
    material->set(kSampleDist, blur.distance);

    PooledTexture small, blurred;
    Graphics::copy(source, small.take({blur.width, blur.height}));
    Graphics::copy(small.get(), blurred.take({blur.width, blur.height}), material, 0);
    // Has to be set before pass 1.
    material->set(kBlurTex, blurred.get());
    Graphics::copy(source, destination, material, 1);
}

}  // namespace client
