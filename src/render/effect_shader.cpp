/*
 * Finds shaders by name, makes materials of them and tells whether they work here, with a quiet
 * test for drawing and logging ones for an effect's start.
 */
#include "render/effect_shader.h"

#include "core/log/vlog.h"
#include "engine/graphics/shading/material.h"
#include "engine/scene/layers.h"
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

bool can_draw(const engine::Material* material) {
    return material && material->shader() && material->shader()->supported();
}

bool check_effect_shader(engine::Shader* shader) {
    // Settles two cases at once: null gives false without a word in the log, and a working shader
    // gives true.
    if (!shader || shader->supported()) return shader != nullptr;
    VLog::LogWarningOrError("Shader is not supported !!! shader = {0}", shader->name());
    return false;
}

bool check_effect_layer(std::string_view name) {
    // Layers count from 0, so a negative number means an unknown name.
    if (engine::Layers::find(name) >= 0) return true;
    VLog::LogError("The game's layers.json has no layer \"{0}\"", name);
    return false;
}

}  // namespace client
