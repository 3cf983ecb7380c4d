// `ByName<T>`: a few values with names, in the order in which the names first came.
#pragma once

#include <algorithm>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

namespace client {

template <typename T>
class ByName {
public:
    using key_type = std::string;
    using mapped_type = T;

    auto begin() const { return entries_.begin(); }
    auto end() const { return entries_.end(); }
    std::size_t size() const { return entries_.size(); }

    const T* find(std::string_view name) const {
        const auto found = std::ranges::find(entries_, name, &Entry::first);
        return found == end() ? nullptr : &found->second;
    }
    T& operator[](std::string_view name) {
        if (const T* const found = find(name)) return const_cast<T&>(*found);
        return entries_.emplace_back(name, T()).second;
    }
    void emplace(std::string name, T value) { (*this)[name] = std::move(value); }

private:
    using Entry = std::pair<std::string, T>;
    std::vector<Entry> entries_;
};

}  // namespace client
