/*
 * Shrinks a texture into a new render texture and blurs it there on the graphics device. The
 * shrinking draw goes straight into the copy; the blur rounds then bounce between the copy and one
 * borrowed target of the same format, and end in the copy. The part variant cuts pixels out into a
 * temporary texture and sends that the same way. The render target that was current at the start
 * is put back at the end.
 */
#include "ui/toolkit/sprites/blurred_copy.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "engine/graphics/graphics.h"
#include "engine/graphics/shading/material.h"
#include "engine/graphics/textures/render_texture.h"
#include "engine/graphics/textures/texture_2d.h"

namespace client {

using engine::Graphics;
using engine::RenderTexture;

RenderTexture* blurred_copy(Texture& source, Shader& blur, int power, float radius,
                            int iterations) {
    // Each round reaches a third as far as the next: further ones would move nothing.
    constexpr int kMostIterations = 16;
    // A shift by a negative count or by the full width of an `int` is undefined, so the power
    // stays within 0 to 30.
    power = std::clamp(power, 0, 30);
    iterations = std::min(iterations, kMostIterations);

    // With power 3, a width of 100 becomes 12, while 5 would become 0 and is raised to 1.
    const engine::RenderTextureFormat format{std::max(1, source.width() >> power),
                                             std::max(1, source.height() >> power), 0,
                                             engine::PixelFormat::kArgb32};
    const engine::TargetPair target = Graphics::target();
    auto* const copy = engine::make<RenderTexture>(format);
    copy->set_wrap(engine::WrapMode::kClamp);
    auto* const material = engine::make<Material>(&blur);
    const auto draw = [material](Texture* from, RenderTexture* to, Vector2 offset, int pass) {
        material->set("_Parameter", Vector4(offset, 0, 0));
        to->discard();
        Graphics::copy(from, to, material, pass);
    };

    if (power >= 1) {
        source.set_filter(engine::FilterMode::kBilinear);
        // The radius shrinks along with the sides: a radius of 4 with power 2 gives an offset of
        // (1, -1).
        draw(&source, copy, Vector2(1, -1) * std::ldexp(radius, -power), 0);
    } else {
        Graphics::copy(&source, copy);
    }
    if (iterations >= 1 && radius > 0) {
        RenderTexture* const between = RenderTexture::take(format);
        between->set_filter(engine::FilterMode::kBilinear);
        between->set_wrap(engine::WrapMode::kClamp);
        // Texture coordinates span each side whatever its length, so x is scaled to cover as many
        // pixels as y: 0.5 for a copy of 200 by 100.
        const Vector2 round(float(format.height) / float(format.width), 1);
        // Three rounds turn by 0, 30 and 60 degrees and step by radius/2700, radius/900 and
        // radius/300. Each blurs along one direction and then at right angles to it; the pair of
        // draws leaves the result in `copy`.
        for (int i = 0; i < iterations; ++i) {
            const float angle = float(i) * std::numbers::pi_v<float> / 2 / float(iterations);
            const float step = radius * std::pow(3.0f, float(i + 1 - iterations)) / 300;
            const Vector2 along = Vector2(std::sin(angle), std::cos(angle)) * step;
            draw(copy, between, along * round, blur.pass_count() - 1);
            draw(between, copy, Vector2(along.y, -along.x) * round, blur.pass_count() - 1);
        }
        RenderTexture::give_back(between);
    }
    engine::destroy(material);
    Graphics::set_target(target.color, target.depth);
    return copy;
}

RenderTexture* blurred_part(const Texture& source, Rect part, Shader& blur, int power, float radius,
                            int iterations) {
    const Vector2 size(source.width(), source.height());
    const glm::ivec2 from(glm::round(Vector2(part.x, part.y) * size));
    const glm::ivec2 sides(glm::round(Vector2(part.width, part.height) * size));
    engine::Image image{sides.x, sides.y, {}};
    if (const auto* const page = dynamic_cast<const engine::Texture2D*>(&source)) {
        image.pixels = page->pixels(from.x, from.y, sides.x, sides.y);
    }
    // A source that isn't a `Texture2D` yields no pixels here; the image still needs as many as
    // its sides promise.
    image.pixels.resize(std::size_t(sides.x) * std::size_t(sides.y));
    auto* const cut_out = engine::make<engine::Texture2D>(std::move(image));
    RenderTexture* const copy = blurred_copy(*cut_out, blur, power, radius, iterations);
    engine::destroy(cut_out);
    return copy;
}

}  // namespace client
