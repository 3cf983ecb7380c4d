#include "render/effect_shader.h"

#include "engine/graphics/shading/material.h"
#include "ui/toolkit/bridge/res_common.h"
#include "ui/toolkit/bridge/ui_helper.h"

namespace client {

engine::Shader* find_effect_shader(std::string_view name) {
    return UIHelper::GameRunning ? ResCommon::FindShader(name) : engine::Shader::find(name);
}

engine::Material* make_effect_material(std::string_view shader_name) {
    engine::Shader* const shader = find_effect_shader(shader_name);
    return shader ? engine::make<engine::Material>(shader) : nullptr;
}

}  // namespace client
