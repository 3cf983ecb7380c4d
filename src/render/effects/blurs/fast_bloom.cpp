/*
 * Draws the bloom in one call: the bright parts go into a small texture, pairs of blur passes
 * spread them, and the last pass combines them with the picture. The settings reach the shader
 * packed in a single vector, which is written again whenever the spread changes.
 */
#include "render/effects/blurs/fast_bloom.h"

#include "engine/graphics/graphics.h"
#include "render/divisors.h"
#include "render/effect_shader.h"
#include "render/pooled_texture.h"

namespace client {
namespace {

using engine::Graphics;

// A blur is two passes, its number and the one after: 2 and 3, or 4 and 5.
enum Pass { kCombine, kBrightParts, kStandardBlur, kSgxBlur = 4 };

const engine::Property kParameter = "_Parameter", kBloom = "_Bloom";

}  // namespace

void draw_fast_bloom(const FastBloom& bloom, engine::Material* material,
                     engine::RenderTexture* source, engine::RenderTexture* destination) {
    if (!can_draw(material)) return Graphics::copy(source, destination);
    const bool low = bloom.resolution == FastBloom::Resolution::Low;
    const auto set_spread = [&](int iteration) {
        // Only `blurSize` is halved at low resolution, not the iteration's share: size 1 gives
        // 0.5, then 1.5.
        const float spread = bloom.blurSize * (low ? 0.5f : 1) + float(iteration);
        material->set(kParameter, engine::Vector4(spread, 0, bloom.threshold, bloom.intensity));
    };
    const auto format = reduced_format(*source, low ? 4 : 2, source->format().pixels);
    const int blur = bloom.blurType == FastBloom::BlurType::Standard ? kStandardBlur : kSgxBlur;

    PooledTexture glow, between;
    // The bright pass comes before the loop and needs the threshold, which travels in the same
    // vector.
    set_spread(0);
    source->set_filter(engine::FilterMode::kBilinear);
    Graphics::copy(source, glow.take(format), material, kBrightParts);
    for (int i = 0; i < std::min(bloom.blurIterations, kMostBlurIterations); ++i) {
        set_spread(i);
        Graphics::copy(glow.get(), between.take(format), material, blur);
        Graphics::copy(between.get(), glow.take(format), material, blur + 1);
    }
    material->set(kBloom, glow.get());
    Graphics::copy(source, destination, material, kCombine);
}

}  // namespace client
