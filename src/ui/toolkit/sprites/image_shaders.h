// What atlases and image widgets share about their shaders.
#pragma once

#include <string_view>

#include "ui/toolkit/ui_types.h"

namespace client {

// Of widgets that name no other.
inline constexpr std::string_view kImageShader = "Unlit/Transparent Colored";

bool is_premultiplied(const Shader* shader);

// The twin of that shader which draws in gray. Null when there is none; since widgets ask often, a
// missing one is looked for only once in a frame.
Shader* find_gray_shader(std::string_view name);

// A new material that draws in gray what `colored`, which may be null, draws with the shader of
// that name. Null where that has no gray twin.
Material* make_gray_material(const Material* colored, std::string_view shader);

}  // namespace client
