// The members of a JSON object: kept in the order in which they came, and found by name in constant
// time. Resource lists are objects with tens of thousands of members, for which the JSON library's
// own ordered object would take a time that grows with their square.
#pragma once

#include <bit>
#include <nlohmann/json.hpp>

namespace client {

template <typename Key, typename T, typename IgnoredLess = std::less<Key>,
          typename Allocator = std::allocator<std::pair<const Key, T>>>
class OrderedMembers : public nlohmann::ordered_map<Key, T, IgnoredLess, Allocator> {
    using Base = nlohmann::ordered_map<Key, T, IgnoredLess, Allocator>;

public:
    using typename Base::const_iterator;
    using typename Base::iterator;
    using typename Base::size_type;
    using typename Base::value_type;

    OrderedMembers() = default;
    template <typename It>
    OrderedMembers(It first, It last) {
        insert(first, last);
    }

    iterator find(std::string_view key) { return this->begin() + position(key); }
    const_iterator find(std::string_view key) const { return this->begin() + position(key); }
    size_type count(std::string_view key) const { return find(key) == this->end() ? 0 : 1; }

    T& at(std::string_view key) { return present(find(key))->second; }
    const T& at(std::string_view key) const { return present(find(key))->second; }

    template <typename Name>
    std::pair<iterator, bool> emplace(Name&& key, T value) {
        if (const iterator found = find(key); found != this->end()) return {found, false};
        if (this->capacity() == 0) this->reserve(4);
        Base::Container::emplace_back(std::forward<Name>(key), std::move(value));
        if (2 * this->size() > places_.size()) {
            index();
        } else {
            enter(this->size() - 1);
        }
        return {std::prev(this->end()), true};
    }
    template <typename Name>
    T& operator[](Name&& key) {
        return emplace(std::forward<Name>(key), T{}).first->second;
    }
    const T& operator[](std::string_view key) const { return at(key); }

    std::pair<iterator, bool> insert(const value_type& value) {
        return emplace(value.first, value.second);
    }
    template <typename It>
    void insert(It first, It last) {
        for (; first != last; ++first) emplace(first->first, first->second);
    }

    size_type erase(std::string_view key) {
        const iterator found = find(key);
        if (found == this->end()) return 0;
        erase(found);
        return 1;
    }
    iterator erase(iterator place) { return erase(place, std::next(place)); }
    iterator erase(iterator first, iterator last) {
        const iterator next = Base::erase(first, last);
        index();
        return next;
    }
    void clear() {
        Base::clear();
        places_.clear();
    }

private:
    // Fewer members than this are found faster by looking at each.
    static constexpr std::size_t kFew = 16;

    std::size_t slot(std::string_view key) const {
        return std::hash<std::string_view>()(key) & (places_.size() - 1);
    }
    std::size_t next(std::size_t slot) const { return (slot + 1) & (places_.size() - 1); }

    std::ptrdiff_t position(std::string_view key) const {
        if (places_.empty()) {
            std::ptrdiff_t at = 0;
            for (const value_type& member : *this) {
                if (member.first == key) break;
                ++at;
            }
            return at;
        }
        for (std::size_t i = slot(key); places_[i] != 0; i = next(i)) {
            if (begin_at(places_[i] - 1)->first == key) return places_[i] - 1;
        }
        return static_cast<std::ptrdiff_t>(this->size());
    }

    const_iterator begin_at(std::size_t place) const {
        return this->begin() + static_cast<std::ptrdiff_t>(place);
    }

    template <typename Iterator>
    Iterator present(Iterator found) const {
        if (found == this->end()) throw std::out_of_range("key not found");
        return found;
    }

    void enter(std::size_t place) {
        if (places_.empty()) return;
        std::size_t i = slot(begin_at(place)->first);
        while (places_[i] != 0) i = next(i);
        places_[i] = static_cast<std::uint32_t>(place + 1);
    }

    void index() {
        places_.clear();
        if (this->size() <= kFew) return;
        places_.resize(4 * std::bit_ceil(this->size()));
        for (std::size_t place = 0; place < this->size(); ++place) enter(place);
    }

    // An open hash table of positions, counted from 1; at most half full. Empty for few members.
    std::vector<std::uint32_t> places_;
};

}  // namespace client
