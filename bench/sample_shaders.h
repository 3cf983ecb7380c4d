// Makes the shaders of the sample whose files begin with this, from their sources.
#pragma once

#include <string_view>

#include "engine/graphics/shading/shader.h"
#include "tools/bundle_writer/shader_sources.h"
#include "tools/files.h"

namespace bench {

inline void load_sample_shaders(std::string_view prefix) {
    tools::BundleFiles sources;
    for (const auto& [file, text] : tools::read_folder("sample/bundles/shader/shaderEX")) {
        if (file.starts_with(prefix)) sources.emplace_back(file, text);
    }
    for (const auto& file : tools::resolve_shaders(sources, tools::read_folder("sample/include"))) {
        engine::make<engine::Shader>(engine::ShaderDescription::parse(file.second));
    }
}

}  // namespace bench
