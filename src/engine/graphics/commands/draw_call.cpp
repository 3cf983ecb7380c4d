/*
 * Finds the value that a shader property has for one draw by asking the possible holders in order
 * of precedence; `first_row` cuts the answer down to one vector.
 */
#include "engine/graphics/commands/draw_call.h"

namespace engine {
namespace {

const ShaderValue& no_transform() {
    static const auto* const value = [] {
        auto* made = new ShaderValue;
        const Matrix4x4 identity(1);
        made->assign({&identity[0], 4});
        return made;
    }();
    return *value;
}

}  // namespace

const ShaderValue* DrawValues::find(Property property) const {
    if (source) {
        if (property == property::kMainTex) return source;
        if (property == property::kView || property == property::kProjection ||
            property == property::kViewProjection) {
            // A copy's quad is drawn flat over the target, so a camera's matrices left in the
            // global table must not move it.
            return &no_transform();
        }
    }
    const ShaderValue* value = over ? over->find(property) : nullptr;
    if (!value && block) value = block->find(property);
    if (!value && material) value = material->values().find(property);
    if (!value) value = shader_globals().find(property);
    // Without a shader the search ends at the global table.
    if (value || !shader) return value;
    const ShaderProperty* known = shader->find_property(property);
    return known ? &known->initial : nullptr;
}

Vector4 DrawValues::first_row(Property property) const {
    const ShaderValue* value = find(property);
    // A value without rows gives zero too, as does a missing one.
    return value && !value->rows().empty() ? value->rows()[0] : Vector4(0);
}

}  // namespace engine
