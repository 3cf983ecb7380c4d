// `RenderTexture`: a picture that cameras, copies and recorded commands draw into.
//
//     RenderTexture* mirror = make<RenderTexture>(RenderTextureFormat{512, 512, 24});
//     camera->set_target(mirror);
//
// Its contents stay until something draws over them. For work that lasts a moment, take one from
// the pool and give it back: `RenderTexture::take(format)`, `RenderTexture::give_back(texture)`.
#pragma once

#include "engine/graphics/textures/texture.h"

namespace engine {

enum class PixelFormat {
    kDefault,     // 32-bit RGBA
    kDefaultHdr,  // four half floats
    kArgb32,
    kRgb565,
    kR8,
    kRHalf,
    kRFloat,
    kArgbHalf,
    kR11G11B10,  // packed floats
    kDepth,      // no colours at all
};

struct RenderTextureFormat {
    int width = 0, height = 0;
    int depth_bits = 0;  // 0, 16, or 24 with a stencil; more means 24
    PixelFormat pixels = PixelFormat::kDefault;
    int samples = 1;
    bool operator==(const RenderTextureFormat&) const = default;
};

class RenderTexture : public Texture {
public:
    explicit RenderTexture(const RenderTextureFormat& format);

    const RenderTextureFormat& format() const { return format_; }
    std::size_t bytes() const;  // that its colours and depth take

    // Tells that nobody needs what is in it, which spares phones from loading it.
    void discard();
    bool take_discarded() { return std::exchange(discarded_, false); }

    static RenderTexture* take(const RenderTextureFormat& format);
    static void give_back(RenderTexture* texture);

    // Frees what the pool has held unused for some frames. The frame calls it.
    static void trim_pool();

    static void describe(Describe<RenderTexture>& c);

private:
    RenderTextureFormat format_;
    bool discarded_ = true;
};

}  // namespace engine
