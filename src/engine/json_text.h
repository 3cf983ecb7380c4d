// The one way from JSON text to a tree, for every kind of tree.
//
//     const Json scene = parse_json<Json>(file.bytes);
//
// Text that is damaged throws the tree's `parse_error`. So does text that is nested deeper than
// anybody writes it: copying, comparing and printing a tree go down it on the stack. And so does
// text whose tree would take more than a gigabyte: it can be thirty times as large. Any thread.
#pragma once

#include <cstddef>
#include <cstdint>
#include <span>
#include <string_view>

namespace engine {

constexpr int kDeepestJson = 256;              // lists and objects in each other
constexpr std::size_t kLargestJson = 1 << 30;  // bytes of a tree, as far as its text tells

// What keeps the text from being parsed, or null.
inline const char* json_excess(std::string_view text) {
    constexpr std::size_t kValue = 16, kContainer = 64, kMember = 96;
    int depth = 0;
    std::size_t tree = 0;
    const char* const letters = text.data();
    for (std::size_t i = 0, end = text.size(); i < end; ++i) {
        const char c = letters[i];
        if (c == '"') {
            for (++i; i < end && letters[i] != '"'; ++i) i += letters[i] == '\\';
        } else if (c == '[' || c == '{') {
            if (++depth > kDeepestJson) return "nested too deeply";
            tree += kContainer;
        } else if ((c == ']' || c == '}') && depth > 0) {
            --depth;
        } else if (c == ',') {
            tree += kValue;
        } else if (c == ':') {
            tree += kMember;
        }
        if (tree > kLargestJson) return "too large";
    }
    return nullptr;
}

template <typename Tree>
Tree parse_json(std::string_view text) {
    constexpr int kSyntaxError = 101;
    if (const char* const excess = json_excess(text)) {
        throw Tree::parse_error::create(kSyntaxError, std::size_t{0}, excess, nullptr);
    }
    return Tree::parse(text.data(), text.data() + text.size());
}

template <typename Tree>
Tree parse_json(std::span<const std::uint8_t> bytes) {
    return parse_json<Tree>(
        std::string_view(reinterpret_cast<const char*>(bytes.data()), bytes.size()));
}

}  // namespace engine
