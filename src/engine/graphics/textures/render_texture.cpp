#include "engine/graphics/textures/render_texture.h"

#include <algorithm>
#include <vector>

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

const Reset reset{pool};

}  // namespace

RenderTexture::RenderTexture(const RenderTextureFormat& format)
    : Texture(std::max(format.width, 1), std::max(format.height, 1)), format_(format) {
    format_.width = width_;
    format_.height = height_;
    set_wrap(WrapMode::kClamp);
}

void RenderTexture::discard() { discarded_ = true; }

RenderTexture* RenderTexture::take(const RenderTextureFormat& format) {
    RenderTextureFormat wanted = format;
    wanted.width = std::max(format.width, 1);
    wanted.height = std::max(format.height, 1);
    for (std::size_t i = pool.size(); i-- > 0;) {
        RenderTexture* texture = pool[i].texture.get();
        if (!texture || texture->format() != wanted) continue;
        pool.erase(pool.begin() + std::ptrdiff_t(i));
        texture->set_filter(FilterMode::kBilinear);
        texture->set_wrap(WrapMode::kClamp);
        texture->discard();
        return texture;
    }
    return make<RenderTexture>(wanted);
}

void RenderTexture::give_back(RenderTexture* texture) {
    const Ref<RenderTexture> given = texture;
    if (given && !std::ranges::count(pool, given, &Pooled::texture)) pool.push_back({given, 0});
}

void RenderTexture::trim_pool() {
    std::erase_if(pool, [](Pooled& pooled) {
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
