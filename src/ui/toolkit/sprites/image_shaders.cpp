/*
 * Tells from a shader's name whether it is premultiplied, and finds gray twins by adding "_Gray"
 * to the name. Only the latest failed search is remembered, together with its frame, so two
 * missing names asked for in turn are both searched for each time.
 */
#include "ui/toolkit/sprites/image_shaders.h"

#include <string>

#include "engine/application/time.h"
#include "engine/graphics/shading/material.h"
#include "engine/reset.h"
#include "ui/toolkit/bridge/res_common.h"

namespace client {
namespace {

// The shader whose gray twin was last looked for in vain, and in which frame.
std::string missing;
std::uint32_t missing_in = 0;
const engine::Reset reset{missing};

}  // namespace

bool is_premultiplied(const Shader* shader) {
    return shader && shader->name().find("Premultiplied") != std::string::npos;
}

Shader* find_gray_shader(std::string_view name) {
    if (missing_in == engine::Time::frame() && missing == name) return nullptr;
    Shader* const gray = ResCommon::FindShader(std::string(name) + "_Gray");
    if (!gray) {
        missing = name;
        missing_in = engine::Time::frame();
    }
    return gray;
}

Material* make_gray_material(const Material* colored, std::string_view shader) {
    Shader* const gray = find_gray_shader(shader);
    if (!gray) return nullptr;
    // Copying `colored` keeps its other settings; only the shader is exchanged afterwards.
    auto* const made = colored ? engine::make<Material>(colored) : engine::make<Material>();
    made->set_shader(gray);
    return made;
}

}  // namespace client
