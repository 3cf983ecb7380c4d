// `PooledTexture`: holds one render texture of the engine's pool, and gives it back exactly once.
//
//     if (!buffer0) buffer0.take({reduced(width, downSample), reduced(height, downSample)});
//     engine::Graphics::copy(source, buffer0.get());
//     buffer0.give_back();            // also done by the next `take`, and at its end
#pragma once

#include "engine/graphics/textures/render_texture.h"

namespace client {

class PooledTexture {
public:
    PooledTexture() = default;
    PooledTexture(const PooledTexture&) = delete;
    PooledTexture& operator=(const PooledTexture&) = delete;
    ~PooledTexture() { give_back(); }

    engine::RenderTexture* take(const engine::RenderTextureFormat& format,
                                engine::FilterMode filter = engine::FilterMode::kBilinear);
    void give_back();

    engine::RenderTexture* get() const { return texture_.get(); }
    explicit operator bool() const { return get() != nullptr; }

private:
    engine::Ref<engine::RenderTexture> texture_;
};

}  // namespace client
