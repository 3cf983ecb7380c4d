/*
 * Ties materials to the distance-field shader: it recognises them by the shader's name, looks up
 * the numbers of the shader's properties, and sets a material's bold weight and face colour
 * through these. The numbers are shared static state, looked up once, and are 0 until then.
 * `InitSDFMat` sees to that itself; other users of the `ID_` fields must call
 * `GetShaderPropertyIDs` first. The rest offers the names and defaults to scripts.
 */
#include "ui/toolkit/text/ui_label_sdf_ext.h"

#include "engine/graphics/shading/material.h"
#include "engine/object/describe.h"

namespace client {

// Later calls return at once unless `force` asks for the numbers again.
void UILabelSDFExt::GetShaderPropertyIDs(bool force) {
    if (isInitialized && !force) return;
    isInitialized = true;
    ID_MainTex = engine::Property("_MainTex").number();
    ID_FaceColor = engine::Property("_FaceColor").number();
    ID_WeightBold = engine::Property("_WeightBold").number();
    ID_TextureWidth = engine::Property("_TextureWidth").number();
    ID_TextureHeight = engine::Property("_TextureHeight").number();
    ID_StencilID = engine::Property("_Stencil").number();
    ID_StencilOp = engine::Property("_StencilOp").number();
    ID_StencilComp = engine::Property("_StencilComp").number();
    ID_StencilReadMask = engine::Property("_StencilReadMask").number();
    ID_StencilWriteMask = engine::Property("_StencilWriteMask").number();
    ID_ColorMask = engine::Property("_ColorMask").number();
}

// Looks for a part of the name, so "Unlit/SdfText_Outline_Underlay" counts too. No material, or
// one without a shader, gives false.
bool UILabelSDFExt::IsSDFMat(const engine::Material* material) {
    const engine::Shader* shader = material ? material->shader() : nullptr;
    return shader && shader->name().find(sdfShaderEtyma) != std::string::npos;
}

void UILabelSDFExt::InitSDFMat(engine::Material* material) {
    if (!IsSDFMat(material)) return;
    // Must come before the two settings below, which would otherwise go to property 0.
    GetShaderPropertyIDs();
    // Read at the time of the call: a later change of `runtimeWeightBold` reaches the material
    // only through another call.
    material->set(ID_WeightBold, runtimeWeightBold);
    material->set(ID_FaceColor, Default_FaceColor);
}

// Scripts get the two switches, the defaults and the names, but neither the property numbers nor
// the corrections.
void UILabelSDFExt::describe(engine::Describe<UILabelSDFExt>& c) {
    c.function<[](engine::Material* material) { return IsSDFMat(material); }>("IsSDFMat",
                                                                              "material")
        .property<&enableSDFExtGlobally>("enableSDFExtGlobally")
        .property<&enableShaderFontStyleGlobally>("enableShaderFontStyleGlobally")
        .property<[] { return Default_FaceColor; }>("Default_FaceColor")
        .property<[] { return Default_OutlineColor; }>("Default_OutlineColor")
        .constant("sdfFontSuffix", sdfFontSuffix)
        .constant("sdfFontAssetSuffix", sdfFontAssetSuffix)
        .constant("sdfTexSuffix", sdfTexSuffix)
        .constant("sdfMatSuffix", sdfMatSuffix)
        .constant("sdfShaderEtyma", sdfShaderEtyma)
        .constant("sdfOutlinePrefix", sdfOutlinePrefix)
        .constant("sdfUnderlayPrefix", sdfUnderlayPrefix)
        .constant("defaultFontShaderName", defaultFontShaderName)
        .constant("Default_OutlineWidth", Default_OutlineWidth)
        .constant("Default_WeightNormal", Default_WeightNormal)
        .constant("Default_WeightBold", Default_WeightBold)
        .constant("Default_UnderlayOffsetX", Default_UnderlayOffsetX)
        .constant("Default_UnderlayOffsetY", Default_UnderlayOffsetY)
        .constant("Default_UnderlayDilate", Default_UnderlayDilate)
        .constant("Default_ScaleRatio_A", Default_ScaleRatio_A)
        .constant("Default_ScaleRatio_C", Default_ScaleRatio_C)
        .constant("Default_TextureWidth", Default_TextureWidth)
        .constant("Default_TextureHeight", Default_TextureHeight)
        .constant("Default_StencilID", Default_StencilID)
        .constant("Default_StencilOp", Default_StencilOp)
        .constant("Default_StencilComp", Default_StencilComp)
        .constant("Default_StencilReadMask", Default_StencilReadMask)
        .constant("Default_StencilWriteMask", Default_StencilWriteMask)
        .constant("Default_ColorMask", Default_ColorMask);
}

}  // namespace client
