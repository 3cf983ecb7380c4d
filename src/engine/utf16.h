// UTF-8 texts as the UTF-16 units that fonts and scripts count in. What isn't UTF-8 becomes U+FFFD.
#pragma once

#include <string>
#include <string_view>

namespace engine {

inline constexpr char32_t kNoCharacter = 0xfffd;

// The character that begins at `at`, which moves on behind it.
char32_t take_character(std::string_view text, std::size_t& at);

void append_utf16(std::u16string& units, std::string_view text);

}  // namespace engine
