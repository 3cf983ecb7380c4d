/*
 * Keeps shader values sorted by property number, so that a look-up is a binary search. Both ways
 * to put a value find or make its entry, assign to it and carry the value's stamp over to the
 * table.
 */
#include "engine/graphics/shading/property_block.h"

#include <algorithm>

#include "engine/graphics/shading/describe_values.h"
#include "engine/object/describe.h"

namespace engine {

const ShaderValue* PropertyBlock::find(Property property) const {
    const auto at = std::ranges::lower_bound(entries_, property.number(), {}, &Entry::property);
    return at != entries_.end() && at->property == property.number() ? &at->value : nullptr;
}

// Inserts where the search ended, which keeps the order that find needs. The reference holds only
// until the next insertion or clear.
ShaderValue& PropertyBlock::at(Property property) {
    const auto at = std::ranges::lower_bound(entries_, property.number(), {}, &Entry::property);
    if (at != entries_.end() && at->property == property.number()) return at->value;
    return entries_.insert(at, {property.number(), {}})->value;
}

void PropertyBlock::put(Property property, std::span<const Vector4> rows) {
    ShaderValue& value = at(property);
    value.assign(rows);
    // Taking the greater one keeps the table's stamp from ever falling.
    stamp_ = std::max(stamp_, value.stamp());
}

void PropertyBlock::put(Property property, Texture* texture) {
    ShaderValue& value = at(property);
    value.assign(texture);
    stamp_ = std::max(stamp_, value.stamp());
}

// An empty table keeps its stamp, so clearing it again doesn't look like a change.
void PropertyBlock::clear() {
    if (entries_.empty()) return;
    entries_.clear();
    stamp_ = ShaderValue::next_stamp();
}

void PropertyBlock::each_ref(const RefVisitor& visitor) {
    for (Entry& entry : entries_) {
        if (entry.value.is_texture()) visitor(entry.value.texture_ref(), class_of<Texture>());
    }
}

void PropertyBlock::describe(Describe<PropertyBlock>& c) {
    describe_values(c);
    c.constructor<>().function<&PropertyBlock::clear>("Clear").property<&PropertyBlock::empty>(
        "empty");
}

}  // namespace engine
