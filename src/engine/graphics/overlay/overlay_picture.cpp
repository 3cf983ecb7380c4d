/*
 * Collects a frame's quads in clip space and its texts as UTF-16, and draws them as one mesh with
 * two sub-meshes. Boxes and lines become corners at once, while texts wait until `draw`, where
 * their letters are added behind the boxes in the same arrays. `add_quad` keeps corners, places
 * and colours equally long, which the other functions build on. The mesh, shader and materials are
 * made at the first draw and kept.
 */
#include "engine/graphics/overlay/overlay_picture.h"

#include <algorithm>
#include <cmath>

#include "engine/application/device.h"
#include "engine/color.h"
#include "engine/graphics/fonts/font.h"
#include "engine/graphics/graphics.h"
#include "engine/utf16.h"

namespace engine {
namespace {

// Corners arrive in clip space, so no camera matrix is needed. The texture is white until one is
// set: boxes show their bare tint, and letters use the same shader with the font's texture.
constexpr std::string_view kShader = R"(
shader "Engine/Overlay"
property _MainTex texture white
pass
cull off
depth_test always
depth_write off
blend source_alpha one_minus_source_alpha
both
    varying vec2 place;
    varying vec4 tint;
end
vertex
    void main() { place = uv.xy; tint = color; gl_Position = vec4(position.xy, 0.0, 1.0); }
end
fragment
    uniform sampler2D _MainTex;
    void main() { color_out = texture(_MainTex, place) * tint; }
end
)";

constexpr float kAscent = 0.9f, kLine = 1.2f;  // of a text's size

}  // namespace

void OverlayPicture::add_quad(const Vector2 (&corners)[4], Color color) {
    for (const Vector2 corner : corners) corners_.emplace_back(corner, 0);
    places_.resize(corners_.size());
    // Only the four new entries get this colour; earlier quads keep theirs.
    colors_.resize(corners_.size(), to_color32(color));
}

void OverlayPicture::add(const Rect& pixels, const Rect& uv, Color color) {
    // The y is negative as pixels count downwards: on a screen of 1000 by 500, pixel (250, 125)
    // becomes (-0.5, 0.5).
    const Vector2 unit(2 / float(Screen::width()), -2 / float(Screen::height()));
    const Vector2 a = Vector2(pixels.x, pixels.y) * unit + Vector2(-1, 1);
    const Vector2 b = a + Vector2(pixels.width, pixels.height) * unit;
    add_quad({{a.x, b.y}, a, {b.x, a.y}, b}, color);
    const Vector2 far(uv.x + uv.width, uv.y + uv.height);
    // In the order of the corners above: lower left, upper left, upper right, lower right.
    const Vector2 places[]{{uv.x, uv.y}, {uv.x, far.y}, far, {far.x, uv.y}};
    std::ranges::copy(places, places_.end() - 4);
}

void OverlayPicture::add_box(const Rect& area, Color color) { add(area, {}, color); }

void OverlayPicture::add_text(const Rect& area, std::string_view text, int size, Color color,
                              bool centred) {
    // Kept as offsets, since a later text may make `units_` move its memory.
    const std::size_t begin = units_.size();
    append_utf16(units_, text);
    texts_.push_back({area, begin, units_.size(), size, color, centred});
}

