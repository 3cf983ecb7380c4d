/*
 * Turns the symbolic targets of recorded commands into textures, and holds the temporary textures
 * that they ask for. `take` and `borrow` add to one list of temporaries, `publish` writes to the
 * global table and remembers the name, and lookups by name search the temporaries before that
 * table. `end` undoes both: it clears global names that would otherwise point at pooled textures,
 * then gives the textures back.
 */
#include "engine/graphics/commands/draw_context.h"

#include <algorithm>

#include "engine/graphics/shading/shader_globals.h"

namespace engine {

Texture* DrawContext::texture(const RenderTarget& target) const {
    switch (target.kind()) {
        case RenderTarget::kNone:
            return nullptr;
        case RenderTarget::kCamera:
            return target.is_depth() ? camera_.depth : camera_.color;
        case RenderTarget::kActive:
            return target.is_depth() ? active_.depth : active_.color;
        case RenderTarget::kTexture:
            return target.texture();
        case RenderTarget::kNamed:
            break;
    }
    const auto own = std::ranges::find(temporaries_, target.name().number(), &Temporary::name);
    return own != temporaries_.end() ? own->texture.get()
                                     : shader_globals().get<Texture*>(target.name());
}

RenderTexture* DrawContext::drawable(const RenderTarget& target) const {
    return as<RenderTexture>(texture(target));
}

TargetPair DrawContext::pair(const RenderTarget& color, const RenderTarget& depth) const {
    // The camera's and the active target come with the depth buffer that they had.
    if (depth.kind() != RenderTarget::kNone) return {drawable(color), drawable(depth.depth())};
    if (color.kind() == RenderTarget::kCamera) return camera_;
    if (color.kind() == RenderTarget::kActive) return active_;
    RenderTexture* both = drawable(color);
    return {both, both};
}

void DrawContext::take(Property name, RenderTextureFormat format, FilterMode filter) {
    const RenderTexture* screen = camera_.color ? camera_.color : camera_.depth;
    if (format.width < 0) format.width = screen ? screen->width() : 1;
    if (format.height < 0) format.height = screen ? screen->height() : 1;

    auto own = std::ranges::find(temporaries_, name.number(), &Temporary::name);
    // The sizes are settled by now, so -1 and the camera's width written out count as the same
    // format. On a mismatch the old entry just loses its name: its texture stays held until `end`,
    // since another global name may still show it.
    if (own != temporaries_.end() && !(own->texture && own->texture->format() == format)) {
        own->name = -1;
        own = temporaries_.end();
    }
    if (own == temporaries_.end()) {
        own = temporaries_.insert(own, {name.number(), RenderTexture::take(format)});
    }
    own->texture->set_filter(filter);
    publish(name, own->texture.get());
}

RenderTexture* DrawContext::borrow(const RenderTextureFormat& format) {
    return temporaries_.emplace_back(Temporary{-1, RenderTexture::take(format)}).texture.get();
}

void DrawContext::publish(Property name, Texture* texture) {
    // A null texture is put and remembered as well; `end` then forgets the name.
    shader_globals().put(name, texture);
    published_.push_back(name);
}

void DrawContext::end() {
    // This must come before the textures are given back, as it compares with the list of them. A
    // name that meanwhile shows a texture from elsewhere keeps it.
    for (const Property name : published_) {
        const Texture* const named = shader_globals().get<Texture*>(name);
        const auto is_named = [named](const Temporary& own) { return own.texture.get() == named; };
        if (!named || std::ranges::any_of(temporaries_, is_named)) shader_globals().forget(name);
    }
    published_.clear();
    for (Temporary& own : temporaries_) RenderTexture::give_back(own.texture.get());
    temporaries_.clear();
}

}  // namespace engine
