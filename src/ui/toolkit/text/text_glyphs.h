// `TextGlyphs`: the widths and quads of the text engine's font, whichever of the three kinds it
// is, with all that doesn't depend on the character worked out once. For the engine's own files.
// Make one after `Prepare`: it holds until a dynamic font is asked for more.
#pragma once

#include <cmath>

#include "engine/graphics/fonts/font.h"
#include "engine/graphics/fonts/sdf_font_asset.h"
#include "ui/toolkit/text/bm_font.h"
#include "ui/toolkit/text/ui_label_sdf_ext.h"
#include "ui/toolkit/text/wdgt_text.h"

namespace client {

class TextGlyphs {
public:
    using GlyphInfo = WDGTText::GlyphInfo;

    explicit TextGlyphs(const WDGTText& settings);

    // Whether texture coordinates come in pixels.
    bool is_bitmap() const { return bitmap_ != nullptr; }

    // 0 for a character that the font lacks.
    float width(char32_t ch, char32_t prev, bool bold) const {
        if (sdf_) {
            const auto* glyph = sdf_->glyph(drawn_as(ch));
            if (!glyph) return 0;
            const float advance = sdf_advance(*glyph, ch, bold);
            return (kerned_ ? advance + std::ceil(sdf_kerning(ch, prev)) : advance) * scale_;
        }
        if (bitmap_) {
            const BMGlyph* glyph = bitmap_->GetGlyph(int(drawn_as(ch)));
            return glyph ? bitmap_advance(*glyph, ch, prev) * scale_ : 0;
        }
        const auto* glyph = engine::Font::glyph(dynamic_, ch);
        return glyph ? float(glyph->advance) * scale_ : 0;
    }

    // False for a character that the font lacks.
    bool quad(char32_t ch, char32_t prev, bool bold, GlyphInfo& out) const {
        return sdf_      ? sdf_quad(ch, prev, bold, out)
               : bitmap_ ? bitmap_quad(ch, prev, out)
                         : dynamic_quad(ch, out);
    }

private:
    float sdf_advance(const engine::SdfFontAsset::Glyph& glyph, char32_t ch, bool bold) const {
        float advance = glyph.x_advance * UILabelSDFExt::advanceCorrection;
        if (drawn_as(ch) == U' ') advance *= UILabelSDFExt::sdfSpaceMultiplier;
        advance *= widening_[bold];
        return ch == kThinSpace ? advance / 2 : advance;
    }
    float sdf_kerning(char32_t ch, char32_t prev) const {
        return kerned_ && prev != 0 ? sdf_->kerning(prev, drawn_as(ch)) : 0;
    }
    static float bitmap_advance(const BMGlyph& glyph, char32_t ch, char32_t prev) {
        return float(ch == kThinSpace ? glyph.advance >> 1 : glyph.advance) +
               float(glyph.GetKerning(int(prev)));
    }

    bool sdf_quad(char32_t ch, char32_t prev, bool bold, GlyphInfo& out) const;
    bool bitmap_quad(char32_t ch, char32_t prev, GlyphInfo& out) const;
    bool dynamic_quad(char32_t ch, GlyphInfo& out) const;

    const WDGTText& settings_;
    const engine::SdfFontAsset* sdf_ = nullptr;
    const BMFont* bitmap_ = nullptr;
    const engine::Font::Glyphs* dynamic_ = nullptr;

    // All but the first are of a distance-field font; the pairs are for plain and bold. The flag
    // comes last: compilers load several numbers at once, and one as tiny is slow to multiply.
    float scale_;
    float glyph_scale_ = 1;
    float widening_[2]{1, 1};
    float margin_[2]{0, 0};
    bool kerned_ = false;
};

}  // namespace client
