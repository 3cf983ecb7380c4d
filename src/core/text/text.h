// Texts are UTF-8 throughout the client, but scripts, content and stored lengths count them in
// UTF-16 units: a character beyond U+FFFF is two of them, every other is one. These functions count
// and cut that way. A character is never cut in half; bytes that aren't UTF-8 go with the character
// before them.
#pragma once

#include <cstddef>
#include <string>
#include <string_view>

namespace client {

std::size_t utf16_length(std::string_view text);

// As many whole characters from the front as fit into `units`.
std::string_view utf16_first(std::string_view text, std::size_t units);

// The characters from unit `start` on, at most `units` of them; empty when the text ends before.
std::string_view utf16_part(std::string_view text, std::size_t start,
                            std::size_t units = std::string_view::npos);

// The units themselves, for what is defined by them. What isn't UTF-8 becomes U+FFFD.
std::u16string to_utf16(std::string_view text);
std::string to_utf8(std::u16string_view units);  // half a character becomes U+FFFD

// The text with U+FFFD in place of what isn't UTF-8.
std::string valid_utf8(std::string_view text);

// The first character of a text.
std::string_view first_character(std::string_view text);

// Without the ASCII white space around it, and with ASCII letters made small.
std::string_view trimmed(std::string_view text);
std::string in_lower_case(std::string_view text);

}  // namespace client
