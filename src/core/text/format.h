// Composite formatting, the way every message of the client is written:
//
//     format("{0} of {1:N2}", "half", 0.5)        half of 0.50
//
// An item is `{index[,width][:form]}`; a negative width pads on the right, `{{` and `}}` stand for
// one brace. Forms: N, F and D with an optional count of digits, and X. Flags print as "True" and
// "False", a missing text prints nothing. A text that is to be kept as it is never goes through
// here: without arguments, callers pass it on unformatted.
//
// A format that doesn't fit its arguments throws `FormatError`. Any thread.
#pragma once

#include <concepts>
#include <cstdint>
#include <initializer_list>
#include <span>
#include <stdexcept>
#include <string>
#include <string_view>
#include <type_traits>
#include <variant>

namespace client {

struct FormatError : std::runtime_error {
    using std::runtime_error::runtime_error;
};

// One value to be printed. Texts are referred to, not copied: an argument lives as long as the
// call that it is passed to.
class FormatArg {
public:
    FormatArg(std::nullptr_t) {}
    FormatArg(bool flag) : value_(flag) {}
    FormatArg(float number) : value_(number) {}
    FormatArg(double number) : value_(number) {}
    FormatArg(const char* text) {
        if (text) value_ = std::string_view(text);
    }
    FormatArg(std::string_view text) : value_(text) {}
    FormatArg(const std::string& text) : value_(std::string_view(text)) {}
    template <std::integral Number>
    FormatArg(Number number) {
        if constexpr (std::is_signed_v<Number>) {
            value_ = static_cast<std::int64_t>(number);
        } else {
            value_ = static_cast<std::uint64_t>(number);
        }
    }
    template <typename Enum>
    requires std::is_enum_v<Enum> FormatArg(Enum value)
        : FormatArg(static_cast<std::underlying_type_t<Enum>>(value)) {}

    using Value = std::variant<std::monostate, bool, std::int64_t, std::uint64_t, float, double,
                               std::string_view>;
    const Value& value() const { return value_; }

private:
    Value value_;
};

std::string format_args(std::string_view text, std::span<const FormatArg> args);

// An object, so that no argument can lead the compiler to `std::format` instead.
inline constexpr auto format = [](std::string_view text, const auto&... args) -> std::string {
    const std::initializer_list<FormatArg> list{FormatArg(args)...};
    return format_args(text, {list.begin(), list.size()});
};

}  // namespace client
