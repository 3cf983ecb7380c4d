#include "core/text.h"

namespace client {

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

std::string_view first_character(std::string_view text) {
    std::size_t end = text.empty() ? 0 : 1;
    while (end < text.size() && continues(text[end])) ++end;
    return text.substr(0, end);
}

}  // namespace client
