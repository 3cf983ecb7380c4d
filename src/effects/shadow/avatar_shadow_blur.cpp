/*
 * Softens a camera's render texture in place, with passes between two smaller pooled textures.
 * After a first pass from the target into `a`, each round goes from `a` to `b` and back, so the
 * result is in `a` whatever the number of rounds, and is copied to the target at the end. A camera
 * that draws into no texture is left alone.
 */
#include "effects/shadow/avatar_shadow_blur.h"

#include <cmath>

#include "engine/graphics/cameras/camera.h"
#include "engine/graphics/graphics.h"
#include "engine/object/describe.h"
#include "render/divisors.h"
#include "render/effect_shader.h"
#include "render/pooled_texture.h"

namespace client {

AvatarShadowBlur::AvatarShadowBlur() = default;
AvatarShadowBlur::~AvatarShadowBlur() = default;

void AvatarShadowBlur::after_render() {
    const engine::Camera* const camera = engine::Camera::current();
    engine::RenderTexture* const target = camera ? camera->target() : nullptr;
    if (!target) return;
    if (!material_) material_ = make_effect_material("V/ModelEffect/AvatarShadowBlur");
    if (!can_draw(material_.get())) return;

    // Only the first offset counts texels; the others are shares of the picture.
    const auto blur = [&](engine::RenderTexture* from, const PooledTexture& to, float x, float y) {
        static const engine::Property kParameter{"_Parameter"}, kInTexels{"_InTexels"};
        material_->set(kParameter, engine::Vector4(x, y, 0, 0));
        material_->set(kInTexels, float(from == target));
        to.get()->discard();
        engine::Graphics::copy(from, to.get(), material_.get(), 0);
    };
    const auto format = reduced_format(*target, power, engine::PixelFormat::kArgb32);
    PooledTexture a, b;
    a.take(format);
    target->set_filter(engine::FilterMode::kBilinear);
    // This is the radius halved `power` times, at least once: a radius of 4 gives 2 at power 1 and
    // 0.5 at power 3.
    const float first = std::ldexp(radius, -std::max(power, 1));
    blur(target, a, first, -first);

    const int steps = radius > 0 ? std::min(iterations, kMostBlurIterations) : 0;
    if (steps > 0) b.take(format);
    const float narrowing = float(format.height) / float(format.width);
    for (int i = 0; i < steps; ++i) {
        // With radius 30 and 3 steps, the reaches are about 0.011, 0.033 and 0.1, at angles of 0,
        // 30 and 60 degrees.
        const float reach = radius * std::pow(3.0f, float(i + 1 - steps)) / 300;
        const float angle = float(i) * 1.570796f / float(steps);
        const float x = std::sin(angle) * reach, y = std::cos(angle) * reach;
        // Offsets are shares of each side, so the horizontal part is scaled by height over width
        // to reach equally far on the picture. The second pass runs at a right angle to the first.
        blur(a.get(), b, x * narrowing, y);
        blur(b.get(), a, y * narrowing, -x);
    }
    engine::Graphics::copy(a.get(), target);
}

void AvatarShadowBlur::end() { engine::destroy(material_.get()); }

void AvatarShadowBlur::describe(engine::Describe<AvatarShadowBlur>& c) {
    c.base<Component>()
        .stored<&AvatarShadowBlur::power>("power")
        .stored<&AvatarShadowBlur::iterations>("iterations")
        .stored<&AvatarShadowBlur::radius>("radius");
}

}  // namespace client
