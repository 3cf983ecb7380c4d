// From a text to quads.

#include <algorithm>

#include "engine/color.h"
#include "ui/toolkit/better_list.h"
#include "ui/toolkit/text/text_walk.h"
#include "ui/toolkit/text/ui_font.h"

namespace client {
namespace {

using GlyphInfo = WDGTText::GlyphInfo;

constexpr float kSubScale = 0.75f;
// A printer takes the vector out and gives it back when it is destroyed, so a second printer alive
// meanwhile starts with an empty one.
std::vector<Color> spare_colors;  // room for the next text's, so that one asks for no memory
constexpr Vector2 kBoldOffsets[]{{-0.25f, 0}, {0.25f, 0}, {0, -0.25f}, {0, 0.25f}};

// A packed font's shader finds the glyph's channel by the one part that is above a half.
Color32 packed_color(Color32 color, int channel) {
    // The glyph's own part lands between 0.51 and 1, the others between 0 and 0.49: a full 255
    // gives 1 in its own channel and 0.49 elsewhere, so the colour survives at about half its
    // precision.
    const auto part = [channel](std::uint8_t value, int own) {
        return float(value) / 255 * 0.49f + (channel == own ? 0.51f : 0);
    };
    return engine::to_color32(
        {part(color.r, 4), part(color.g, 2), part(color.b, 1), part(color.a, 8)});
}

class Printer : public TextWalk {
public:
    // New quads go behind what the lists already hold. `first_` keeps that start for counting this
    // text's vertices, and must be declared before `line_`, which is initialized from it.
    Printer(const WDGTText& settings, WDGTText::Text text, const TextLists& out)
        : TextWalk(settings, text), out_(out), first_(out.verts.size), line_(first_) {
        markup.colors = std::exchange(spare_colors, {});
        // `follow_markup` reads the last colour, so there has to be one before the first tag;
        // white leaves the tint as it is.
        markup.colors.assign(1, {1, 1, 1, 1});
        if (glyphs.is_bitmap()) {
            const UIFont& font = *settings.bitmapFont;
            const Rect area = font.uvRect();
            // Glyph rects count pixels from the top, texture coordinates from the bottom, hence
            // the upper edge as origin and the negative scale. In a 256 by 512 texture that fills
            // the whole area, pixel (64, 128) becomes (0.25, 0.75).
            uv_origin_ = {area.x, area.y + area.height};
            uv_scale_ = {area.width / float(font.texWidth()),
                         -area.height / float(font.texHeight())};
        }
        // In this order, since `make_room` counts by the number of copies that `follow_markup`
        // decides on.
        follow_markup();
        make_room(0);
    }

    ~Printer() { spare_colors = std::move(markup.colors); }
    Printer(const Printer&) = delete;

    void meet(const TextPiece& piece) {
        if (piece.kind != TextPiece::kTag) return;
        follow_markup();
        make_room(piece.end);
    }

    std::optional<Extent> measure(const TextPiece& piece) {
        const float spacing = settings.finalSpacingX;
        if (piece.symbol) return Extent{width_of(piece), width_of(piece) + spacing};
        // The glyph stays in `glyph_` for `place`, so the two must be called in turn for the same
        // piece. A character the font can't give has no extent.
        if (!glyphs.quad(piece.ch, prev, markup.bold, glyph_)) return std::nullopt;
        const float advance = glyph_.advance + spacing;
        // Spacing narrows the first number but never widens it: an advance of 10 gives 10 and 12
        // with spacing 2, and 9 and 9 with spacing -1. Raised or lowered text moves the pen by
        // three quarters, here 9 instead of 12.
        return Extent{glyph_.advance + std::min(spacing, 0.0f),
                      markup.sub == TextMarkup::kOnLine ? advance : advance * kSubScale};
    }

    void place(const TextPiece& piece, float advance) {
        if (piece.symbol) return add_symbol(*piece.symbol);
        const bool barred = markup.underline || markup.strike;
        const bool space = WDGTText::IsSpace(piece.ch);
        if (space && !barred) return;
        add_glyph(space);
        if (barred) add_bar(piece.ch, advance);
    }

    void end_line() {
        settings.Align({out_.verts.begin() + line_, out_.verts.end()}, line_width());
        // Kept as an index, because the list may move its memory as it grows.
        line_ = out_.verts.size;
    }

private:
    // Everything about one quad. Its first two corners are at `v0.x`, the outer two at `v0.y`.
    struct Quad {
        Vector2 v0, v1, u0, u2;
        Color32 c0, c1;  // at `v0.y` and `v1.y`
        Vector2 uv2{0};
        Vector4 effect_color{0};
        Vector3 effect_args{0};
        float slant = 0;
    };

