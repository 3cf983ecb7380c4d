// `TextWalk`: the one way through a text, which printing, measuring and the carets share. It reads
// tags, symbols and characters, moves the pen and begins new lines. For the engine's own files.
//
//     struct Counter final : TextWalk {
//         using TextWalk::TextWalk;
//         int lines = 1;
//         void end_line() override { ++lines; }
//     };
//     Counter counter(settings, text);
//     walk(counter);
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
    TextWalk(const WDGTText& settings, WDGTText::Text text)
        : settings(settings), text(text), glyphs((settings.Prepare(text), settings)) {
        markup.premultiply = settings.premultiply;
    }

    const WDGTText& settings;
    const WDGTText::Text text;
    const TextGlyphs glyphs;
    TextMarkup markup;
    float x = 0, y = 0;  // the pen; y counts downwards
    char32_t prev = 0;

    // A tag is applied by being read.
    TextPiece read(std::size_t index) {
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

    // ---- The steps of `walk` ----

    // Else a piece that is wider than the region gets a line of its own.
    virtual bool stops_when_too_wide() const { return true; }

    struct Extent {
        float reach;  // this much must fit into the line
        float advance;
    };
    // None for a piece that is skipped.
    virtual std::optional<Extent> measure(const TextPiece& piece) {
        const float width = width_of(piece);
        if (width == 0) return std::nullopt;
        return Extent{width + settings.finalSpacingX, width + settings.finalSpacingX};
    }
    virtual void meet(const TextPiece&) {}  // every piece, before anything else is done for it
    virtual void place(const TextPiece&, float /*advance*/) {}  // at the pen
    virtual void end_line() {}                                  // all but the last
    virtual bool goes_on() const { return true; }

protected:
    ~TextWalk() = default;
};

// Whether the width is more than the limit, once it is rounded.
inline bool exceeds(float width, float limit) {
    return width > limit && std::nearbyint(width) > limit;
}

// Leaves the pen behind the last piece. The steps of a final class are called directly.
template <typename Walker>
void walk(Walker& w) {
    static_assert(std::is_final_v<Walker>);
    const auto next_line = [&w] {
        w.end_line();
        w.x = 0;
        w.y += w.settings.finalLineHeight;
    };
    const auto region_width = float(w.settings.regionWidth);
    for (std::size_t index = 0; index < w.text.size() && w.goes_on();) {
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
                if (w.x == 0 && w.stops_when_too_wide()) return;
                next_line();
            }
            w.place(piece, extent->advance);
            w.x += extent->advance;
            w.prev = piece.symbol ? 0 : piece.ch;
        }
    }
}

}  // namespace client
