// `RenderTarget`: names what is drawn into or copied from, in recorded commands.
//
//     RenderTarget::camera()              what the camera at work draws into
//     RenderTarget::active()              what is being drawn into at that moment
//     RenderTarget("_Blurred")            the temporary or global texture of that name
//     RenderTarget(texture)               this texture
//     target.depth()                      its depth buffer in place of its colours
#pragma once

#include "engine/graphics/shading/property.h"
#include "engine/graphics/textures/render_texture.h"

namespace engine {

class RenderTarget {
public:
    enum Kind : std::uint8_t { kNone, kCamera, kActive, kNamed, kTexture };

    RenderTarget() = default;
    RenderTarget(Texture* texture) : kind_(kTexture), texture_(texture) {}
    RenderTarget(Property name) : kind_(kNamed), name_(name.number()) {}
    RenderTarget(const char* name) : RenderTarget(Property(name)) {}
    static RenderTarget camera() { return RenderTarget(kCamera); }
    static RenderTarget active() { return RenderTarget(kActive); }

    RenderTarget depth() const {
        RenderTarget target = *this;
        target.depth_ = true;
        return target;
    }

    Kind kind() const { return kind_; }
    bool is_depth() const { return depth_; }
    Property name() const { return name_; }
    Texture* texture() const { return texture_.get(); }

private:
    explicit RenderTarget(Kind kind) : kind_(kind) {}

    Kind kind_ = kNone;
    bool depth_ = false;
    int name_ = 0;
    Ref<Texture> texture_;
};

}  // namespace engine
