/*
 * Recognises the tags of label markup, applies them to a `TextMarkup`, and converts colours to and
 * from hex digits. `apply` finds where a tag ends and leaves its meaning to `apply_named`, which
 * sets a switch, the alpha or the line position, or changes the stack of colours. `ParseSymbol`
 * and `StripSymbols` run the same code on a blank state, so what they skip is just what a label
 * would take for a tag.
 */
#include "ui/toolkit/text/text_markup.h"

#include <algorithm>
#include <cmath>

#include "core/text/text.h"
#include "engine/color.h"
#include "ui/toolkit/text/wdgt_text.h"

namespace client {
namespace {

using engine::Color;

// What isn't a digit, or lies beyond the text, counts as "F".
float hex_part(std::u16string_view text, std::size_t at) {
    const auto digit = [text](std::size_t i) {
        const char32_t c = i < text.size() ? text[i] : 0;
        // Setting bit 0x20 turns a capital into a small letter, so "4F" and "4f" both give 79 /
        // 255.
        return !WDGTText::IsHex(c) ? 15 : c <= '9' ? c - '0' : (c | 0x20) - 'a' + 10;
    };
    return float(digit(at) << 4 | digit(at + 1)) / 255;
}

Color hex_color(std::u16string_view text, std::size_t at, bool with_alpha) {
    return {hex_part(text, at), hex_part(text, at + 2), hex_part(text, at + 4),
            with_alpha ? hex_part(text, at + 6) : 1};
}

std::string hex_digits(std::initializer_list<float> parts) {
    std::string digits;
    for (const float part : parts) {
        // The comparison also sends NaN to 0, which keeps the conversion to int defined. 0.5
        // becomes 127.5, rounds to 128 and is written "80".
        const int byte = part > 0 ? int(std::nearbyint(std::min(part, 1.0f) * 255)) : 0;
        digits += {"0123456789ABCDEF"[byte >> 4], "0123456789ABCDEF"[byte & 15]};
    }
    return digits;
}

bool* switch_of(TextMarkup& markup, char16_t letter) {
    switch (letter) {
        case 'b':
            return &markup.bold;
        case 'i':
            return &markup.italic;
        case 'u':
            return &markup.underline;
        case 's':
            return &markup.strike;
        case 'c':
            return &markup.ignoreColor;
        default:
            return nullptr;
    }
}

void push_color(TextMarkup& markup, std::u16string_view digits) {
    // The tag still counts as read, so `ParseSymbol` can measure colour tags with an empty stack.
    if (markup.colors.empty()) return;
    Color color = hex_color(digits, 0, digits.size() == 8);
    // Six digits name no alpha, so the colour takes that of the one below it on the stack.
    if (digits.size() == 6) color.a = markup.colors.back().a;
    if (markup.premultiply && color.a != 1) color = engine::mix({0, 0, 0, 0}, color, color.a);
    markup.colors.push_back(color);
}

// False when the name is no tag's.
bool apply_named(TextMarkup& markup, std::u16string_view name) {
    const bool closes = name.size() == 2 && name[0] == '/';
    // Single letters are tried before hex digits, so "b" and "c" are switches and not numbers.
    if (bool* on = name.size() == 1 || closes ? switch_of(markup, name.back()) : nullptr) {
        *on = !closes;
    } else if (name == u"-") {
        // The bottom colour stays, however many closing tags follow, since `push_color` needs one
        // to build on.
        if (markup.colors.size() > 1) markup.colors.pop_back();
    } else if (name == u"sub" || name == u"sup") {
        markup.sub = name == u"sub" ? TextMarkup::kBelow : TextMarkup::kAbove;
    } else if (name == u"/sub" || name == u"/sup") {
        markup.sub = TextMarkup::kOnLine;
    } else if (!std::ranges::all_of(name, WDGTText::IsHex)) {
        // The end of a link is a tag, though it changes nothing here. Other names that aren't hex
        // are text.
        return name == u"/url";
    } else if (name.size() == 2) {
        markup.alpha = hex_part(name, 0);
    } else if (name.size() == 6 || name.size() == 8) {
        push_color(markup, name);
    } else {
        // Hex names of other lengths are text, and so is "[]", whose empty name passes the test
        // for digits.
        return false;
    }
    return true;
}

// A negative index lands far beyond the text, where digits read as "F". The largest `size_t`
// wouldn't do: adding the offset of a later digit would wrap round to the text's start.
std::size_t place_of(int index) { return index < 0 ? std::size_t{1} << 31 : std::size_t(index); }

}  // namespace

std::size_t TextMarkup::apply(std::u16string_view text, std::size_t index) {
    // Eight digits and two brackets. The search for the end goes no further, so a lone "[" costs
    // little in a long text.
    constexpr std::size_t kLongestTag = 10;
    if (index >= text.size() || text[index] != '[') return 0;
    text.remove_prefix(index);
    // A link's target may be of any length. Without a closing bracket the rest of the text belongs
    // to the tag.
    if (text.starts_with(u"[url=")) return std::min(text.find(']'), text.size() - 1) + 1;
    const std::size_t close = text.substr(0, kLongestTag).find(']');
    return close != text.npos && apply_named(*this, text.substr(1, close - 1)) ? close + 1 : 0;
}

bool WDGTText::ParseSymbol(std::u16string_view text, std::size_t& index) {
    const std::size_t length = TextMarkup().apply(text, index);
    index += length;
    return length != 0;
}

std::u16string WDGTText::StripSymbols(std::u16string_view text) {
    std::u16string plain;
    for (std::size_t i = 0; i < text.size();) {
        if (!ParseSymbol(text, i)) plain += text[i++];
    }
    return plain;
}

std::string WDGTText::StripSymbols(std::string_view text) {
    return to_utf8(StripSymbols(to_utf16(text)));
}

Color WDGTText::ParseColor24(std::string_view text, int offset) {
    // The offset counts UTF-16 units, not bytes of the UTF-8 text.
    return hex_color(to_utf16(text), place_of(offset), false);
}

Color WDGTText::ParseColor32(std::string_view text, int offset) {
    return hex_color(to_utf16(text), place_of(offset), true);
}

float WDGTText::ParseAlpha(std::string_view text, int index) {
    // The index is that of the bracket: for "[80]" at 0, the digits are read at 1 and 2.
    return hex_part(to_utf16(text), place_of(index) + 1);
}

std::string WDGTText::EncodeColor24(const Color& c) { return hex_digits({c.r, c.g, c.b}); }
std::string WDGTText::EncodeColor32(const Color& c) { return hex_digits({c.r, c.g, c.b, c.a}); }
std::string WDGTText::EncodeAlpha(float alpha) { return hex_digits({alpha}); }

std::string WDGTText::EncodeColor(std::string_view text, const Color& color) {
    return "[c][" + EncodeColor24(color) + "]" + std::string(text) + "[-][/c]";
}

}  // namespace client