    void follow_markup() {
        const std::vector<Color>& colors = markup.colors;
        // A markup that ignores colour drops the tint's red, green and blue but still fades with
        // its alpha, so a faded text fades as a whole.
        Color color = markup.ignoreColor ? colors.back() : times(settings.tint, colors.back());
        color.a *= markup.alpha * (markup.ignoreColor ? settings.tint.a : 1);
        color_ = engine::to_color32(color);
        if (settings.gradient) {
            // Of four colours, two lie below the top two. With alphas 1 and 0.5 there, `alphas_`
            // holds 1 and 0.5, and the last one fades both ends of the gradient. The products are
            // kept between tags, so only a change in depth costs work.
            const std::size_t below = colors.size() > 2 ? colors.size() - 2 : 0;
            if (alphas_.size() > below) alphas_.resize(below);
            while (alphas_.size() < below) {
                alphas_.push_back((alphas_.empty() ? 1 : alphas_.back()) *
                                  colors[alphas_.size()].a);
            }
            if (below > 0) color.a *= alphas_.back();
            bottom_ = times(settings.gradientBottom, color);
            top_ = times(settings.gradientTop, color);
        }
        // Bold is made in one of two ways: the shader does it for a bitmap font that asks for
        // that, otherwise the quad is drawn four times, slightly apart.
        shader_bold_ = markup.bold && settings.boldUseShader && settings.bitmapFont;
        four_copies_ = markup.bold && !shader_bold_;
    }

    // For the text from there on, if it goes on as the markup is now.
    void make_room(std::size_t index) {
        // A quad has 4 vertices, bold copies make it 16, and a bar doubles that: ten units left in
        // bold underline ask for 320. This is a guess at the most the rest needs, and the next tag
        // makes a new one.
        const std::size_t each =
            (four_copies_ ? 16 : 4) * (markup.underline || markup.strike ? 2 : 1);
        const std::size_t printed = std::size_t(out_.verts.size - first_);
        const std::size_t whole = printed + (text.size() - index) * each;
        out_.reserve(first_ + int(std::min<std::size_t>(whole, TextLists::kTooMany)));
    }

    Color32 gradient_at(float height) const {
        const float size = float(settings.finalSize) * settings.pixelDensity;
        // A height of 0 gives the top colour and one font size below it the bottom colour. With
        // size 20 and scale 1, a height of -5 gives a share of 0.75.
        const float share = engine::clamp01((size + height / settings.fontScale) / size);
        return engine::to_color32(engine::mix(bottom_, top_, share));
    }

    Quad quad_of(const GlyphInfo& glyph) const {
        const Vector2 pen(x, -y);
        const Color& effect = settings.effectColor;
        Quad quad{glyph.v0 + pen,
                  glyph.v1 + pen,
                  glyph.u0,
                  glyph.u2,
                  color_,
                  color_,
                  glyph.uv0,
                  {effect.r, effect.g, effect.b, settings.effectArgs.w},
                  Vector3(settings.effectArgs)};
        if (glyphs.is_bitmap()) {
            // The whole part of u tells the shader the channel and whether to embolden: channel 2
            // in bold adds 25, so 0.25 becomes 25.25.
            const float shift = 10 * float(glyph.fontChannel) + (shader_bold_ ? 5.0f : 0);
            quad.u0 = uv_origin_ + uv_scale_ * glyph.u0 + Vector2(shift, 0);
            quad.u2 = uv_origin_ + uv_scale_ * glyph.u2 + Vector2(shift, 0);
        }
        if (settings.gradient) {
            // Taken from the glyph's own height, without the pen, so the gradient starts anew on
            // each line.
            quad.c0 = gradient_at(glyph.v0.y);
            quad.c1 = gradient_at(glyph.v1.y);
        }
        return quad;
    }

    void add_glyph(bool blank) {
        if (markup.sub != TextMarkup::kOnLine) {
            const float share = markup.sub == TextMarkup::kBelow ? -0.4f : 0.05f;
            const Vector2 shift(0, settings.fontScale * float(settings.fontSize) * share);
            // Changes the measured glyph itself, so this may run once per `measure`. With font
            // size 20 at scale 1, lowered text shifts by -8 and raised text by 1.
            glyph_.v0 = glyph_.v0 * kSubScale + shift;
            glyph_.v1 = glyph_.v1 * kSubScale + shift;
        }
        Quad quad = quad_of(glyph_);
        if (blank) quad.u0 = quad.u2 = Vector2(0);
        if (glyph_.channel != 0 && glyph_.channel != 15) {
            // This replaces a gradient as well, since the vertex colour has to carry the channel.
            // Channels 0 and 15 keep their colours.
            quad.c0 = quad.c1 = packed_color(color_, glyph_.channel);
        }
        // `add` moves the lower corners left and the upper ones right by this much: a quad 20 high
        // leans by 2 each way.
        if (markup.italic && !shader_bold_) quad.slant = 0.1f * (quad.v1.y - quad.v0.y);
        add_copies(quad);
    }

