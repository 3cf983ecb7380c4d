/*
 * Turns the JSON text of a target file into a format with just its sides set, so that depth, pixel
 * kind and samples keep their defaults, and makes the texture once its size has passed.
 */
#include "engine/graphics/textures/render_texture_kind.h"

#include <nlohmann/json.hpp>

#include "engine/json_text.h"
#include "engine/object/field_type.h"

namespace engine {

RenderTextureFormat RenderTextureKind::read(std::span<const std::uint8_t> file) {
    const auto size = parse_json<Json>(file);
    const auto side = [&](const char* name) {
        return number_cast<int>(size.at(name).get<double>());
    };
    return {side("width"), side("height")};
}

RenderTexture* RenderTextureKind::make(const RenderTextureFormat& format) {
    Texture::check_size(format.width, format.height);
    return engine::make<RenderTexture>(format);
}

}  // namespace engine
