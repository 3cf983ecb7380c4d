#include "engine/number_text.h"

#include <locale.h>
#include <stdlib.h>

#include <cerrno>
#include <cmath>
#include <string>

namespace engine {
namespace {

// Leaves out what only the C library takes: blanks, a plus sign, hexadecimal.
bool starts_as_decimal(std::string_view text) {
    if (text.starts_with('-')) text.remove_prefix(1);
    if (text.starts_with("0x") || text.starts_with("0X")) return false;
    return text.find_first_of("0123456789.iInN") == 0;
}

template <typename Number>
std::optional<Number> parse_with(Number (*convert)(const char*, char**, locale_t),
                                 std::string_view text) {
    if (!starts_as_decimal(text)) return std::nullopt;
    static const locale_t plain = newlocale(LC_ALL_MASK, "C", nullptr);
    const std::string terminated(text);
    char* stop = nullptr;
    errno = 0;
    const Number number = convert(terminated.c_str(), &stop, plain);
    if (stop != terminated.c_str() + terminated.size()) return std::nullopt;
    // The error is also set for the smallest numbers, which only lose digits.
    if (errno == ERANGE && (number == 0 || std::isinf(number))) return std::nullopt;
    return number;
}

}  // namespace

template <>
std::optional<float> parse_number(std::string_view text) {
    return parse_with(strtof_l, text);
}

template <>
std::optional<double> parse_number(std::string_view text) {
    return parse_with(strtod_l, text);
}

}  // namespace engine
