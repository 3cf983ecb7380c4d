#include "core/text/format.h"

#include <algorithm>
#include <charconv>
#include <cmath>
#include <optional>

#include "core/text/text.h"

namespace client {

namespace {

constexpr int kMaxWidth = 1'000'000;
constexpr int kMaxDigits = 99;

// A number as people write it: 0.d1d2d3... times ten to the power of `point`, without needless
// zeros at either end. Rounding happens here, so 0.125 with two digits becomes 0.13.
struct Decimal {
    bool negative = false;
    std::string digits;
    int point = 0;

    template <typename Float>
    static Decimal of(Float value) {
        char text[64];
        const char* const end =
            std::to_chars(text, text + sizeof text, value, std::chars_format::scientific).ptr;
        Decimal out;
        const char* at = text;
        if (*at == '-') {
            out.negative = true;
            ++at;
        }
        for (; *at != 'e'; ++at) {
            if (*at != '.') out.digits += *at;
        }
        at += at[1] == '+' ? 2 : 1;
        std::from_chars(at, end, out.point);
        ++out.point;
        out.tidy();
        return out;
    }

    void tidy() {
        const std::size_t last = digits.find_last_not_of('0');
        digits.resize(last == std::string::npos ? 0 : last + 1);
        if (digits.empty()) {
            negative = false;
            point = 0;
        }
    }

    void round(int fraction) {
        const int kept = point + fraction;
        if (kept >= static_cast<int>(digits.size())) return;
        const bool up = kept >= 0 && digits[kept] >= '5';
        digits.resize(std::max(kept, 0));
        if (up) {
            std::size_t i = digits.size();
            while (i > 0 && digits[i - 1] == '9') --i;
            digits.resize(i);
            if (i > 0) {
                ++digits[i - 1];
            } else {
                digits.assign(1, '1');
                ++point;
            }
        }
        tidy();
    }

    std::string whole() const {
        if (point <= 0) return {};
        std::string out = digits.substr(0, point);
        out.resize(point, '0');
        return out;
    }

    std::string fraction() const {
        if (point >= static_cast<int>(digits.size())) return {};
        return point >= 0 ? digits.substr(point) : std::string(-point, '0') + digits;
    }
};

std::string general(const Decimal& number) {
    constexpr int kLongestWhole = 15, kMostLeadingZeros = 3;
    std::string out = number.negative ? "-" : "";
    if (number.point > kLongestWhole || number.point < -kMostLeadingZeros) {
        out += number.digits[0];
        if (number.digits.size() > 1) out.append(".").append(number.digits, 1);
        const int exponent = number.point - 1;
        const std::string power = std::to_string(std::abs(exponent));
        return out + (exponent < 0 ? "E-" : "E+") + (power.size() < 2 ? "0" : "") + power;
    }
    const std::string whole = number.whole(), fraction = number.fraction();
    out += whole.empty() ? "0" : whole;
    return fraction.empty() ? out : out + "." + fraction;
}

std::string fixed(Decimal number, int digits, bool grouped) {
    number.round(digits);
    std::string whole = number.whole(), fraction = number.fraction();
    if (whole.empty()) whole.assign(1, '0');
    if (grouped) {
        for (int i = static_cast<int>(whole.size()) - 3; i > 0; i -= 3) whole.insert(i, 1, ',');
    }
    fraction.resize(digits, '0');
    return (number.negative ? "-" : "") + whole + (digits > 0 ? "." : "") + fraction;
}

// A picture such as "#0.000": a zero stands for a digit that is always there, "#" for one that is
// there when needed.
std::string drawn(Decimal number, std::string_view picture) {
    const std::size_t dot = picture.find('.');
    const std::string_view left = picture.substr(0, dot);
    const std::string_view right =
        dot == std::string_view::npos ? std::string_view() : picture.substr(dot + 1);
    number.round(static_cast<int>(right.size()));

    const std::size_t first = left.find('0');
    const std::size_t least_whole = first == std::string_view::npos ? 0 : left.size() - first;
    const std::size_t least_fraction = right.find_last_of('0') + 1;
    std::string whole = number.whole(), fraction = number.fraction();
    if (whole.size() < least_whole) whole.insert(0, least_whole - whole.size(), '0');
    if (fraction.size() < least_fraction) fraction.resize(least_fraction, '0');
    return (number.negative ? "-" : "") + whole + (fraction.empty() ? "" : "." + fraction);
}

[[noreturn]] void unknown_form(std::string_view form) {
    throw FormatError("unknown number form: " + std::string(form));
}

struct NumberForm {
    char kind;  // N, F, D, X or x
    std::optional<int> digits;
};

NumberForm number_form(std::string_view form) {
    NumberForm out{form[0], {}};
    if (out.kind != 'x') out.kind = static_cast<char>(out.kind & ~0x20);
    if (std::string_view("NFDXx").find(out.kind) == std::string_view::npos) unknown_form(form);
    if (form.size() > 1) {
        int digits = 0;
        const char* const end = form.data() + form.size();
        const auto [at, error] = std::from_chars(form.data() + 1, end, digits);
        if (error != std::errc() || at != end || digits < 0 || digits > kMaxDigits) {
            unknown_form(form);
        }
        out.digits = digits;
    }
    return out;
}

Decimal decimal_of_integer(bool negative, std::uint64_t size) {
    Decimal out{negative, std::to_string(size), 0};
    out.point = static_cast<int>(out.digits.size());
    out.tidy();
    return out;
}

std::string integer_text(bool negative, std::uint64_t size, std::string_view form) {
    const std::string sign = negative ? "-" : "";
    if (form.empty()) return sign + std::to_string(size);
    if (form.find_first_not_of("0#.") == std::string_view::npos) {
        return drawn(decimal_of_integer(negative, size), form);
    }
    const auto [kind, digits] = number_form(form);
    if (kind == 'N' || kind == 'F') {
        return fixed(decimal_of_integer(negative, size), digits.value_or(2), kind == 'N');
    }
    char text[32];
    const std::uint64_t shown = kind == 'D' || !negative ? size : 0 - size;
    const char* const end =
        std::to_chars(text, text + sizeof text, shown, kind == 'D' ? 10 : 16).ptr;
    std::string out(text, end - text);
    if (kind == 'X') {
        for (char& c : out) c = c >= 'a' ? static_cast<char>(c - 'a' + 'A') : c;
    }
    const std::size_t least = digits.value_or(0);
    if (out.size() < least) out.insert(0, least - out.size(), '0');
    return kind == 'D' ? sign + out : out;
}

template <typename Float>
std::string float_text(Float value, std::string_view form) {
    if (std::isnan(value)) return "NaN";
    if (std::isinf(value)) return value > 0 ? "Infinity" : "-Infinity";
    const Decimal number = Decimal::of(value);
    if (form.empty()) return general(number);
    if (form.find_first_not_of("0#.") == std::string_view::npos) return drawn(number, form);
    const auto [kind, digits] = number_form(form);
    if (kind != 'N' && kind != 'F') unknown_form(form);
    return fixed(number, digits.value_or(2), kind == 'N');
}

struct Printer {
    std::string_view form;

