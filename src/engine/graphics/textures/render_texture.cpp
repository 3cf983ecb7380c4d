/*
 * Makes textures to draw into and keeps used ones in a shared pool for the next taker. `give_back`
 * adds one with an idle count of zero, `take` removes one of the same format or makes a new one,
 * and each `trim_pool` counts the rest one step older and destroys those left too long. Sizes go
 * through `possible` both when a texture is made and when one is looked for, so that equal wishes
 * compare equal.
 */
#include "engine/graphics/textures/render_texture.h"

#include <algorithm>
#include <tuple>
#include <vector>

#include "engine/application/device.h"
#include "engine/object/describe.h"
#include "engine/reset.h"

namespace engine {
namespace {

constexpr int kIdleFrames = 15;

struct Pooled {
    Ref<RenderTexture> texture;
    int idle;  // frames
};

std::vector<Pooled> pool;

// Colour only. A depth format gives 0 here, because `bytes` counts depth by its bits.
std::size_t bytes_of_pixel(PixelFormat format) {
    switch (format) {
        case PixelFormat::kDefault:
        case PixelFormat::kArgb32:
        case PixelFormat::kRFloat:
        case PixelFormat::kR11G11B10:
            return 4;
        case PixelFormat::kDefaultHdr:
        case PixelFormat::kArgbHalf:
            return 8;
        case PixelFormat::kRgb565:
        case PixelFormat::kRHalf:
            return 2;
        case PixelFormat::kR8:
            return 1;
        case PixelFormat::kDepth:
            break;
    }
    return 0;
}

RenderTextureFormat possible(RenderTextureFormat format) {
    std::tie(format.width, format.height) = possible_size(format.width, format.height);
    return format;
}

const Reset reset{pool};

}  // namespace

// The base is built before `format_`, so it starts with no size and gets the corrected one in the
// body.
RenderTexture::RenderTexture(const RenderTextureFormat& format)
    : Texture(0, 0), format_(possible(format)) {
    width_ = format_.width;
    height_ = format_.height;
    set_wrap(WrapMode::kClamp);
}

std::size_t RenderTexture::bytes() const {
    // Up to 16 bits take 2 bytes, more take 4. For example, 1024 by 512 in `kArgb32` with 24 depth
    // bits and 4 samples comes to 524288 * 4 * (4 + 4), or 16777216 bytes.
    const std::size_t depth = format_.depth_bits == 0 ? 0 : format_.depth_bits <= 16 ? 2 : 4;
    return std::size_t(width_) * std::size_t(height_) * std::size_t(std::max(format_.samples, 1)) *
           (bytes_of_pixel(format_.pixels) + depth);
}

void RenderTexture::discard() { discarded_ = true; }

RenderTexture* RenderTexture::take(const RenderTextureFormat& format) {
    const RenderTextureFormat wanted = possible(format);
    // Searches from the end, where the latest returns are, so that older ones are left to grow
    // idle and go.
    for (std::size_t i = pool.size(); i-- > 0;) {
        RenderTexture* texture = pool[i].texture.get();
        if (!texture || texture->format() != wanted) continue;
        pool.erase(pool.begin() + std::ptrdiff_t(i));
        // The last user may have changed these, and the next one mustn't notice.
        texture->set_filter(FilterMode::kBilinear);
        texture->set_wrap(WrapMode::kClamp);
        texture->discard();
        return texture;
    }
    return make<RenderTexture>(wanted);
}

void RenderTexture::give_back(RenderTexture* texture) {
    const Ref<RenderTexture> given = texture;
    // Null is ignored, and so is a texture already in the pool: listed twice, it could be handed
    // to two takers at once.
    if (given && !std::ranges::count(pool, given, &Pooled::texture)) pool.push_back({given, 0});
}

void RenderTexture::trim_pool() {
    std::erase_if(pool, [](Pooled& pooled) {
        // Counts before comparing: a texture given back at 0 outlasts 15 calls and goes at the
        // 16th. Being taken removes its entry, so the count begins anew with the next return.
        // Entries whose texture is already gone are dropped too.
        if (pooled.texture && ++pooled.idle <= kIdleFrames) return false;
        destroy_now(pooled.texture.get());
        return true;
    });
}

void RenderTexture::describe(Describe<RenderTexture>& c) {
    c.base<Texture>()
        .enumeration<PixelFormat>("Format", {{"Default", PixelFormat::kDefault},
                                             {"DefaultHdr", PixelFormat::kDefaultHdr},
                                             {"Argb32", PixelFormat::kArgb32},
                                             {"Rgb565", PixelFormat::kRgb565},
                                             {"R8", PixelFormat::kR8},
                                             {"RHalf", PixelFormat::kRHalf},
                                             {"RFloat", PixelFormat::kRFloat},
                                             {"ArgbHalf", PixelFormat::kArgbHalf},
                                             {"R11G11B10", PixelFormat::kR11G11B10},
                                             {"Depth", PixelFormat::kDepth}})
        .function<[](int width, int height, int depth_bits) {
            check_size(width, height);
            // Without a pixel format given, the field keeps the default of `RenderTextureFormat`.
            return make<RenderTexture>(RenderTextureFormat{width, height, depth_bits});
        }>("New")
        .function<[](int width, int height, int depth_bits, PixelFormat pixels) {
            check_size(width, height);
            return make<RenderTexture>(RenderTextureFormat{width, height, depth_bits, pixels});
        }>("New")
        .function<&RenderTexture::discard>("Discard")
        .function<[](int width, int height, int depth_bits) {
            check_size(width, height);
            return take({width, height, depth_bits});
        }>("Take")
        .function<&RenderTexture::give_back>("GiveBack");
}

}  // namespace engine
