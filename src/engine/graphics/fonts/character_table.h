// `CharacterTable<T>`: what a font knows about each of its characters, found in two steps without
// hashing. And `character_at`, which reads the characters of a text of UTF-16 units.
#pragma once

#include <array>
#include <cstdint>
#include <span>
#include <string_view>
#include <vector>

namespace engine {

inline constexpr char32_t kLastCharacter = 0x10ffff;

constexpr std::size_t units_of(char32_t character) { return character > 0xffff ? 2 : 1; }

// Half a character stands for itself.
constexpr char32_t character_at(std::u16string_view text, std::size_t at) {
    const char32_t first = text[at];
    if ((first & 0xfc00) != 0xd800 || at + 1 == text.size() || (text[at + 1] & 0xfc00) != 0xdc00) {
        return first;
    }
    return 0x10000 + ((first & 0x3ff) << 10 | (text[at + 1] & 0x3ffu));
}

template <typename T>
class CharacterTable {
public:
    // Null when it has none. Holds until the next `add`.
    const T* find(char32_t character) const {
        const std::size_t block = character / kPageSize;
        if (block >= page_of_.size() || page_of_[block] == 0) return nullptr;
        const std::uint32_t number = pages_[page_of_[block] - 1][character % kPageSize];
        return number == 0 ? nullptr : &entries_[number - 1];
    }
    T* find(char32_t character) {
        return const_cast<T*>(static_cast<const CharacterTable&>(*this).find(character));
    }

    // Null, and nothing added, when it has one already or that is no character.
    T* add(char32_t character, T entry) {
        if (character > kLastCharacter || find(character)) return nullptr;
        const std::size_t block = character / kPageSize;
        if (block >= page_of_.size()) page_of_.resize(block + 1);
        if (page_of_[block] == 0) {
            pages_.emplace_back();
            page_of_[block] = static_cast<std::uint16_t>(pages_.size());
        }
        entries_.push_back(std::move(entry));
        pages_[page_of_[block] - 1][character % kPageSize] =
            static_cast<std::uint32_t>(entries_.size());
        return &entries_.back();
    }

    // In the order they were added.
    std::span<const T> entries() const { return entries_; }
    std::span<T> entries() { return entries_; }

private:
    static constexpr std::size_t kPageSize = 128;

    // Pages and entries are numbered from 1.
    std::vector<std::uint16_t> page_of_;
    std::vector<std::array<std::uint32_t, kPageSize>> pages_;
    std::vector<T> entries_;
};

}  // namespace engine
