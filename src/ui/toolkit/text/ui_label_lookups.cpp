// What stands where in a label: characters, words, links, the caret and the selection.
// Indices count in its text, not in the wrapped one.

#include <algorithm>

#include "core/text/text.h"
#include "engine/application/input.h"
#include "engine/color.h"
#include "engine/scene/transform.h"
#include "ui/toolkit/text/ui_label.h"

namespace client {
namespace {

// Wrapping adds line feeds where no space can become one, as in Chinese, and drops spaces at the
// ends of lines. So a character has one index in the text, and another in the wrapped text.
class WrappedIndices {
public:
    // Walks both texts at once and notes for each wrapped unit where it stands in the source. "ab
    // cd" wrapped as "ab\ncd" gives 0 1 2 3 4 and 5 for the end. Two Chinese characters with a
    // feed added between them give 0 1 1 2, as that feed uses up nothing.
    WrappedIndices(std::string_view source, std::u16string_view wrapped) {
        const std::u16string text = to_utf16(source);
        if (text.empty()) wrapped = {};  // it is wrapped as one space
        std::size_t at = 0;
        const auto at_space = [&] { return at < text.size() && WDGTText::IsSpace(text[at]); };
        for (const char16_t unit : wrapped) {
            while (unit != u'\n' && at_space() && text[at] != unit) ++at;
            in_text_.push_back(int(at));
            if (at_space() || (at < text.size() && text[at] == unit)) ++at;
        }
        in_text_.push_back(int(at));
    }

    // Too large an index gives the end, and so does a negative one, which turns huge in the cast.
    // The end is always noted, so the list is never empty.
    int in_text(int index) const {
        return in_text_[std::min(std::size_t(index), in_text_.size() - 1)];
    }

