// Breaking a text into lines.

#include <algorithm>

#include "core/text/text.h"
#include "ui/toolkit/text/text_walk.h"

namespace client {
namespace {

constexpr char32_t kFirstEastern = 0x3000;

// Words go into the result once they are known to fit; until then they may move to the next line.
class Wrapper : WidthWalk {
public:
    Wrapper(const WDGTText& settings, WDGTText::Text text, int maxLineCount, bool keepCharCount,
            bool wrapColors)
        : WidthWalk(settings, text), maxLineCount_(maxLineCount), keepCharCount_(keepCharCount) {
        result.reserve(text.size());
        if (wrapColors) markup.colors.push_back(settings.tint);
        // Saved after the tint is pushed; otherwise going back to a word's start would lose it.
        markup_at_start_ = markup;
    }

    std::u16string result;

    bool run() {
        while (offset_ < text.size() && step()) {
        }
        // The last word has no space behind it to bring it into the result.
        take_up_to(offset_);
        if (!markup.colors.empty()) result += u"[-]";
        return fits_ &&
               (offset_ == text.size() || lineCount_ <= std::min(settings.maxLines, maxLineCount_));
    }

private:
    bool on_last_line() const { return lineCount_ == maxLineCount_; }

    void take_up_to(std::size_t end) {
        if (start_ < end) result += text.substr(start_, end - start_);
        start_ = std::max(start_, end);
        // Without a tag since the last time, the saved markup still holds, which spares copying
        // its colours for every word.
        if (std::exchange(tags_since_start_, false)) markup_at_start_ = markup;
    }

    // False when the lines are used up.
    bool step() {
        const TextPiece piece = read(offset_);
        // Stays set for the rest of the text, Latin words included.
        eastern_ |= piece.ch >= kFirstEastern;
        if (piece.kind == TextPiece::kLineFeed) {
            if (on_last_line()) return false;
            take_up_to(offset_ = piece.end);
            begin_line();
            return true;
        }
        tags_since_start_ |= piece.kind == TextPiece::kTag;
        const std::optional<Extent> extent =
            piece.kind == TextPiece::kTag ? std::nullopt : measure(piece);
        // Tags and characters without a glyph take no width; they wait with the word they stand
        // in.
        if (!extent) {
            offset_ = piece.end;
            return true;
        }
        x += extent->advance;
        // Less than about half a unit too much is let through: with width 100, 100.4 still fits
        // and 100.6 doesn't.
        const bool overflows = x > width_ && std::nearbyint(width_ - x) < 0;
        const bool space = WDGTText::IsSpace(piece.ch);

        if (start_ < offset_ && (keepCharCount_ || (space && !eastern_))) {
            const bool dropped = on_last_line() && x >= width_ && (space || piece.ch < U' ');
            // An overflowing letter stays out, as it belongs to the next line. An overflowing
            // space goes in, for `end_line` to turn into the break.
            take_up_to(dropped || (overflows && !space) ? offset_ : piece.end);
            if (dropped) start_ = piece.end;
            lineEmpty_ = false;
        }
        if (!overflows) {
            offset_ = piece.end;
            prev = piece.symbol ? 0 : piece.ch;
        } else if (lineEmpty_ || on_last_line()) {
            return break_before(piece, extent->advance);
        } else {
            // Reads the waiting word again on the next line. With room for five, "aaa bbb"
            // overflows at the second b, and the pen returns to the first. The markup has to go
            // back before `end_line`, which writes its colours into the new line.
            offset_ = start_;
            markup = markup_at_start_;
            end_line();
        }
        return true;
    }

    bool break_before(const TextPiece& piece, float advance) {
        const bool space = WDGTText::IsSpace(piece.ch);
        take_up_to(offset_);
        // A word cut in two still gets into the result, but the text is reported as not fitting.
        if (!space && !eastern_) fits_ = false;
        if (!markup.colors.empty()) result += u"[-]";
        if (on_last_line()) {
            // One past the limit, so that `run` sees that text was left over.
            ++lineCount_;
            return false;
        }
        end_line();
        offset_ = piece.end;
        // The space is used up by the break. Any other character opens the new line, with its
        // width already counted, and waits there for the rest of its word.
        if (space) {
            start_ = piece.end;
        } else {
            x = advance;
        }
        return true;
    }

    void end_line() {
        // With `keepCharCount_`, the newline takes the space's place, so offsets into the text
        // stay the same.
        keepCharCount_ ? WDGTText::ReplaceSpaceWithNewline(result) : WDGTText::EndLine(result);
        begin_line();
    }

    void begin_line() {
        if (!markup.colors.empty()) {
            // The closing tags belong in front of the newline: with one colour, "ab" and a newline
            // become "ab[-]", the newline, then the colour's tag again. The colours reopen from
            // the bottom up, so that later closing tags still match.
            const bool fed = result.ends_with(u'\n');
            if (fed) result.pop_back();
            for (std::size_t i = 0; i < markup.colors.size(); ++i) result += u"[-]";
            if (fed) result += u'\n';
            for (const engine::Color& color : markup.colors) {
                result += to_utf16("[" + WDGTText::EncodeColor(color) + "]");
            }
        }
        ++lineCount_;
        lineEmpty_ = true;
        x = 0;
        prev = 0;
    }

    const int maxLineCount_;
    const bool keepCharCount_;
    const float width_ = float(settings.regionWidth);
    std::size_t start_ = 0, offset_ = 0;  // what lies between them isn't in the result yet
    TextMarkup markup_at_start_;
    bool tags_since_start_ = false;
    int lineCount_ = 1;
    bool lineEmpty_ = true, fits_ = true;
    bool eastern_ = false;  // from here on, lines end between any two characters
};

}  // namespace

bool WDGTText::WrapText(Text text, std::u16string& finalText, bool keepCharCount,
                        bool wrapLineColors) const {
    const auto lines = float(maxLines > 0 ? std::min(maxLines, kUnlimited) : kUnlimited);
    // The small addition makes up for a region just short of a whole line: 60 over 20.02 is 2.997
    // and counts as 3.
    const float maxLineCount =
        std::floor(std::min(lines, float(regionHeight) / finalLineHeight) + 0.01f);
    // Written as a negation so that a line height that is not a number is refused too.
    if (regionWidth < 1 || regionHeight < 1 || !(finalLineHeight >= 1) || maxLineCount < 1) {
        finalText.clear();
        return false;
    }
    Wrapper wrapper(*this, text.empty() ? u" " : text, int(maxLineCount), keepCharCount,
                    wrapLineColors && encoding);
    const bool fits = wrapper.run();
    finalText = std::move(wrapper.result);
    return fits;
}

void WDGTText::EndLine(std::u16string& text) {
    if (!text.empty() && IsSpace(text.back())) text.pop_back();
    text += u'\n';
}

void WDGTText::ReplaceSpaceWithNewline(std::u16string& text) {
    if (!text.empty() && IsSpace(text.back())) text.back() = u'\n';
}

}  // namespace client
