// Bytes as text: two lower-case hexadecimal digits for each.
#pragma once

#include <cstdint>
#include <span>
#include <string>

namespace native {

inline std::string hex_digits(std::span<const std::uint8_t> bytes) {
    constexpr char kDigits[] = "0123456789abcdef";
    std::string text;
    for (const std::uint8_t byte : bytes) text += {kDigits[byte >> 4], kDigits[byte & 15]};
    return text;
}

}  // namespace native
