// `ShaderGlobals`: the values and keywords that hold for every shader, until they are overwritten.
//
//     shader_globals().set("_FogColor", fog);
//     shader_globals().keywords.set("FOG_ON", true);
#pragma once

#include <algorithm>
#include <vector>

#include "engine/graphics/shading/keyword.h"
#include "engine/graphics/shading/shader_value.h"

namespace engine {

class ShaderGlobals : public HasValues<ShaderGlobals> {
public:
    KeywordSet keywords;
    int max_level = 1 << 30;  // the greatest level of detail that any shader may use

    // Null when the property isn't set.
    const ShaderValue* find(Property property) const {
        const auto place = static_cast<std::size_t>(property.number());
        return place < values_.size() && values_[place].stamp() != 0 ? &values_[place] : nullptr;
    }

    void put(Property property, std::span<const Vector4> rows) { assign(property, rows); }
    void put(Property property, Texture* texture) { assign(property, texture); }

    // As if it had never been set.
    void forget(Property property) {
        if (!find(property)) return;
        values_[static_cast<std::size_t>(property.number())] = {};
        stamp_ = ShaderValue::next_stamp();
    }

    // Changes with any value.
    std::uint64_t stamp() const { return stamp_; }

    // Forgets everything, as tests want it.
    void reset() {
        *this = {};
        stamp_ = ShaderValue::next_stamp();
    }

private:
    template <typename Value>
    void assign(Property property, Value value) {
        const auto place = static_cast<std::size_t>(property.number());
        if (place >= values_.size()) {
            const auto known = static_cast<std::size_t>(Property::count());
            if (place >= known) return;  // a script's number that no name has
            values_.resize(known);
        }
        values_[place].assign(value);
        stamp_ = std::max(stamp_, values_[place].stamp());
    }

    std::vector<ShaderValue> values_;  // by property number
    std::uint64_t stamp_ = 0;
};

inline ShaderGlobals& shader_globals() {
    static auto* const globals = new ShaderGlobals;
    return *globals;
}

}  // namespace engine
