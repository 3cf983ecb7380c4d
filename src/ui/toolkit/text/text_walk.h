// `TextWalk`: the one way through a text, which printing, measuring and the carets share. It reads
// tags, symbols and characters, moves the pen and begins new lines. For the engine's own files.
//
//     struct Counter : WidthWalk {
//         using WidthWalk::WidthWalk;
//         int lines = 1;
//         void meet(const TextPiece&) {}          // every piece, before anything else
//         void place(const TextPiece&, float) {}  // at the pen, which then advances so far
//         void end_line() { ++lines; }            // all but the last
//     };
//     Counter counter(settings, text);
//     walk(counter);
//
// There are no steps to fall back on: one that is missing or misspelt doesn't compile.
#pragma once

#include "ui/toolkit/text/bm_symbol.h"
#include "ui/toolkit/text/text_glyphs.h"
#include "ui/toolkit/text/text_markup.h"

namespace client {

struct TextPiece {
    enum Kind { kCharacter, kSymbol, kTag, kLineFeed, kControl };
    Kind kind;
    std::size_t index, end;
    char32_t ch;  // its first character
    const BMSymbol* symbol = nullptr;
};

class TextWalk {
public:
    // With `prepared`, a dynamic font has already been asked for the characters.
    TextWalk(const WDGTText& settings, WDGTText::Text text, bool prepared = false)
        : settings(settings), text(text), glyphs(glyphs_for(settings, text, prepared)) {
        markup.premultiply = settings.premultiply;
    }

    const WDGTText& settings;
    const WDGTText::Text text;
    const TextGlyphs glyphs;
    TextMarkup markup;
    float x = 0, y = 0;  // the pen; y counts downwards
    char32_t prev = 0;

    // A tag is applied by being read. Inlined, since every character goes this way.
    [[gnu::always_inline]] TextPiece read(std::size_t index) {
        const char32_t ch = engine::character_at(text, index);
        if (ch < U' ') {
            return {ch == U'\n' ? TextPiece::kLineFeed : TextPiece::kControl, index, index + 1, ch};
        }
        if (ch == U'[' && settings.encoding) {
            const std::size_t length = markup.apply(text, index);
            if (length != 0) return {TextPiece::kTag, index, index + length, ch};
        }
        if (const BMSymbol* symbol =
                settings.useSymbols ? settings.GetSymbol(text, index) : nullptr) {
            return {TextPiece::kSymbol, index, index + symbol->length(), ch, symbol};
        }
        return {TextPiece::kCharacter, index, index + engine::units_of(ch), ch};
    }

    // Of a character or symbol, without the spacing.
    float width_of(const TextPiece& piece) const {
        return piece.symbol ? piece.symbol->advance * settings.fontScale
                            : glyphs.width(piece.ch, prev, markup.bold);
    }

    float line_width() const { return x - settings.finalSpacingX; }

    struct Extent {
        float reach;  // this much must fit into the line
        float advance;
    };

    // Else a piece that is wider than the region gets a line of its own.
    bool stops_when_too_wide = true;
    bool stopped = false;  // by a step: the rest is left out

private:
    static TextGlyphs glyphs_for(const WDGTText& settings, WDGTText::Text text, bool prepared) {
        if (!prepared) settings.Prepare(text);
        return TextGlyphs(settings);
    }
};

// One more step, for those that go by the pieces' widths.
class WidthWalk : public TextWalk {
public:
    using TextWalk::TextWalk;

    // None for a piece that is skipped.
    std::optional<Extent> measure(const TextPiece& piece) const {
        const float width = width_of(piece);
        if (width == 0) return std::nullopt;
        return Extent{width + settings.finalSpacingX, width + settings.finalSpacingX};
    }
};

// Whether the width is more than the limit, once it is rounded.
inline bool exceeds(float width, float limit) {
    return width > limit && std::nearbyint(width) > limit;
}

// Leaves the pen behind the last piece.
template <typename Walker>
void walk(Walker& w) {
    const auto next_line = [&w] {
        w.end_line();
        w.x = 0;
        w.y += w.settings.finalLineHeight;
    };
    const auto region_width = float(w.settings.regionWidth);
    for (std::size_t index = 0; index < w.text.size() && !w.stopped;) {
        const TextPiece piece = w.read(index);
        index = piece.end;
        w.meet(piece);
        if (piece.kind == TextPiece::kLineFeed) {
            next_line();
            w.prev = 0;
        } else if (piece.kind == TextPiece::kControl) {
            w.prev = piece.ch;
        } else if (piece.kind != TextPiece::kTag) {
            const std::optional<TextWalk::Extent> extent = w.measure(piece);
            if (!extent) continue;
            if (exceeds(w.x + extent->reach, region_width)) {
                if (w.x == 0 && w.stops_when_too_wide) return;
                next_line();
            }
            w.place(piece, extent->advance);
            w.x += extent->advance;
            w.prev = piece.symbol ? 0 : piece.ch;
        }
    }
}

}  // namespace client