    // Behind an added line feed, where the character is.
    int in_wrapped(int index) const {
        // The entries never decrease, as the search needs. Of equal ones the last is taken: in 0 1
        // 1 2, index 1 gives 2. A dropped space gives the unit before it.
        return int(std::ranges::upper_bound(in_text_, index) - in_text_.begin()) - 1;
    }

private:
    std::vector<int> in_text_;  // for each unit of the wrapped text, and for its end
};

}  // namespace

// Moves the positions by the same offset as `OnFill` moves the quads, so they match what is drawn,
// in the label's own space.
WDGTText::CharacterPositions UILabel::character_positions(bool precise) {
    if (!isValid() || processed_units().empty()) return {};
    const WDGTText engine = UpdateWDGTText();
    auto positions = precise ? engine.PrintExactCharacterPositions(mProcessedText)
                             : engine.PrintApproximateCharacterPositions(mProcessedText);
    const Vector3 offset(text_offset(), 0);
    for (Vector3& position : positions.verts) position += offset;
    return positions;
}

int UILabel::GetCharacterIndexAtPosition(Vector3 worldPos, bool precise) {
    return GetCharacterIndexAtPosition(Vector2(transform().point_to_local(worldPos)), precise);
}

int UILabel::GetCharacterIndexAtPosition(Vector2 localPos, bool precise) {
    // Comes before `WrappedIndices` is built, because it may wrap the text anew.
    const auto positions = character_positions(precise);
    const int index = precise ? WDGTText::GetExactCharacterIndex(positions, localPos)
                              : WDGTText::GetApproximateCharacterIndex(positions, localPos);
    return WrappedIndices(mText, mProcessedText).in_text(index);
}

// Moves the caret by looking for the stop nearest to a point one line up or down, or far to the
// side for Home and End. Other keys leave the index as it is.
int UILabel::GetCharacterIndex(int currentIndex, engine::Key key) {
    using engine::Key;
    if (!isValid()) return currentIndex;
    if (processed_units().empty()) return 0;
    const bool back = key == Key::kUp || key == Key::kHome;
    if (!back && key != Key::kDown && key != Key::kEnd) return currentIndex;

    const auto stops = character_positions(false);
    const WrappedIndices indices(mText, mProcessedText);
    const auto current = std::ranges::find(stops.indices, indices.in_wrapped(currentIndex));
    if (current != stops.indices.end()) {
        const float line = text_settings().fontScale * (float(mPrintedSize) + effectiveSpacingY());
        const Vector2 step =
            key == Key::kUp || key == Key::kDown ? Vector2(0, -line) : Vector2(1000, 0);
        const Vector2 point(stops.verts[std::size_t(current - stops.indices.begin())]);
        const int found =
            WDGTText::GetApproximateCharacterIndex(stops, point + (back ? -step : step));
        // Nothing new was found, as with Up on the first line or Home at the start of one: the
        // caret then goes to the start of the text, or to its end for Down and End.
        if (found != *current) return indices.in_text(found);
    }
    return back ? 0 : indices.in_text(int(mProcessedText.size()));
}

UILabel::Found UILabel::GetWordAtCharacterIndex(int index) const {
    const std::u16string text = to_utf16(mText);
    // A negative index becomes a huge one here and fails the check below.
    const auto at = static_cast<std::size_t>(index);
    if (at >= text.size()) return std::nullopt;
    // With no space or feed before it, npos + 1 wraps to 0, the start of the text. On a space the
    // start lies behind the end, and there is no word. Commas and full stops only end a word: in
    // "a.b", index 0 gives "a" but index 2 gives "a.b".
    const std::size_t start = text.find_last_of(u" \n", at) + 1;
    const std::size_t end = std::min(text.find_first_of(u" \n,.", at), text.size());
    if (end <= start) return std::nullopt;
    const std::u16string word = WDGTText::StripSymbols(text.substr(start, end - start));
    // A word that was nothing but tags counts as none.
    return word.empty() ? Found() : to_utf8(word);
}

UILabel::Found UILabel::GetUrlAtCharacterIndex(int index) const {
    constexpr std::u16string_view kOpen = u"[url=", kClose = u"[/url]";
    const std::u16string text = to_utf16(mText);
    const auto at = static_cast<std::size_t>(index);
    // A closing tag must still fit behind the index, and the cast above is only used once the
    // index is known not to be negative.
    if (index < 0 || at + kClose.size() >= text.size()) return std::nullopt;
    const std::size_t link = text.rfind(kOpen, at);
    if (link == text.npos) return std::nullopt;
    const std::size_t start = link + kOpen.size(), end = text.find(u']', start);
    // The link must not have closed before the index. In "[url=x]go[/url]!" index 8 gives "x", as
    // the closing tag begins at 9. With no closing tag the search gives npos, and the link still
    // counts.
    if (end == text.npos || text.find(kClose, end) < at) return std::nullopt;
    return to_utf8(text.substr(start, end - start));
}

void UILabel::PrintOverlay(int start, int end, UIGeometry* caret, UIGeometry* highlight,
                           Color caretColor, Color highlightColor) {
    WDGTText::CaretAndSelection quads;
    if (isValid()) {
        const WDGTText engine = UpdateWDGTText();
        // Built after `UpdateWDGTText`, which may have changed the wrapped text.
        const WrappedIndices indices(mText, mProcessedText);
        quads = engine.PrintCaretAndSelection(mProcessedText, indices.in_wrapped(start),
                                              indices.in_wrapped(end));
    }
    const Vector3 offset(text_offset(), 0);
    const auto fill = [&](UIGeometry* geometry, const std::vector<Vector3>& corners, Color color) {
        // Either geometry may be absent. One that is there is cleared even if there is nothing to
        // show, so an invalid label leaves no old caret behind.
        if (!geometry) return;
        geometry->Clear();
        color.a *= finalAlpha;
        const int count = static_cast<int>(corners.size());
        std::ranges::transform(corners, geometry->verts.Append(count),
                               [offset](Vector3 corner) { return corner + offset; });
        // All corners share the middle of the texture, so each quad has one even colour.
        std::fill_n(geometry->uvs.Append(count), count, Vector2(0.5f));
        std::fill_n(geometry->cols.Append(count), count, engine::to_color32(color));
    };
    fill(caret, quads.caret, caretColor);
    fill(highlight, quads.highlight, highlightColor);
}

}  // namespace client
