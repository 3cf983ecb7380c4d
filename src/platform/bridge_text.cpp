#include "platform/bridge_text.h"

#include <cmath>
#include <cstdint>
#include <type_traits>

#include "core/text/text.h"
#include "engine/number_text.h"

namespace client {
namespace {

std::string in_quotes(std::string_view text) {
    static constexpr std::string_view kShort = "\"\\\n\r\t\f\b", kLetters = "\"\\nrtfb";
    static constexpr char kDigits[] = "0123456789ABCDEF";
    std::string out = "\"";
    for (const char16_t unit : to_utf16(text)) {
        const std::size_t place = unit < 0x80 ? kShort.find(static_cast<char>(unit)) : kShort.npos;
        if (place != kShort.npos) {
            out += {'\\', kLetters[place]};
        } else if (unit >= ' ' && unit <= '~') {
            out += static_cast<char>(unit);
        } else {
            out += "\\u";
            for (int shift = 12; shift >= 0; shift -= 4) out += kDigits[unit >> shift & 15];
        }
    }
    return out + '"';
}

std::string number(double value) {
    std::string text = format("{0}", value);
    if (text.find_first_of(".E") == std::string::npos) text += ".0";
    return text;
}

std::string json_value(const FormatArg& value) {
    return std::visit(
        [&]<typename T>(const T& held) -> std::string {
            if constexpr (std::is_same_v<T, std::monostate>) {
                return "null";
            } else if constexpr (std::is_floating_point_v<T>) {
                return number(held);
            } else {
                return in_quotes(format("{0}", value));
            }
        },
        value.value());
}

std::optional<bool> read(std::string_view text, bool) {
    const std::string word = in_lower_case(text);
    if (word == "true") return true;
    if (word == "false") return false;
    return std::nullopt;
}

template <typename Number>
std::optional<Number> read(std::string_view text, Number) {
    if (text.starts_with('+')) {
        text.remove_prefix(1);
        if (text.starts_with('-')) return std::nullopt;
    }
    const auto value = engine::parse_number<Number>(text);
    if constexpr (std::is_floating_point_v<Number>) {
        if (value && !std::isfinite(*value)) return std::nullopt;  // also their names
    }
    return value;
}

}  // namespace

std::string compact_json(std::initializer_list<std::pair<std::string_view, FormatArg>> members) {
    std::string out = "{";
    for (const auto& [name, value] : members) {
        if (out.size() > 1) out += ',';
        out += in_quotes(name) + ':' + json_value(value);
    }
    return out + '}';
}

template <typename T>
T read_answer(std::string_view key, const std::optional<std::string>& answer) {
    if (!answer) throw AnswerError(format("{0}: the host has no answer", key));
    const std::optional<T> value = read(trimmed(*answer), T());
    if (!value) throw AnswerError(format("{0}: the host's answer is malformed", key));
    return *value;
}

template bool read_answer(std::string_view, const std::optional<std::string>&);
template std::int32_t read_answer(std::string_view, const std::optional<std::string>&);
template std::int64_t read_answer(std::string_view, const std::optional<std::string>&);
template float read_answer(std::string_view, const std::optional<std::string>&);

std::optional<std::int32_t> read_whole_number(std::string_view text) {
    return read(trimmed(text), std::int32_t());
}

std::string length_only(std::string_view text) {
    return format("({0} characters)", utf16_length(text));
}

}  // namespace client
