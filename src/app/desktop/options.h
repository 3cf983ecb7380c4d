// The program's options, each `--key=value`; of two with one key the first holds. A word that is
// none, and a number that is none, throw `std::invalid_argument`: a slip of the finger would
// otherwise play another game, or write into another home.
#pragma once

#include <algorithm>
#include <initializer_list>
#include <span>
#include <stdexcept>
#include <string>
#include <string_view>
#include <type_traits>

#include "engine/number_text.h"

namespace client {

class Options {
public:
    Options(int count, char** words) : words_(words + 1, words + count) {}

    void allow_only(std::initializer_list<std::string_view> keys) const {
        for (const std::string_view word : words_) {
            if (std::ranges::any_of(keys, [word](auto key) { return sets(word, key); })) continue;
            throw std::invalid_argument(std::string(word) + " is no option; --help lists them");
        }
    }

    std::string text(std::string_view key, std::string_view otherwise = "") const {
        for (const std::string_view word : words_) {
            if (sets(word, key)) return std::string(word.substr(word.find('=') + 1));
        }
        return std::string(otherwise);
    }

    bool has(std::string_view word) const {
        return std::ranges::find(words_, word) != words_.end();
    }

    template <typename Number>
    Number number(std::string_view key, Number otherwise) const {
        const std::string found = text(key);
        if (found.empty()) return otherwise;
        if (const auto value = engine::parse_number<Number>(found)) return *value;
        const char* const kind = std::is_integral_v<Number> ? "a whole number" : "a number";
        throw std::invalid_argument("--" + std::string(key) + " takes " + kind);
    }

private:
    static bool sets(std::string_view word, std::string_view key) {
        return word.starts_with("--" + std::string(key) + "=");
    }

    std::span<char*> words_;
};

}  // namespace client
