// `DrawCall`: one draw with everything settled, as a back end gets it.
#pragma once

#include "engine/graphics/meshes/mesh.h"
#include "engine/graphics/shading/material.h"
#include "engine/graphics/shading/shader_globals.h"

namespace engine {

// Where a draw's values come from: the property block, else the material, else the global table,
// else the shader's initial value. A copy's source goes before all of them.
struct DrawValues {
    const PropertyBlock* block = nullptr;
    const Material* material = nullptr;
    const Shader* shader = nullptr;

    // Of a copy, which is drawn flat over the whole target.
    const ShaderValue* source = nullptr;
    bool source_depth = false;  // its depth buffer is meant

    // Null when nobody has the value.
    const ShaderValue* find(Property property) const;
};

struct DrawCall {
    Mesh* mesh;
    int sub_mesh;
    ShaderPass* pass;
    std::uint64_t keywords;  // a bit for each of the pass's that is on
    DrawState state;
    const Matrix4x4* places;  // object to world
    int count;
    bool instanced;
    DrawValues values;
};

}  // namespace engine
