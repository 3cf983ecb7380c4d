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

// Whether there is a material, with a shader that works here.
bool can_draw(const engine::Material* material);

// Checks for an effect's start. They log a shader that is there but doesn't work, and a layer that
// the game hasn't named.
bool check_effect_shader(engine::Shader* shader);
bool check_effect_layer(std::string_view name);

}  // namespace client
