// `Keyword`: a switch that shaders are compiled with, and `KeywordSet`: those that are on.
//
// Materials and the global table each have a set; a pass is drawn with those of its own keywords
// that are on in either.
#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

namespace engine {

class Keyword {
public:
    Keyword(std::string_view name);
    Keyword(const char* name) : Keyword(std::string_view(name)) {}
    Keyword(const std::string& name) : Keyword(std::string_view(name)) {}
    static Keyword of(int number) { return Keyword(number); }

    int number() const { return number_; }
    const std::string& name() const;
    bool operator==(const Keyword&) const = default;

private:
    explicit Keyword(int number) : number_(number) {}
    int number_;
};

class KeywordSet {
public:
    void set(Keyword keyword, bool on);
    bool has(Keyword keyword) const {
        const auto word = static_cast<std::size_t>(keyword.number()) / 64;
        return word < bits_.size() && (bits_[word] >> (keyword.number() % 64) & 1);
    }
    std::vector<std::string> names() const;
    void clear() { bits_.clear(); }

private:
    std::vector<std::uint64_t> bits_;
};

}  // namespace engine
