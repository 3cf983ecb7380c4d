/*
 * Registers the shader's name as a stored field, on top of `Asset`'s description.
 */
#include "render/screens/shader_holder.h"

#include "engine/object/describe.h"

namespace client {

void ShaderHolder::describe(engine::Describe<ShaderHolder>& c) {
    c.base<Asset>().stored<&ShaderHolder::ShaderName>("ShaderName");
}

}  // namespace client
