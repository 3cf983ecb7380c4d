/*
 * Turns a style and a layout into quads that pair positions with texture coordinates.
 * `fill_sprite` picks the way by type; slices and tiles are built from one `Span` per axis, whose
 * product gives the quads, while radial fills cut the corners of whole quads. Flipping is done on
 * the texture coordinates beforehand, so the geometry steps needn't know of it, except where the
 * slices choose their border. Everything is appended to the caller's list, and nothing is kept
 * between calls.
 */
#include "ui/toolkit/sprites/sprite_fill.h"

#include <algorithm>
#include <cmath>
#include <numbers>
#include <utility>

namespace client {
namespace {

using engine::Vector2;
using engine::Vector4;
using AdvancedType = SpriteStyle::AdvancedType;
using FillDirection = SpriteStyle::FillDirection;
using Quads = std::vector<SpriteQuad>;

// Smaller amounts draw nothing, which also covers the negative ones that radial parts not yet
// reached come up with.
constexpr float kLeastAmount = 0.001f;

// A stretch of one axis, with the texture coordinates at its ends.
struct Span {
    float from, to, uv_from, uv_to;
    float tile = 0;  // the texture repeats after so long; 0: it is stretched
};

// Shows the tiles, the last one cut off, for as long as `visit` gives true.
template <typename Visit>
void each_tile(const Span& span, Visit visit) {
    if (span.tile == 0) return void(visit(span));
    // A span from 0 to 25 with a tile of 10 gives 0 to 10, 10 to 20 and 20 to 25; the last piece
    // shows the first half of the texture's stretch, so the pattern is cut and not squeezed.
    for (float at = span.from; at < span.to; at += span.tile) {
        Span piece{at, at + span.tile, span.uv_from, span.uv_to};
        if (piece.to > span.to) {
            piece.to = span.to;
            piece.uv_to = glm::mix(span.uv_from, span.uv_to, (span.to - at) / span.tile);
        }
        if (!visit(piece)) return;
    }
}

// Lays rows from the bottom up. At the quad limit the inner visit stops its row, and the next row,
// which can add nothing, ends the outer loop too.
void add(const Span& across, const Span& upward, Quads& quads) {
    each_tile(upward, [&](const Span& y) {
        const std::size_t before = quads.size();
        each_tile(across, [&](const Span& x) {
            if (quads.size() >= kMostSpriteQuads) return false;
            quads.push_back(
                quad_over({x.from, y.from, x.to, y.to}, {x.uv_from, y.uv_from, x.uv_to, y.uv_to}));
            return true;
        });
        return quads.size() > before;
    });
}

// The right half swaps its left and right texture coordinates, so the texture's right edge meets
// itself in the middle and its left edge lies on both outer sides.
void fill_mirrored(Vector4 area, Vector4 uvs, Quads& quads) {
    const float middle = (area.x + area.z) * 0.5f;
    quads.push_back(quad_over({area.x, area.y, middle, area.w}, uvs));
    quads.push_back(quad_over({middle, area.y, area.z, area.w}, {uvs.z, uvs.y, uvs.x, uvs.w}));
}

void fill_tiled(const SpriteStyle& style, const SpriteLayout& layout, Quads& quads) {
    // Written as a negation so that a tile size that isn't a number is turned away as well. The
    // tiles cover the whole area, border included, with the inner part of the texture.
    if (!(layout.tile.x >= 2 && layout.tile.y >= 2)) return;
    const Vector4 area = layout.area, uvs = flipped_uvs(layout.inner, style.flip);
    add({area.x, area.z, uvs.x, uvs.z, layout.tile.x},
        {area.y, area.w, uvs.y, uvs.w, layout.tile.y}, quads);
}

// One axis in its three slices.
std::array<Span, 3> slices(const SpriteStyle& style, const SpriteLayout& layout, int axis) {
    // In a `Vector4` of left, bottom, right and top, an axis finds its low end at its own index
    // and its high end two further on.
    const int low = axis, high = axis + 2;
    const Vector4 outer = flipped_uvs(layout.outer, style.flip);
    const Vector4 inner = flipped_uvs(layout.inner, style.flip);
    const bool flipped = flips(style.flip, axis);
    // A flipped sprite shows its right border on the left, so the widths change places with the
    // texture. For an area from 0 to 100 with borders 10 and 4, the cuts lie at 10 and 96, or
    // flipped at 4 and 90.
    const float begin = layout.area[low] + layout.border[flipped ? high : low];
    const float end = layout.area[high] - layout.border[flipped ? low : high];
    return {{{layout.area[low], begin, outer[low], inner[low]},
             {begin, end, inner[low], inner[high]},
             {end, layout.area[high], inner[high], outer[high]}}};
}

void fill_slices(const SpriteStyle& style, const SpriteLayout& layout, Quads& quads) {
    const auto columns = slices(style, layout, 0), rows = slices(style, layout, 1);
    // The middle entry here only fills its place: the centre takes its type from `row_types`.
    const AdvancedType column_types[]{style.left, style.center, style.right};
    const AdvancedType row_types[]{style.bottom, style.center, style.top};
    for (std::size_t x = 0; x < 3; ++x) {
        for (std::size_t y = 0; y < 3; ++y) {
            Span across = columns[x], upward = rows[y];
            if (x != 1 && y != 1) {
                // A corner belongs to two sides and shows only if both do. It is stretched even
                // between tiled sides.
                const bool corner_shows = column_types[x] != AdvancedType::Invisible &&
                                          row_types[y] != AdvancedType::Invisible;
                if (corner_shows) add(across, upward, quads);
                continue;
            }
            // The middle column holds the bottom, centre and top parts, the middle row the left
            // and right ones.
            const AdvancedType type = x == 1 ? row_types[y] : column_types[x];
            if (type == AdvancedType::Tiled) {
                // An edge repeats only along its length: the bottom one across, the left one
                // upward, the centre both ways. The floor of 1 keeps a zero size from meaning
                // "stretched" and a tiny one from giving a flood of quads.
                if (x == 1) across.tile = std::max(1.0f, layout.tile.x);
                if (y == 1) upward.tile = std::max(1.0f, layout.tile.y);
            } else if (type != AdvancedType::Sliced) {
                continue;
            }
            add(across, upward, quads);
        }
    }
}

// A sliced sprite is an advanced one that stretches every part.
SpriteStyle all_stretched(const SpriteStyle& style) {
    const bool hollow = style.center == AdvancedType::Invisible;
    // The sides keep their default, `Sliced`, whatever the style says about them.
    return {.flip = style.flip, .center = hollow ? AdvancedType::Invisible : AdvancedType::Sliced};
}

// Pulls a neighbour of corner `k` onto the ray that leaves `k` in that direction. While the ray
// hasn't reached the opposite corner, that one is pulled in too.
void cut(std::array<Vector2, 4>& p, Vector2 ray, bool invert, std::size_t k) {
    // From corner 0 without `invert`, at a quarter of the right angle, the ray leaves the square
    // at (1, 0.41). Corners 1 and 2 both move there, which leaves the triangle between the bottom
    // edge and the ray. At three quarters only corner 1 moves, to (0.41, 1).
    Vector2& opposite = p[(k + 2) % 4];
    Vector2& neighbour = p[(invert == (k % 2 == 1) ? k + 1 : k + 3) % 4];
    const Vector2 reach = glm::mix(p[k], opposite, ray / std::max(ray.x, ray.y));
    const int along = invert ? 1 : 0, across = 1 - along;
    if (ray[along] > ray[across]) opposite[across] = neighbour[across] = reach[across];
    neighbour[along] = reach[along];
}

// The part of the quad that a ray from corner `k` has swept by `amount` of a right angle.
void add_swept(SpriteQuad quad, float amount, bool invert, std::size_t k, Quads& quads) {
    if (amount < kLeastAmount) return;
    // Along the rectangle neighbouring corners are mirror images, so odd ones swap the sense. Thus
    // a given `invert` turns the same way round from whichever corner: counterclockwise when
    // false.
    if (k % 2 == 1) invert = !invert;
    if (invert || amount <= 0.999f) {
        // Callers pass more than 1 for a part that the ray has long left behind; it counts as
        // fully swept.
        const float share = std::min(amount, 1.0f);
        const float angle = (invert ? 1 - share : share) * std::numbers::pi_v<float> / 2;
        const Vector2 ray{std::cos(angle), std::sin(angle)};
        // The cut works in shares of the quad, so the same ray cuts the texture coordinates at the
        // matching points, flipped or not.
        cut(quad.positions, ray, invert, k);
        cut(quad.uvs, ray, invert, k);
    }
    quads.push_back(quad);
}

void fill_filled(const SpriteStyle& style, Vector4 area, Vector4 uvs, Quads& quads) {
    const float amount = style.amount;
    const bool invert = style.invert;
    // Also false for an amount that isn't a number, which then draws nothing.
    if (!(amount >= kLeastAmount)) return;
    if (amount >= 1) return quads.push_back(quad_over(area, uvs));

    // Left, bottom, right and top as shares of the whole.
    const auto part = [&](Vector4 shares) {
        // Shares of (0, 0, 0.5, 1) in an area of (10, 0, 50, 20) give (10, 0, 30, 20); the same
        // shares are taken of the texture.
        const auto of = [shares](Vector4 all) {
            return glm::mix(Vector4(all.x, all.y, all.x, all.y),
                            Vector4(all.z, all.w, all.z, all.w), shares);
        };
        return quad_over(of(area), of(uvs));
    };
    // An amount of 0.3 covers 0 to 0.3, or 0.7 to 1 when inverted.
    const float from = invert ? 1 - amount : 0, to = invert ? 1 : amount;
    switch (style.direction) {
        case FillDirection::Horizontal:
            return quads.push_back(part({from, 0, to, 1}));
        case FillDirection::Vertical:
            return quads.push_back(part({0, from, 1, to}));
        case FillDirection::Radial90:
            return add_swept(quad_over(area, uvs), amount, invert, 0, quads);
        case FillDirection::Radial180:
            for (std::size_t side = 0; side < 2; ++side) {
                // Both halves turn about the middle of the bottom edge, which is corner 3 of the
                // left half and corner 0 of the right. `before` is how many halves come earlier:
                // at 0.75 the left one gets 1.5 and is whole, the right one gets 0.5. The sweep
                // runs clockwise unless inverted, hence `!invert`.
                const float left = float(side) / 2, before = float(invert ? 1 - side : side);
                add_swept(part({left, 0, left + 0.5f, 1}), 2 * amount - before, !invert,
                          (side + 3) % 4, quads);
            }
            return;
        case FillDirection::Radial360:
            for (std::size_t corner = 0; corner < 4; ++corner) {
                // Quarters are numbered like a quad's corners, and `middle` is the corner of each
                // that touches the centre. Without `invert` the order is upper left, lower left,
                // lower right, upper right: at 0.6 they get 2.4, 1.4, 0.4 and -0.6, so two are
                // whole, one is cut and one is left out.
                const float left = corner < 2 ? 0 : 0.5f, bottom = corner % 3 == 0 ? 0 : 0.5f;
                const std::size_t middle = (corner + 2) % 4;
                const float before = float(invert ? middle : 3 - middle);
                add_swept(part({left, bottom, left + 0.5f, bottom + 0.5f}), 4 * amount - before,
                          invert, middle, quads);
            }
    }
}

}  // namespace

Vector4 flipped_uvs(const engine::Rect& outer, SpriteStyle::Flip flip) {
    // Swapping the ends of an axis turns the picture over while the positions stay as they are.
    Vector4 uvs{outer.x, outer.y, outer.x + outer.width, outer.y + outer.height};
    if (flips(flip, 0)) std::swap(uvs.x, uvs.z);
    if (flips(flip, 1)) std::swap(uvs.y, uvs.w);
    return uvs;
}

SpriteQuad quad_over(Vector4 area, Vector4 uvs) {
    const auto corners = [](Vector4 r) -> std::array<Vector2, 4> {
        return {{{r.x, r.y}, {r.x, r.w}, {r.z, r.w}, {r.z, r.y}}};
    };
    return {corners(area), corners(uvs)};
}

void fill_sprite(const SpriteStyle& style, const SpriteLayout& layout, Quads& quads) {
    using Type = SpriteStyle::Type;
    const Vector4 uvs = flipped_uvs(layout.outer, style.flip);
    switch (style.type) {
        case Type::Sliced:
        case Type::Advanced:
            // Without a border there is nothing to slice, so both types fall through to one
            // stretched quad.
            if (layout.border != Vector4(0)) {
                return fill_slices(style.type == Type::Sliced ? all_stretched(style) : style,
                                   layout, quads);
            }
            [[fallthrough]];
        case Type::Simple:
            return quads.push_back(quad_over(layout.area, uvs));
        case Type::Tiled:
            return fill_tiled(style, layout, quads);
        case Type::Filled:
            return fill_filled(style, layout.area, uvs, quads);
        case Type::MirroredSimple:
            return fill_mirrored(layout.area, uvs, quads);
    }
}

}  // namespace client
