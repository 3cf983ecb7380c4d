// What stands where in a label: characters, words, links, the caret and the selection.

#include <algorithm>

#include "core/text/text.h"
#include "engine/application/input.h"
#include "engine/color.h"
#include "engine/scene/transform.h"
#include "ui/toolkit/text/ui_label.h"

namespace client {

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
    const auto positions = character_positions(precise);
    return precise ? WDGTText::GetExactCharacterIndex(positions, localPos)
                   : WDGTText::GetApproximateCharacterIndex(positions, localPos);
}

int UILabel::GetCharacterIndex(int currentIndex, engine::Key key) {
    using engine::Key;
    if (!isValid()) return currentIndex;
    if (processed_units().empty()) return 0;
    const bool back = key == Key::kUp || key == Key::kHome;
    if (!back && key != Key::kDown && key != Key::kEnd) return currentIndex;

    const auto stops = character_positions(false);
    const auto current = std::ranges::find(stops.indices, currentIndex);
    if (current != stops.indices.end()) {
        const float line = text_settings().fontScale * (float(mPrintedSize) + effectiveSpacingY());
        const Vector2 step =
            key == Key::kUp || key == Key::kDown ? Vector2(0, -line) : Vector2(1000, 0);
        const Vector2 point(stops.verts[std::size_t(current - stops.indices.begin())]);
        const int found =
            WDGTText::GetApproximateCharacterIndex(stops, point + (back ? -step : step));
        if (found != currentIndex) return found;
    }
    return back ? 0 : static_cast<int>(mProcessedText.size());
}

UILabel::Found UILabel::GetWordAtCharacterIndex(int index) const {
    const std::u16string text = to_utf16(mText);
    const auto at = static_cast<std::size_t>(index);
    if (at >= text.size()) return std::nullopt;
    const std::size_t start = text.find_last_of(u" \n", at) + 1;
    const std::size_t end = std::min(text.find_first_of(u" \n,.", at), text.size());
    if (end <= start) return std::nullopt;
    const std::u16string word = WDGTText::StripSymbols(text.substr(start, end - start));
    return word.empty() ? Found() : to_utf8(word);
}

UILabel::Found UILabel::GetUrlAtCharacterIndex(int index) const {
    constexpr std::u16string_view kOpen = u"[url=", kClose = u"[/url]";
    const std::u16string text = to_utf16(mText);
    const auto at = static_cast<std::size_t>(index);
    if (index < 0 || at + kClose.size() >= text.size()) return std::nullopt;
    const std::size_t link = text.rfind(kOpen, at);
    if (link == text.npos) return std::nullopt;
    const std::size_t start = link + kOpen.size(), end = text.find(u']', start);
    if (end == text.npos || text.find(kClose, end) < at) return std::nullopt;
    return to_utf8(text.substr(start, end - start));
}

void UILabel::PrintOverlay(int start, int end, UIGeometry* caret, UIGeometry* highlight,
                           Color caretColor, Color highlightColor) {
    WDGTText::CaretAndSelection quads;
    if (isValid()) {
        const WDGTText engine = UpdateWDGTText();
        quads = engine.PrintCaretAndSelection(mProcessedText, start, end);
    }
    const Vector3 offset(text_offset(), 0);
    const auto fill = [&](UIGeometry* geometry, const std::vector<Vector3>& corners, Color color) {
        if (!geometry) return;
        geometry->Clear();
        color.a *= finalAlpha;
        const int count = static_cast<int>(corners.size());
        std::ranges::transform(corners, geometry->verts.Append(count),
                               [offset](Vector3 corner) { return corner + offset; });
        std::fill_n(geometry->uvs.Append(count), count, Vector2(0.5f));
        std::fill_n(geometry->cols.Append(count), count, engine::to_color32(color));
    };
    fill(caret, quads.caret, caretColor);
    fill(highlight, quads.highlight, highlightColor);
}

}  // namespace client
