// Reads a text that is one decimal number and nothing else, whatever the locale:
//
//     if (const auto speed = parse_number<float>("-1.5e3")) ...
//
// It takes what `std::from_chars` takes, which the phone's library has for whole numbers only: no
// blanks, no plus sign in front, no "0x"; for floats also "inf" and "nan". A number that the type
// can't hold, or that would become zero in it, is refused. Any thread may call.
#pragma once

#include <charconv>
#include <optional>
#include <string_view>

namespace engine {

template <typename Number>
std::optional<Number> parse_number(std::string_view text) {
    Number number{};
    const char* const end = text.data() + text.size();
    const auto [stop, error] = std::from_chars(text.data(), end, number);
    if (error != std::errc() || stop != end) return std::nullopt;
    return number;
}

template <>
std::optional<float> parse_number(std::string_view text);
template <>
std::optional<double> parse_number(std::string_view text);

}  // namespace engine
