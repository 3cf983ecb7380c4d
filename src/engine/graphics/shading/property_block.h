// `PropertyBlock`: a table of shader values. Given to a renderer or to a draw it goes before the
// material's own values; a material keeps its values in one.
#pragma once

#include "engine/graphics/shading/shader_value.h"

namespace engine {

class PropertyBlock : public HasValues<PropertyBlock> {
public:
    struct Entry {
        int property;
        ShaderValue value;
    };

    // Null when the property isn't set.
    const ShaderValue* find(Property property) const;

    void put(Property property, std::span<const Vector4> rows);
    void put(Property property, Texture* texture);
    void clear();
    bool empty() const { return entries_.empty(); }

    // By rising property number.
    const std::vector<Entry>& entries() const { return entries_; }
    void each_ref(const RefVisitor& visitor);

    // Changes with any value; equal stamps mean equal tables.
    std::uint64_t stamp() const { return stamp_; }

    static void describe(Describe<PropertyBlock>& c);

private:
    ShaderValue& at(Property property);

    std::vector<Entry> entries_;
    std::uint64_t stamp_ = 0;
};

}  // namespace engine
