/*
 * Adds a glow around the bright parts of a camera's picture. `start` makes a material for each
 * shader, and `apply_effect` then works on a quarter-size copy: it keeps what passes the
 * threshold, spreads it by one of two methods, and blends it with the full picture. The spreading
 * methods get `glow` from there and must leave their result in it. Where a shader or the device
 * isn't up to it, the effect switches itself off and copies the picture through.
 */
#include "render/effects/blurs/bloom_and_flares.h"

#include "engine/application/log.h"
#include "engine/graphics/cameras/camera.h"
#include "engine/graphics/graphics.h"
#include "engine/object/describe.h"
#include "engine/scene/scene_object.h"
#include "render/divisors.h"
#include "render/effect_shader.h"
#include "render/pooled_texture.h"

namespace client {
namespace {

using engine::Graphics;
using engine::Material;
using engine::PixelFormat;
using engine::RenderTexture;
using engine::Vector4;

// The order is that of the roles that index `materials_`, since `start` pairs them by number.
constexpr std::string_view kShaders[]{"Hidden/Blend", "Hidden/SeparableBlurPlus",
                                      "Hidden/BrightPassFilterForBloom", "Hidden/UE4MoblieBloom"};
enum BlendPass { kScreenPass, kAddPass, kShrinkPass };

const engine::Property kThreshold = "threshold", kOffsets = "offsets", kIntensity = "_Intensity",
                       kColorBuffer = "_ColorBuffer", kBloomThreshold = "_BloomThreshold",
                       kDownScale = "_BloomDownScale", kInputSize = "_PostprocessInput0Size";

engine::RenderTextureFormat work_format(const RenderTexture& source, int divisor, bool doHdr) {
    return reduced_format(source, divisor, doHdr ? PixelFormat::kR11G11B10 : PixelFormat::kDefault);
}

// The last two are one pixel's size in texture coordinates: 480 by 270 gives about 0.0021 and
// 0.0037.
Vector4 size_of(const RenderTexture& texture) {
    const auto width = float(texture.width()), height = float(texture.height());
    return {width, height, 1 / width, 1 / height};
}

// For a picture that nobody needs afterwards.
void use_up(const PooledTexture& from, const PooledTexture& to, Material* material,
            int pass = engine::kAllPasses) {
    Graphics::copy(from.get(), to.get(), material, pass);
    // After this the texture holds nothing to read until something is drawn into it again.
    from.get()->discard();
}

}  // namespace

void BloomAndFlares::SetArg(int tweak, int blendMode, int HDR, float intensity, float threshold,
                            int blurIteration, float blurSpread) {
    tweakMode = TweakMode34(tweak);
    screenBlendMode = BloomScreenBlendMode(blendMode);
    hdr = HDRBloomMode(HDR);
    bloomIntensity = intensity;
    bloomThreshold = threshold;
    bloomBlurIterations = blurIteration;
    sepBlurSpread = blurSpread;
}

void BloomAndFlares::start() {
    for (std::size_t i = 0; i < kRoles; ++i) materials_[i] = make_effect_material(kShaders[i]);
    CheckResources();
}

void BloomAndFlares::end() {
    for (const auto& material : materials_) engine::destroy_now(material.get());
}

// Goes through all materials even after a failure, so that the log names each one that can't draw.
bool BloomAndFlares::CheckResources() {
    bool supported = engine::Device::current().graphics.image_effects;
    for (const auto& material : materials_) {
        if (can_draw(material.get())) continue;
        supported = false;
        if (!material || !material->shader()) {
            engine::log_info("Missing shader in " + name());
        } else {
            engine::log_info("The shader " + material->shader()->name() + " on effect " + name() +
                             " is not supported on this platform!");
        }
    }
    if (supported) return true;
    set_enabled(false);
    engine::log_warning("The image effect " + name() +
                        " has been disabled as it's not supported on the current platform.");
    return false;
}

bool BloomAndFlares::wants_hdr(const RenderTexture& source) const {
    if (hdr != HDRBloomMode::Auto) return hdr == HDRBloomMode::On;
    // Auto needs a source that is already in packed floats and, on the same object, a camera that
    // allows HDR.
    return source.format().pixels == PixelFormat::kR11G11B10 &&
           object().component<engine::Camera>()->allow_hdr;
}

void BloomAndFlares::apply_effect(RenderTexture* source, RenderTexture* destination) {
    if (!CheckResources()) return Graphics::copy(source, destination);
    const bool doHdr =
        engine::Device::current().graphics.packed_float_targets && wants_hdr(*source);

    PooledTexture glow;
    glow.take(work_format(*source, 4, doHdr));
    if (useMobileBloom) {
        spread_in_three_passes(*source, doHdr, glow);
    } else {
        spread_separably(*source, doHdr, glow);
    }
    Material* const blend = materials_[kBlend].get();
    blend->set(kIntensity, bloomIntensity);
    blend->set(kColorBuffer, source);
    // Screen blending is 1 - (1 - a)(1 - b), which suits values up to 1: two HDR values of 3 would
    // give -3. So HDR adds.
    const bool screen = !doHdr && screenBlendMode == BloomScreenBlendMode::Screen;
    Graphics::copy(glow.get(), destination, blend, screen ? kScreenPass : kAddPass);
}

void BloomAndFlares::spread_separably(RenderTexture& source, bool doHdr, PooledTexture& glow) {
    PooledTexture bright, between;
    bright.take(glow.get()->format());
    between.take(glow.get()->format());
    Graphics::copy(&source, glow.get(), materials_[kBlend].get(), kShrinkPass);

    // The gain is the inverse of the room above the threshold: 0.75 leaves 0.25 and gives 4. At 1
    // no room is left, and the least divisor of 0.0001 gives 10000.
    const float gain = doHdr ? 1 : 1 / away_from_zero(1 - bloomThreshold);
    materials_[kBrightPass]->set(kThreshold, Vector4(bloomThreshold, gain, 0, 0));
    use_up(glow, bright, materials_[kBrightPass].get());

    Material* const blur = materials_[kSeparableBlur].get();
    const float aspect = float(source.width()) / float(source.height());
    // Without a round `glow` would stay empty, for `use_up` has just discarded it. The field
    // itself is raised to 1, but the upper limit binds the loop alone.
    bloomBlurIterations = std::max(bloomBlurIterations, 1);
    for (int i = 0; i < std::min(bloomBlurIterations, kMostBlurIterations); ++i) {
        // Each round reaches half a step further: the factors are 1, 1.5, 2 and so on.
        const float spread = (1 + 0.5f * float(i)) * sepBlurSpread;
        blur->set(kOffsets, Vector4(0, spread / 512, 0, 0));
        use_up(i == 0 ? bright : glow, between, blur);
        // Coordinates run from 0 to 1 along both sides, so at 16:9 the sideways step has to be
        // 9/16 of the upright one to look as long.
        blur->set(kOffsets, Vector4(spread / aspect / 512, 0, 0, 0));
        use_up(between, glow, blur);
    }
}

void BloomAndFlares::spread_in_three_passes(RenderTexture& source, bool doHdr,
                                            PooledTexture& glow) {
    Material* const filter = materials_[kMobileBloom].get();
    filter->set(kBloomThreshold, bloomThreshold);
    filter->set(kDownScale, sepBlurSpread * 4.8f);

    PooledTexture bright, smaller;
    filter->set(kInputSize, size_of(source));
    Graphics::copy(&source, bright.take(glow.get()->format()), filter, 0);
    // Set anew, since the second pass reads the smaller `bright`; the third reads it too and keeps
    // the value.
    filter->set(kInputSize, size_of(*bright.get()));
    Graphics::copy(bright.get(), smaller.take(work_format(source, 8, doHdr)), filter, 1);
    filter->set(kColorBuffer, smaller.get());
    use_up(bright, glow, filter, 2);
    // Not before the third pass, which reads it as `_ColorBuffer`.
    smaller.get()->discard();
}

void BloomAndFlares::describe(engine::Describe<BloomAndFlares>& c) {
    using B = BloomAndFlares;
    c.base<Component>()
        .stored<&B::tweakMode>("tweakMode")
        .stored<&B::screenBlendMode>("screenBlendMode")
        .stored<&B::hdr>("hdr")
        .stored<&B::sepBlurSpread>("sepBlurSpread")
        .stored<&B::useSrcAlphaAsMask>("useSrcAlphaAsMask")
        .stored<&B::bloomIntensity>("bloomIntensity")
        .stored<&B::bloomThreshold>("bloomThreshold")
        .stored<&B::bloomBlurIterations>("bloomBlurIterations")
        .stored<&B::useMobileBloom>("useMobileBloom");
}

}  // namespace client