    std::string operator()(std::monostate) const { return {}; }
    std::string operator()(bool flag) const { return flag ? "True" : "False"; }
    std::string operator()(std::int64_t number) const {
        const bool negative = number < 0;
        const auto bits = static_cast<std::uint64_t>(number);
        return integer_text(negative, negative ? 0 - bits : bits, form);
    }
    std::string operator()(std::uint64_t number) const { return integer_text(false, number, form); }
    std::string operator()(float number) const { return float_text(number, form); }
    std::string operator()(double number) const { return float_text(number, form); }
    std::string operator()(std::string_view text) const { return std::string(text); }
};

void append_padded(std::string& out, std::string_view text, int width) {
    const std::size_t wanted = std::abs(width);
    const std::size_t length = width == 0 ? 0 : utf16_length(text);
    const std::size_t blanks = wanted > length ? wanted - length : 0;
    if (width > 0) out.append(blanks, ' ');
    out += text;
    if (width < 0) out.append(blanks, ' ');
}

// Reads what stands between the braces of an item, up to its form.
class ItemReader {
public:
    explicit ItemReader(std::string_view item) : item_(item) {}

    int number(int limit) {
        skip_blanks();
        int value = 0;
        const char* const end = item_.data() + item_.size();
        const auto [at, error] = std::from_chars(item_.data(), end, value);
        if (error != std::errc() || std::abs(value) > limit) {
            throw FormatError("wrong number in a format item");
        }
        item_.remove_prefix(at - item_.data());
        skip_blanks();
        return value;
    }

    bool take(char c) {
        if (!item_.starts_with(c)) return false;
        item_.remove_prefix(1);
        return true;
    }

    std::string_view rest() const { return item_; }

private:
    void skip_blanks() {
        while (take(' ')) {
        }
    }

    std::string_view item_;
};

void append_item(std::string& out, std::string_view item, std::span<const FormatArg> args) {
    ItemReader reader(item);
    const int index = reader.number(kMaxWidth);
    if (index < 0 || index >= static_cast<int>(args.size())) {
        throw FormatError("a format item without its argument: " + std::string(item));
    }
    const int width = reader.take(',') ? reader.number(kMaxWidth) : 0;
    const std::string_view form = reader.take(':') ? reader.rest() : std::string_view();
    if (form.empty() && !reader.rest().empty()) {
        throw FormatError("wrong format item: " + std::string(item));
    }

    const FormatArg::Value& value = args[index].value();
    if (const auto* text = std::get_if<std::string_view>(&value)) {
        append_padded(out, *text, width);
    } else {
        append_padded(out, std::visit(Printer{form}, value), width);
    }
}

}  // namespace

std::string format_args(std::string_view text, std::span<const FormatArg> args) {
    std::string out;
    out.reserve(text.size() + 16 * args.size());
    while (true) {
        const auto is_brace = [](char c) { return c == '{' || c == '}'; };
        const std::size_t brace = std::find_if(text.begin(), text.end(), is_brace) - text.begin();
        out.append(text, 0, brace);
        if (brace == text.size()) return out;

        const char kind = text[brace];
        text.remove_prefix(brace + 1);
        if (text.starts_with(kind)) {
            out += kind;
            text.remove_prefix(1);
            continue;
        }
        const std::size_t end = text.find('}');
        if (kind == '}' || end == std::string_view::npos) {
            throw FormatError("a single brace in a format");
        }
        append_item(out, text.substr(0, end), args);
        text.remove_prefix(end + 1);
    }
}

}  // namespace client
