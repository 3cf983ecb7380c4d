// `RenderState`: how a pass writes to its targets: blending, depth, culling, stencil.
//
// Each setting is fixed by the shader or, written as `[_Property]` there, read from the material
// when it is drawn. Such numbers mean the places in the enumerations below.
#pragma once

#include <array>
#include <cstdint>

namespace engine {

enum class Compare {
    kOff,
    kNever,
    kLess,
    kEqual,
    kLessEqual,
    kGreater,
    kNotEqual,
    kGreaterEqual,
    kAlways,
};

enum class StencilAction {
    kKeep,
    kZero,
    kReplace,
    kRiseAndStay,
    kFallAndStay,
    kInvert,
    kRiseAndWrap,
    kFallAndWrap,
};

enum class Blend {
    kZero,
    kOne,
    kDestinationColor,
    kSourceColor,
    kOneMinusDestinationColor,
    kSourceAlpha,
    kOneMinusSourceColor,
    kDestinationAlpha,
    kOneMinusDestinationAlpha,
    kSourceAlphaSaturate,
    kOneMinusSourceAlpha,
};

enum class BlendAction { kAdd, kSubtract, kReverseSubtract, kMin, kMax };
enum class Cull { kOff, kFront, kBack };

enum class Setting {
    kSourceBlend,
    kDestinationBlend,
    kSourceAlphaBlend,
    kDestinationAlphaBlend,
    kBlendAction,
    kCull,
    kDepthTest,
    kDepthWrite,
    kDepthSlope,  // the depth offset's factor by slope, and its constant part
    kDepthOffset,
    kColorMask,  // 8 red, 4 green, 2 blue, 1 alpha
    kStencil,    // the reference value
    kStencilRead,
    kStencilWrite,
    kStencilTest,
    kStencilPass,
    kStencilFail,
    kStencilDepthFail,
    kCount,
};

inline constexpr int kSettings = int(Setting::kCount);

// The settings as they hold for one draw.
struct DrawState {
    std::array<std::int16_t, kSettings> values{};

    std::int16_t& operator[](Setting setting) { return values[std::size_t(setting)]; }
    int operator[](Setting setting) const { return values[std::size_t(setting)]; }
    bool operator==(const DrawState&) const = default;
};

struct RenderState {
    DrawState fixed;
    std::array<std::int16_t, kSettings> properties;  // -1 where the fixed value holds
    bool from_material = false;                      // whether any property is read

    RenderState() {
        properties.fill(-1);
        fixed[Setting::kSourceBlend] = fixed[Setting::kSourceAlphaBlend] = int(Blend::kOne);
        fixed[Setting::kCull] = int(Cull::kBack);
        fixed[Setting::kDepthTest] = int(Compare::kLessEqual);
        fixed[Setting::kDepthWrite] = 1;
        fixed[Setting::kColorMask] = 15;
        fixed[Setting::kStencilRead] = fixed[Setting::kStencilWrite] = 255;
        fixed[Setting::kStencilTest] = int(Compare::kAlways);
    }
};

}  // namespace engine
