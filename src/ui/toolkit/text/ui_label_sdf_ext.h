// `UILabelSDFExt`: the names and numbers of distance-field text. The first four corrections come
// from the configuration; `tools/font_writer` writes tables that fit the values below.
#pragma once

#include <string_view>

#include "engine/math.h"

namespace engine {
template <typename T>
class Describe;
class Material;
}  // namespace engine

namespace client {

class UILabelSDFExt {
public:
    // Only scripts look at these.
    static inline bool enableSDFExtGlobally = true;
    static inline bool enableShaderFontStyleGlobally = true;

    static inline float baselineCorrection = 12;  // lowers a glyph of scale s by this * (s + s * s)
    static inline float advanceCorrection = 0.7f;  // factor on every advance
    static inline float sdfSpaceMultiplier = 2;    // and on that of the space
    static inline float effect_advance = 1.001f;   // and on those that are bold or have an effect
    static inline float runtimeWeightBold = 0;
    static inline float uv2ScaleCorrection = 0.08f;

    static constexpr std::string_view sdfFontSuffix = "_sdf";
    static constexpr std::string_view sdfFontAssetSuffix = "_sdf_fa";
    static constexpr std::string_view sdfTexSuffix = "_t";
    static constexpr std::string_view sdfMatSuffix = "_m";
    static constexpr std::string_view sdfShaderEtyma = "Unlit/SdfText";
    static constexpr std::string_view sdfOutlinePrefix = "_Outline";
    static constexpr std::string_view sdfUnderlayPrefix = "_Underlay";
    static constexpr std::string_view defaultFontShaderName = "Unlit/SdfText_Outline_Underlay";

    static constexpr engine::Color Default_FaceColor{1, 1, 1, 1};
    static constexpr engine::Color Default_OutlineColor{0, 0, 0, 0};
    static constexpr float Default_OutlineWidth = 6;
    static constexpr float Default_WeightNormal = 0.1f, Default_WeightBold = 0.2f;
    static constexpr float Default_UnderlayOffsetX = 1, Default_UnderlayOffsetY = -1;
    static constexpr float Default_UnderlayDilate = 1;
    static constexpr float Default_ScaleRatio_A = 1, Default_ScaleRatio_C = 1;
    static constexpr int Default_TextureWidth = 2048, Default_TextureHeight = 2048;
    static constexpr int Default_StencilID = 0, Default_StencilOp = 0, Default_StencilComp = 8;
    static constexpr int Default_StencilReadMask = 255, Default_StencilWriteMask = 255;
    static constexpr int Default_ColorMask = 15;

    // The numbers of shader properties, once `GetShaderPropertyIDs` has looked them up.
    static inline int ID_MainTex, ID_FaceColor, ID_WeightBold, ID_TextureWidth, ID_TextureHeight;
    static inline int ID_StencilID, ID_StencilOp, ID_StencilComp, ID_StencilReadMask;
    static inline int ID_StencilWriteMask, ID_ColorMask;
    static inline bool isInitialized = false;
    static void GetShaderPropertyIDs(bool force = false);

    static bool IsSDFMat(const engine::Material* material);

    // Gives a distance-field material its weight and face colour; leaves others alone.
    static void InitSDFMat(engine::Material* material);

    static void describe(engine::Describe<UILabelSDFExt>& c);
};

}  // namespace client
