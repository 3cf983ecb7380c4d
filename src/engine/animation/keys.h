// `Keys`: what curves and gradients are made of, a list of records with a `time` that is always in
// order of time, however it was given. Keys of one time keep their order, and so make a jump.
#pragma once

#include <algorithm>
#include <cmath>
#include <utility>
#include <vector>

#include "engine/object/field_type.h"

namespace engine {

template <typename Key>
class Keys {
public:
    Keys() = default;
    Keys(std::vector<Key> keys) : keys_(std::move(keys)) {
        std::erase_if(keys_, [](const Key& key) { return !std::isfinite(key.time); });
        std::ranges::stable_sort(keys_, {}, &Key::time);
    }

    const std::vector<Key>& all() const { return keys_; }

    // The keys on both sides of a time, and how far it is from the one to the other, 0 to 1.
    // Outside the keys, both are the nearest one. There has to be a key.
    struct Around {
        const Key &before, &after;
        float share;
    };
    Around around(float time) const {
        const auto after = std::ranges::upper_bound(keys_, time, {}, &Key::time);
        if (after == keys_.begin()) return {*after, *after, 0};
        const Key& before = after[-1];
        if (after == keys_.end()) return {before, before, 0};
        return {before, *after, (time - before.time) / (after->time - before.time)};
    }

    friend void write_value(Json& out, const Keys& keys, const References& refs) {
        detail::write(out, keys.keys_, refs);
    }
    friend void read_value(const Json& in, Keys& keys, const References& refs) {
        std::vector<Key> stored;
        detail::read(in, stored, refs);
        keys = std::move(stored);
    }

private:
    std::vector<Key> keys_;
};

}  // namespace engine
