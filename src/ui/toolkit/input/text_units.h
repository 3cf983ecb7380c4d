// Steps through UTF-16 text by whole characters, as a caret does. Positions count units.
#pragma once

#include <algorithm>
#include <string>
#include <string_view>

namespace client::text_units {

// The nearest position at or before this one that lies in the text and halves no character.
inline int whole(std::u16string_view text, int position) {
    const std::size_t at = std::size_t(std::clamp(position, 0, int(text.size())));
    return int(at) - (at > 0 && at < text.size() && (text[at] & 0xFC00) == 0xDC00);
}

inline int before(std::u16string_view text, int position) { return whole(text, position - 1); }

inline int after(std::u16string_view text, int position) {
    const int next = whole(text, position + 1);
    return next > position ? next : whole(text, position + 2);
}

// Empty for 0, and for a number that is no character.
inline std::u16string of(char32_t character) {
    if (character == 0 || character > 0x10FFFF || (character >> 11) == (0xD800 >> 11)) return {};
    if (character < 0x10000) return {char16_t(character)};
    return {char16_t(0xD800 + ((character - 0x10000) >> 10)),
            char16_t(0xDC00 + (character & 0x3FF))};
}

}  // namespace client::text_units
