// Reads `.target.json` files from bundles: empty pictures for components that draw into one, and
// for the materials that then show it.
//
//     {"width": 512, "height": 256}
#pragma once

#include <cstdint>
#include <span>

#include "engine/graphics/textures/render_texture.h"

namespace engine {

struct RenderTextureKind {
    using Type = RenderTexture;
    static constexpr std::string_view suffix = ".target.json";
    static RenderTextureFormat read(std::span<const std::uint8_t> file);
    static RenderTexture* make(const RenderTextureFormat& format);
};

}  // namespace engine
