// `ShaderEXConfig`: the table in the independent shader bundle that says where each shader is. The
// two lists belong together.
#pragma once

#include <string>
#include <vector>

#include "engine/content/asset.h"

namespace client {

class ShaderEXConfig : public engine::Asset {
public:
    std::vector<std::string> shaderNames;
    std::vector<std::string> shaderPaths;

    static void describe(engine::Describe<ShaderEXConfig>& c);
};

}  // namespace client
