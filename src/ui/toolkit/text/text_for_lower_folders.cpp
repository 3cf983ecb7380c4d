// Operations that lower folders declare, and that need labels.

#include "core/log/vlog.h"
#include "core/text/text.h"
#include "core/util/util.h"
#include "engine/graphics/fonts/font.h"
#include "engine/scene/scene_object.h"
#include "resources/shaders/shader_manager.h"
#include "ui/toolkit/text/ui_label.h"
#include "ui/toolkit/text/ui_label_sdf_ext.h"
#include "ui/toolkit/tools/wdgt_math.h"
#include "ui/toolkit/ui_root.h"

namespace client {

// Handed out as a plain component, so that callers needn't know the label's type.
engine::Component* Util::GetChildUILabel(SceneObject* go, std::string_view name) {
    const SceneObject* const child = GetChild(go, name);
    return child ? child->component<UILabel>() : nullptr;
}

float Util::GetStringWidth(std::string_view str, int size, bool isBold, bool isItalic) {
    engine::Font* const font = str.empty() ? nullptr : UILabel::defaultFont();
    if (!font) return 0;
    // The first root's factor divides the size before measuring and multiplies the width after: at
    // 0.5, a size of 20 is measured at 40 and the width halved. Without a root it is 1.
    const float pixel = UIRoot::list().empty() ? 1 : UIRoot::list()[0]->pixelSizeAdjustment();
    return pixel * font->measure(to_utf16(str), WDGTMath::RoundToInt(float(size) / pixel),
                                 engine::font_style(isBold, isItalic));
}

void ShaderManager::ReplaceFontShader() {
    // Dynamic and distance-field fonts draw with different shaders, so each kind gets its own.
    UILabel::UpdateDynamicShader(FindShader("Unlit/Text"));
    UILabel::UpdateSDFShader(FindShader(UILabelSDFExt::defaultFontShaderName));
    VLog::Log("ReplaceFontShader from shaderEx");
}

}  // namespace client
