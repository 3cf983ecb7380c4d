// `ShaderGlobals`: the values and keywords that hold for every shader, until they are overwritten.
//
//     shader_globals().set("_FogColor", fog);
//     shader_globals().keywords.set("FOG_ON", true);
#pragma once

#include <vector>

#include "engine/graphics/keyword.h"
#include "engine/graphics/shader_value.h"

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

    void put(Property property, std::span<const Vector4> rows) { at(property).assign(rows); }
    void put(Property property, Texture* texture) { at(property).assign(texture); }

    // Forgets everything, as tests want it.
    void reset() { *this = {}; }

private:
    ShaderValue& at(Property property) {
        const auto place = static_cast<std::size_t>(property.number());
        if (place >= values_.size()) values_.resize(Property::count());
        return values_[place];
    }

    std::vector<ShaderValue> values_;  // by property number
};

inline ShaderGlobals& shader_globals() {
    static auto* const globals = new ShaderGlobals;
    return *globals;
}

}  // namespace engine