    // The middle column of a dash or an underscore, drawn out under or through the character.
    void add_bar(char32_t ch, float advance) {
        GlyphInfo dash;
        // With both set, the strike wins and no underline is drawn. A font without the character
        // leaves the bar out.
        if (!glyphs.quad(markup.strike ? U'-' : U'_', ch, markup.bold, dash)) return;
        Quad quad = quad_of(dash);
        quad.v0.x = x;
        quad.v1.x = x + advance;
        // One column stretched over the advance has no rounded ends, so the bars of neighbouring
        // characters join into one line.
        quad.u0.x = quad.u2.x = (quad.u0.x + quad.u2.x) / 2;
        if (settings.effectStyle == TextEffect::None) {
            quad.effect_color = {0, 0, 0, settings.effectArgs.w};
        }
        add_copies(quad);
    }

    void add_symbol(const BMSymbol& symbol) {
        const float scale = settings.fontScale;
        const float left = x + symbol.offsetX * scale, top = -(y + symbol.offsetY * scale);
        const Rect& uv = symbol.uvRect;
        const Color32 color = settings.symbolStyle == TextSymbolStyle::Colored
                                  ? color_
                                  : Color32{255, 255, 255, color_.a};
        // Goes straight to `add`, so bold doesn't multiply a symbol; its effect values stay zero.
        add({{left, top - symbol.height * scale},
             {left + symbol.width * scale, top},
             {uv.x, uv.y},
             {uv.x + uv.width, uv.y + uv.height},
             color,
             color});
    }

    void add_copies(const Quad& quad) {
        if (!four_copies_) return add(quad);
        for (const Vector2 offset : kBoldOffsets) add(quad, offset);
    }

    [[gnu::always_inline]] void add(const Quad& q, Vector2 offset = Vector2(0)) {
        const Vector2 v0 = q.v0 + offset, v1 = q.v1 + offset;
        // Lower left, upper left, upper right, lower right. The coordinates and colours below
        // follow the same order, and `justify` relies on the left corners coming first.
        append(out_.verts, {v0.x - q.slant, v0.y, 0}, {v0.x + q.slant, v1.y, 0},
               {v1.x + q.slant, v1.y, 0}, {v1.x - q.slant, v0.y, 0});
        append(out_.uvs, q.u0, {q.u0.x, q.u2.y}, q.u2, {q.u2.x, q.u0.y});
        append(out_.cols, q.c0, q.c1, q.c1, q.c0);
        if (out_.uv2s) std::fill_n(out_.uv2s->Append(4), 4, q.uv2);
        if (out_.effectColors) std::fill_n(out_.effectColors->Append(4), 4, q.effect_color);
        if (out_.effectArgs) std::fill_n(out_.effectArgs->Append(4), 4, q.effect_args);
        // Counts this text alone, not what the lists held before. `make_room` stops at the same
        // limit.
        stopped = out_.verts.size - first_ >= TextLists::kTooMany;
    }

    template <typename T>
    static void append(BetterList<T>& list, T a, T b, T c, T d) {
        T* const room = list.Append(4);
        room[0] = a, room[1] = b, room[2] = c, room[3] = d;
    }

    const TextLists& out_;
    const int first_;
    int line_;  // its first vertex
    Vector2 uv_origin_{0}, uv_scale_{1};
    GlyphInfo glyph_{};  // that was measured last
    Color32 color_;
    Color bottom_, top_;
    std::vector<float> alphas_;  // of the colours below the top two, each times those below it
    bool shader_bold_ = false, four_copies_ = false;
};

}  // namespace

void TextLists::reserve(int vertices) const {
    const auto reserve = [vertices](auto* list) {
        // Grows only, and passes over the lists that the caller left out.
        if (list && list->capacity() < vertices) list->AllocateMoreWithSize(vertices);
    };
    reserve(&verts), reserve(&uvs), reserve(&cols);
    reserve(uv2s), reserve(effectColors), reserve(effectArgs);
}

void WDGTText::Print(Text text, const TextLists& out) const {
    if (text.empty()) return;
    // In one request, so that neither pushes the other out of a full texture.
    if (dynamicFont && encoding && text.find(u'[') != text.npos) {
        // `add_bar` will ask for an underscore or a dash that the text itself may not contain.
        Prepare(std::u16string(text) + u"_-");
    }
    Printer printer(*this, text, out);
    walk(printer);
    printer.end_line();
}

}  // namespace client
