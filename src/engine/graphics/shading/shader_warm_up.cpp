/*
 * Builds every pass of the listed shaders with the listed keywords on.
 */
#include "engine/graphics/shading/shader_warm_up.h"

#include "engine/graphics/graphics.h"
#include "engine/object/describe.h"

namespace engine {

void ShaderWarmUp::run() const {
    for (const Entry& entry : shaders) {
        ShaderVariant* const variant = entry.shader ? entry.shader->variant() : nullptr;
        // An entry with no shader, or whose shader has no variant, is passed over; the rest are
        // still built.
        if (!variant) continue;
        // A new set for each entry, so that keywords of one don't stay on for the next.
        KeywordSet keywords;
        for (const std::string& keyword : entry.keywords) keywords.set(keyword, true);
        for (ShaderPass& pass : variant->passes) {
            Graphics::device().build(pass, *entry.shader, pass.keyword_bits(keywords, {}));
        }
    }
}

void ShaderWarmUp::Entry::describe(Describe<Entry>& c) {
    c.stored<&Entry::shader>("shader").stored<&Entry::keywords>("keywords");
}

void ShaderWarmUp::describe(Describe<ShaderWarmUp>& c) {
    c.base<Asset>().stored<&ShaderWarmUp::shaders>("shaders");
}

}  // namespace engine
