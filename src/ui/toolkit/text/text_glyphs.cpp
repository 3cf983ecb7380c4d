/*
 * Computes the quad, texture coordinates and advance of one character for distance-field, bitmap
 * and dynamic fonts. The constructor settles which kind applies and the factors that the three
 * quad methods share. `WDGTText` offers the same for single queries, and supplies the settings:
 * its `Update` has to run first, since sizes, spacing and baseline come from there. Characters of
 * a dynamic font must be requested through `Prepare` before they are looked up.
 */
#include "ui/toolkit/text/text_glyphs.h"

#include <algorithm>

#include "ui/toolkit/text/ui_font.h"

namespace client {

using engine::Vector2;

TextGlyphs::TextGlyphs(const WDGTText& settings) : settings_(settings), scale_(settings.fontScale) {
    const UIFont* const font = settings.bitmapFont;
    if (!font) {
        // Undoes the division by the density in `Update`: a font size of 20 at a density of 0.5 is
        // rasterised at 40, then drawn at half of that.
        scale_ *= settings.pixelDensity;
        if (settings.dynamicFont) {
            dynamic_ = settings.dynamicFont->glyphs(settings.finalSize, settings.fontStyle);
        }
        return;
    }
    sdf_ = font->sdfFontAsset.get();
    if (!sdf_) {
        bitmap_ = font->bmFont().get();
        return;
    }
    kerned_ = font->enableKerning;
    // A font size of 32 over a point size of 64 and a table scale of 1 gives 0.5, or 0.05 when not
    // orthographic.
    glyph_scale_ = (settings.orthographic ? 1 : 0.1f) * float(settings.fontSize) /
                   sdf_->table().point_size * sdf_->table().scale;
    for (const bool bold : {false, true}) {
        // Bold counts here only if the shader thickens the glyph. An effect widens plain and bold
        // alike.
        const bool shader_bold = bold && settings.boldUseShader;
        if (shader_bold || settings.effectStyle != TextEffect::None) {
            widening_[bold] = UILabelSDFExt::effect_advance;
        }
        if (settings.padForEffect) {
            // With an asset padding of 10 and the effect `Outline`, the padding is 2 * 10 / 5 = 4
            // and the margin 5.
            margin_[bold] = 1 + settings.GetStylePadding(shader_bold, settings.effectStyle);
        }
    }
}

bool TextGlyphs::sdf_quad(char32_t ch, char32_t prev, bool bold, GlyphInfo& out) const {
    const auto* const g = sdf_->glyph(drawn_as(ch));
    if (!g) return false;
    const float kern = sdf_kerning(ch, prev), margin = margin_[bold], s = glyph_scale_;
    // Quad and texture both move by this: the glyph stays, and there is room for its shadow.
    const Vector2 e(settings_.effectArgs.x, -settings_.effectArgs.y);

    const float left = s * (e.x + g->x_offset + kern - margin) * g->scale;
    const float top = s * (e.y + g->y_offset + margin) * g->scale -
                      UILabelSDFExt::baselineCorrection * (s + s * s);
    // Here y grows upwards: `v0` is the lower left corner and `v1` the upper right. The margin
    // counts twice, once for each side.
    out.v0 = Vector2(left, top - s * (g->height + 2 * margin) * g->scale) * scale_;
    out.v1 = Vector2(left + s * (g->width + 2 * margin) * g->scale, top) * scale_;

    const float width = sdf_->table().atlas_width, height = sdf_->table().atlas_height;
    // The table counts rows from the top and the coordinates from the bottom. Without margin or
    // shadow, a glyph at y 10, 20 high, in an atlas of 100 spans 0.7 to 0.9.
    out.u0 = {(g->x - margin + e.x) / width, 1 - (g->y + g->height + margin - e.y) / height};
    out.u2 = {(g->x + g->width + margin + e.x) / width, 1 - (g->y - margin - e.y) / height};

    const float size =
        std::max(settings_.lblFontSize, 16.0f) * UILabelSDFExt::uv2ScaleCorrection * s;
    // The sign of the size carries boldness, and the channel, which counts from 1, is passed from
    // 0.
    out.uv0 = {float(g->channel - 1), bold ? -size : size};
    out.advance = (kern + sdf_advance(*g, ch, bold)) * scale_;
    out.channel = 15;
    out.fontChannel = g->channel - 1;
    return true;
}

bool TextGlyphs::bitmap_quad(char32_t ch, char32_t prev, GlyphInfo& out) const {
    const BMGlyph* const g = bitmap_->GetGlyph(int(drawn_as(ch)));
    if (!g) return false;
    const Vector2 size(g->width, g->height), place(g->x, g->y);
    // `offsetY` counts downwards, hence the minus. Kerning moves the quad here, and is in the
    // advance too, so that what follows moves along.
    const Vector2 corner(float(g->offsetX) + float(g->GetKerning(int(prev))), -float(g->offsetY));
    // Texture coordinates stay in pixels: a glyph of 10 by 12 at (8, 16) gets (8, 28) and (18,
    // 16).
    out = {Vector2(corner.x, corner.y - size.y) * scale_,
           Vector2(corner.x + size.x, corner.y) * scale_,
           {place.x, place.y + size.y},
           {place.x + size.x, place.y},
           Vector2(0),
           bitmap_advance(*g, ch, prev) * scale_,
           g->channel,
           g->fontChannel};
    return true;
}

bool TextGlyphs::dynamic_quad(char32_t ch, GlyphInfo& out) const {
    const auto* const g = engine::Font::glyph(dynamic_, ch);
    if (!g) return false;
    const engine::Rect uv = settings_.dynamicFont->uv(*g);
    out = {Vector2(float(g->min_x), float(g->max_y) - settings_.baseline) * scale_,
           Vector2(float(g->max_x), float(g->min_y) - settings_.baseline) * scale_,
           {uv.x, uv.y + uv.height},
           {uv.x + uv.width, uv.y},
           Vector2(0),
           float(g->advance) * scale_,
           0,
           0};
    return true;
}

// ---- What the text engine offers of this ----

void WDGTText::Update(bool request) {
    // In the default rounding mode a half goes to the even number: 25 at a density of 2 becomes
    // 12.
    finalSize = engine::number_cast<int>(std::nearbyint(float(fontSize) / pixelDensity));
    finalSpacingX = spacingX * fontScale;
    finalLineHeight = (float(fontSize) + spacingY) * fontScale;
    useSymbols =
        bitmapFont && encoding && symbolStyle != SymbolStyle::None && bitmapFont->hasSymbols();
    // Without a request, `baseline` keeps its last value.
    if (!dynamicFont || !request) return;

    Prepare(standardString);
    const auto* glyph = dynamicFont->glyph(standardChar, finalSize, fontStyle);
    // A standard character that is missing or has no height above zero says nothing about the
    // line, so "A" stands in.
    if (!glyph || glyph->max_y == 0) {
        Prepare(u"A");
        glyph = dynamicFont->glyph(U'A', finalSize, fontStyle);
    }
    baseline = 0;
    if (!glyph) return;
    // Centres the glyph in the line: at size 20, with a top of 15 and a bottom of -3, the room is
    // 2 and the baseline 16.
    const float room = float(finalSize - glyph->max_y + glyph->min_y);
    baseline = std::nearbyint(float(glyph->max_y) + room / 2);
}

void WDGTText::Prepare(Text text) const {
    if (dynamicFont) dynamicFont->request(text, finalSize, fontStyle);
}

float WDGTText::GetGlyphWidth(char32_t ch, char32_t prev, bool bold) const {
    // The factors are worked out anew for each call, so a loop over a text does better with one
    // `TextGlyphs` of its own.
    return TextGlyphs(*this).width(ch, prev, bold);
}

std::optional<WDGTText::GlyphInfo> WDGTText::GetGlyph(char32_t ch, char32_t prev, bool bold) const {
    GlyphInfo glyph;
    if (!TextGlyphs(*this).quad(ch, prev, bold, glyph)) return std::nullopt;
    return glyph;
}

const BMSymbol* WDGTText::GetSymbol(Text text, std::size_t index) const {
    return bitmapFont ? bitmapFont->MatchSymbol(text, index) : nullptr;
}

float WDGTText::GetStylePadding(bool bold, TextEffect effect) const {
    const auto* const asset = bitmapFont ? bitmapFont->sdfFontAsset.get() : nullptr;
    float padding = asset ? asset->table().padding : 0;
    switch (effect) {
        case TextEffect::Shadow:
        case TextEffect::Outline32:
        case TextEffect::OutlineAndShadow:
            padding /= 2;
            break;
        case TextEffect::Outline:
        case TextEffect::Outline8:
            padding /= 5;
            break;
        case TextEffect::Outline16:
            padding /= 3;
            break;
        default:
            padding = 0;
    }
    // Bold gets at least 1, even without an effect. An asset padding of 6 gives 6 for `Shadow`, 4
    // for `Outline16` and 2.4 for `Outline`.
    return 2 * (bold ? std::max(0.5f, padding) : padding);
}

}  // namespace client
