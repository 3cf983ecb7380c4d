/*
 * Ties the two lists to the names under which the asset stores them, so both can be read.
 */
#include "resources/shaders/shader_ex_config.h"

#include "engine/object/describe.h"

namespace client {

void ShaderEXConfig::describe(engine::Describe<ShaderEXConfig>& c) {
    c.base<Asset>()
        .stored<&ShaderEXConfig::shaderNames>("shaderNames")
        .stored<&ShaderEXConfig::shaderPaths>("shaderPaths");
}

}  // namespace client
