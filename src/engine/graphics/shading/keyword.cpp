/*
 * Exchanges keyword names for numbers through one table, and keeps a set of keywords as bits at
 * those numbers. The table is created on first use and not destroyed, so names stay readable while
 * other statics are torn down.
 */
#include "engine/graphics/shading/keyword.h"

#include "engine/graphics/shading/name_table.h"

namespace engine {
namespace {

NameTable& names() {
    static auto* const table = new NameTable;
    return *table;
}

}  // namespace

Keyword::Keyword(std::string_view name) : number_(names().number(name)) {}

const std::string& Keyword::name() const { return names().name(number_); }

void KeywordSet::set(Keyword keyword, bool on) {
    const auto word = static_cast<std::size_t>(keyword.number()) / 64;
    if (word >= bits_.size()) {
        // What lies beyond the last word is off already, so the set needn't grow for it.
        if (!on) return;
        bits_.resize(word + 1);
    }
    // Number 70 is bit 6 of word 1.
    const std::uint64_t bit = std::uint64_t{1} << (keyword.number() % 64);
    bits_[word] = on ? bits_[word] | bit : bits_[word] & ~bit;
}

std::vector<std::string> KeywordSet::names() const {
    std::vector<std::string> found;
    for (int number = 0; number < static_cast<int>(bits_.size()) * 64; ++number) {
        if (has(Keyword::of(number))) found.push_back(Keyword::of(number).name());
    }
    return found;
}

}  // namespace engine