void OverlayPicture::add_line(const Font& font, const Text& text, std::u16string_view line,
                              float baseline) {
    const Font::Glyphs* const glyphs = font.glyphs(text.size, FontStyle::kNormal);
    const auto each_glyph = [&](auto use) {
        for (std::size_t at = 0; at < line.size();) {
            const char32_t character = character_at(line, at);
            // Steps by the character's units, so one that takes a surrogate pair is looked up
            // once. A character without a glyph is left out and takes no width.
            at += engine::units_of(character);
            if (const Font::Glyph* glyph = Font::glyph(glyphs, character)) use(*glyph);
        }
    };
    float pen = text.area.x;
    if (text.centred) {
        float width = 0;
        each_glyph([&](const Font::Glyph& glyph) { width += float(glyph.advance); });
        // Rounded so that letters stay on whole pixels: 61 in an area of 100 start at 20, not
        // 19.5.
        pen += std::round((text.area.width - width) / 2);
    }
    // A dark edge keeps it legible in front of anything.
    const float edge = float(std::max(1, text.size / 20));
    each_glyph([&](const Font::Glyph& glyph) {
        Rect place{pen + float(glyph.min_x), baseline - float(glyph.max_y),
                   float(glyph.max_x - glyph.min_x), float(glyph.max_y - glyph.min_y)};
        pen += float(glyph.advance);
        const Rect uv = font.uv(glyph);
        // The dark copy goes first, a little to the right and down, so that the letter itself
        // covers it.
        add({place.x + edge, place.y + edge, place.width, place.height}, uv,
            {0, 0, 0, 0.7f * text.color.a});
        add(place, uv, text.color);
    });
}

void OverlayPicture::add_letters(Font& font) {
    // Each request may move the glyphs of those before it.
    for (const Text& text : texts_) font.request(units_of(text), text.size);
    for (const Text& text : texts_) {
        std::u16string_view rest = units_of(text);
        // At size 20 the lines are 24 pixels apart, and the first baseline is 18 below the top.
        const float step = std::round(float(text.size) * kLine);
        const auto lines = std::ranges::count(rest, u'\n') + 1;
        float top = text.area.y;
        if (text.centred) top += std::round((text.area.height - step * float(lines)) / 2);
        for (bool more = true; more; top += step) {
            // Without a further line break `find` gives the largest number, and the minimum makes
            // that the end of the text.
            const std::size_t end = std::min(rest.find(u'\n'), rest.size());
            add_line(font, text, rest.substr(0, end), top + std::round(float(text.size) * kAscent));
            more = end < rest.size();
            if (more) rest.remove_prefix(end + 1);
        }
    }
}

void OverlayPicture::draw(Font* (*find_font)()) {
    // Counted before the letters are added, as this marks where the boxes end in the shared
    // arrays.
    const std::size_t boxes = corners_.size() / 4;
    Font* const font = find_font && !texts_.empty() ? find_font() : nullptr;
    if (font) add_letters(*font);
    const std::size_t all = corners_.size() / 4;
    // The indices follow one pattern for any quad, so they are kept between frames and only grow:
    // 12 of them cover two quads, and the next corner is 8.
    for (auto corner = std::int32_t(indices_.size() / 6 * 4); indices_.size() < all * 6;
         corner += 4) {
        for (const int next : {0, 1, 2, 0, 2, 3}) indices_.push_back(corner + next);
    }
    if (!shader_) shader_ = make<Shader>(ShaderDescription::parse(kShader));
    if (!boxes_) boxes_ = make<Material>(shader_.get());
    if (!letters_) letters_ = make<Material>(shader_.get());
    if (!mesh_) mesh_ = make<Mesh>();

    mesh_->set_positions(corners_);
    mesh_->set_coordinates(0, std::span<const Vector2>(places_));
    mesh_->set_colors(colors_);
    mesh_->set_sub_mesh_count(2);
    const std::span<const std::int32_t> indices(indices_);
    // With 3 boxes and 10 letters the first sub-mesh gets 18 indices and the second the 60 after
    // them.
    mesh_->set_triangles(0, indices.first(boxes * 6));
    mesh_->set_triangles(1, indices.subspan(boxes * 6, (all - boxes) * 6));
    Graphics::set_target(nullptr);
    if (boxes > 0) Graphics::draw_mesh(mesh_.get(), Matrix4x4(1), boxes_.get(), 0, 0);
    // There are more quads than boxes only if a font was found, so `font` isn't null here.
    if (all > boxes) {
        letters_->set_main_texture(font->texture());
        Graphics::draw_mesh(mesh_.get(), Matrix4x4(1), letters_.get(), 0, 1);
    }
    // Clearing keeps the memory for the next frame. Texts go too when there was no font, or they
    // would pile up.
    corners_.clear();
    places_.clear();
    colors_.clear();
    texts_.clear();
    units_.clear();
}

}  // namespace engine
