// How screen effects and capability tests find their shaders: by the game's registry while the game
// runs, and else among those that the engine has loaded. Null for a name that nobody knows.
#pragma once

#include <string_view>

namespace engine {
class Material;
class Shader;
}  // namespace engine

namespace client {

engine::Shader* find_effect_shader(std::string_view name);

// A new material with that shader, for the caller to destroy; null without the shader.
engine::Material* make_effect_material(std::string_view shader_name);

}  // namespace client
