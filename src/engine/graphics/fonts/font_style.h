// `FontStyle`: the cuts in which a font renders its letters.
#pragma once

namespace engine {

enum class FontStyle { kNormal, kBold, kItalic, kBoldAndItalic };

constexpr bool is_bold(FontStyle style) { return (static_cast<int>(style) & 1) != 0; }
constexpr bool is_italic(FontStyle style) { return (static_cast<int>(style) & 2) != 0; }
constexpr FontStyle font_style(bool bold, bool italic) {
    return static_cast<FontStyle>((bold ? 1 : 0) | (italic ? 2 : 0));
}

}  // namespace engine
