/*
 * Decodes UTF-8 a character at a time and appends it to a UTF-16 string, with U+FFFD for bytes
 * that form no character.
 */
#include "engine/utf16.h"

namespace engine {

char32_t take_character(std::string_view text, std::size_t& at) {
    const auto lead = static_cast<unsigned char>(text[at++]);
    if (lead < 0x80) return lead;
    const std::size_t following = lead >= 0xf0 ? 3 : lead >= 0xe0 ? 2 : lead >= 0xc0 ? 1 : 0;
    char32_t character = lead & (0x3f >> following);
    std::size_t found = 0;
    // Stops before the first byte that continues nothing, so a broken sequence swallows no
    // character after it.
    for (; found < following && at < text.size() && (text[at] & 0xc0) == 0x80; ++found) {
        character = character << 6 | (text[at++] & 0x3f);
    }
    return following == 0 || found < following || character > 0x10ffff ? kNoCharacter : character;
}

void append_utf16(std::u16string& units, std::string_view text) {
    std::size_t end = units.size();
    units.resize(end + text.size());  // no character has more units than bytes
    for (std::size_t i = 0; i < text.size();) {
        char32_t character = take_character(text, i);
        if (character > 0xffff) {
            // 0xd7c0 is 0xd800 less 0x10000 >> 10. U+1F600 becomes 0xd83d, then 0xde00.
            units[end++] = static_cast<char16_t>(0xd7c0 + (character >> 10));
            character = 0xdc00 | (character & 0x3ff);
        }
        units[end++] = static_cast<char16_t>(character);
    }
    units.resize(end);
}

}  // namespace engine
