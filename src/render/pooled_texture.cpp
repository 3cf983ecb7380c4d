/*
 * Swaps the held texture for one from the pool; the old one goes back first, so no texture is
 * dropped unreturned.
 */
#include "render/pooled_texture.h"

namespace client {

engine::RenderTexture* PooledTexture::take(const engine::RenderTextureFormat& format,
                                           engine::FilterMode filter) {
    give_back();
    texture_ = engine::RenderTexture::take(format);
    texture_->set_filter(filter);
    return get();
}

void PooledTexture::give_back() {
    engine::RenderTexture::give_back(get());
    texture_ = nullptr;
}

}  // namespace client
