#include "core/text/text.h"

#include "engine/utf16.h"

namespace client {

using engine::kNoCharacter;

namespace {

bool continues(char byte) { return (byte & 0xc0) == 0x80; }

std::size_t units_of(char lead) { return (lead & 0xf8) == 0xf0 ? 2 : 1; }

}  // namespace

std::size_t utf16_length(std::string_view text) {
    std::size_t units = 0;
    for (const char byte : text) {
        units += continues(byte) ? 0 : units_of(byte);
    }
    return units;
}

std::string_view utf16_first(std::string_view text, std::size_t units) {
    if (text.size() <= units) return text;  // no character has more units than bytes
    for (std::size_t i = 0; i < text.size(); ++i) {
        if (continues(text[i])) continue;
        const std::size_t needed = units_of(text[i]);
        if (needed > units) return text.substr(0, i);
        units -= needed;
    }
    return text;
}

std::string_view utf16_part(std::string_view text, std::size_t start, std::size_t units) {
    return utf16_first(text.substr(utf16_first(text, start).size()), units);
}

std::u16string to_utf16(std::string_view text) {
    std::u16string units;
    units.reserve(text.size());
    engine::append_utf16(units, text);
    return units;
}

std::string to_utf8(std::u16string_view units) {
    std::string text;
    text.reserve(units.size());
    for (std::size_t i = 0; i < units.size(); ++i) {
        char32_t character = units[i];
        if ((character & 0xf800) == 0xd800) {
            const bool whole =
                character < 0xdc00 && i + 1 < units.size() && (units[i + 1] & 0xfc00) == 0xdc00;
            character = whole ? (character - 0xd7c0) << 10 | (units[++i] & 0x3ff) : kNoCharacter;
        }
        const int following = (character >= 0x80) + (character >= 0x800) + (character > 0xffff);
        constexpr char32_t kLeads[]{0, 0xc0, 0xe0, 0xf0};
        text += static_cast<char>(kLeads[following] | character >> 6 * following);
        for (int n = following - 1; n >= 0; --n) {
            text += static_cast<char>(0x80 | (character >> 6 * n & 0x3f));
        }
    }
    return text;
}

std::string valid_utf8(std::string_view text) {
    std::string valid;
    valid.reserve(text.size());
    for (std::size_t i = 0; i < text.size();) {
        const std::size_t start = i;
        const bool is_valid = engine::take_character(text, i) != kNoCharacter;
        valid += is_valid ? text.substr(start, i - start) : "\uFFFD";
    }
    return valid;
}

std::string_view first_character(std::string_view text) {
    std::size_t end = text.empty() ? 0 : 1;
    while (end < text.size() && continues(text[end])) ++end;
    return text.substr(0, end);
}

std::string_view trimmed(std::string_view text) {
    constexpr std::string_view kBlanks = " \t\r\n\v\f";
    const std::size_t start = text.find_first_not_of(kBlanks);
    if (start == text.npos) return {};
    return text.substr(start, text.find_last_not_of(kBlanks) + 1 - start);
}

std::string in_lower_case(std::string_view text) {
    std::string small(text);
    for (char& c : small) {
        if (c >= 'A' && c <= 'Z') c = static_cast<char>(c - 'A' + 'a');
    }
    return small;
}

}  // namespace client
