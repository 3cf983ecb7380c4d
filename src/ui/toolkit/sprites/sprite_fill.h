// The ways to lay one part of a texture over a rectangle: stretched, in nine slices, in tiles, cut
// off or mirrored. Plain geometry, which `UIBasicSprite` turns into a widget's vertices.
#pragma once

#include <array>
#include <cstddef>
#include <vector>

#include "engine/math.h"

namespace client {

struct SpriteStyle {
    enum class Type { Simple, Sliced, Tiled, Filled, Advanced, MirroredSimple };
    enum class FillDirection { Horizontal, Vertical, Radial90, Radial180, Radial360 };
    enum class AdvancedType { Invisible, Sliced, Tiled };
    enum class Flip { Nothing, Horizontally, Vertically, Both };

    Type type = Type::Simple;
    Flip flip = Flip::Nothing;

    // Of a filled sprite.
    FillDirection direction = FillDirection::Radial360;
    float amount = 1;
    bool invert = false;

    // Of an advanced one; an invisible centre counts for a sliced one too.
    AdvancedType center = AdvancedType::Sliced;
    AdvancedType left = AdvancedType::Sliced, right = AdvancedType::Sliced;
    AdvancedType bottom = AdvancedType::Sliced, top = AdvancedType::Sliced;
};

// Whether it is turned over along x (0) or y (1).
constexpr bool flips(SpriteStyle::Flip flip, int axis) {
    using Flip = SpriteStyle::Flip;
    return flip == Flip::Both || flip == (axis == 0 ? Flip::Horizontally : Flip::Vertically);
}

// What is laid where. Four numbers are left, bottom, right and top.
struct SpriteLayout {
    engine::Vector4 area{0};    // in widget units
    engine::Vector4 border{0};  // likewise
    engine::Rect outer, inner;  // with and without the border, in texture coordinates
    engine::Vector2 tile{0};    // the inner part's own size in widget units
};

// Corners go round from the lower left, upward first.
struct SpriteQuad {
    std::array<engine::Vector2, 4> positions, uvs;
};

// Tiling stops at so many quads: more than a draw call takes.
inline constexpr std::size_t kMostSpriteQuads = 65000 / 4;

// The texture coordinates of the area's left, bottom, right and top.
engine::Vector4 flipped_uvs(const engine::Rect& outer, SpriteStyle::Flip flip);

SpriteQuad quad_over(engine::Vector4 area, engine::Vector4 uvs);

// Appends. A type that has no name gives nothing.
void fill_sprite(const SpriteStyle& style, const SpriteLayout& layout,
                 std::vector<SpriteQuad>& quads);

}  // namespace client
