// Gives labels their default font, of these characters.
#pragma once

#include <string>

#include "engine/content/bundle.h"
#include "engine/graphics/shading/shader.h"
#include "tools/font_writer/font_writer.h"
#include "ui/toolkit/bridge/res_common.h"

namespace bench {

inline void install_font(const std::string& characters) {
    const tools::FolderFiles folder{
        {"font.json", R"({"file": "/usr/share/fonts/truetype/wqy/wqy-microhei.ttc"})"},
        {"characters.txt", characters}};
    // The font is written once, when this function is made and captures the result; opening a font
    // later costs just the packing of its bundle.
    client::ResCommon::instance().getbundleInStreamingAsset =
        [bundles = tools::kFontRecipe.write("semibold", folder)](std::string_view path) {
            // The ending alone decides: such a path gets the distance fields, and every other path
            // the plain font.
            const bool fields = path.ends_with("_sdf.kessab");
            return engine::Bundle::open(
                tools::pack_bundle(bundles.at(fields ? "semibold_sdf" : "semibold")));
        };
    const engine::Ref<engine::Shader> shader =
        engine::make<engine::Shader>(engine::ShaderDescription{"Unlit/SdfText", {}, {}, {}, {}});
    // The function holds its own reference, which keeps the shader alive behind the plain pointer
    // it returns.
    client::ResCommon::instance().findShader = [shader](std::string_view) { return shader.get(); };
}

}  // namespace bench
