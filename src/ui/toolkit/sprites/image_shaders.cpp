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

bool is_called(const Shader& shader, std::string_view part) {
    return shader.name().find(part) != std::string::npos;
}

}  // namespace

bool is_premultiplied(const Shader* shader) {
    return shader && is_called(*shader, "Premultiplied");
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

Material* make_gray_material(Shader& gray, const Material* colored) {
    auto* const material = engine::make<Material>(&gray);
    if (colored && is_called(gray, "Transparent_Colored_ETC_Alpha_using_R_channel")) {
        for (const char* name : {"_AlphaTex", "_AlphaTex2"}) {
            material->set(name, colored->get<Texture*>(name));
        }
    }
    return material;
}

}  // namespace client
