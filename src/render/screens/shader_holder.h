// `ShaderHolder`: a record that names a shader. Bundles may hold one; the client doesn't read it.
#pragma once

#include <string>

#include "engine/content/asset.h"

namespace client {

class ShaderHolder : public engine::Asset {
public:
    std::string ShaderName;

    static void describe(engine::Describe<ShaderHolder>& c);
};

}  // namespace client
