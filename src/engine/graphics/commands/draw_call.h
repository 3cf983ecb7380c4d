// `DrawCall`: one draw with everything settled, as a back end gets it.
#pragma once

#include "engine/application/event.h"
#include "engine/graphics/meshes/mesh.h"
#include "engine/graphics/shading/material.h"
#include "engine/graphics/shading/shader_globals.h"

namespace engine {

struct SkinPose;

// Where a draw's values come from: the property block, else the material, else the global table,
// else the shader's initial value. A copy's source, or a material drawn over, goes before them all.
struct DrawValues {
    const PropertyBlock* block = nullptr;
    const Material* material = nullptr;
    const Shader* shader = nullptr;

    // Of a copy, which is drawn flat over the whole target.
    const ShaderValue* source = nullptr;
    bool source_depth = false;  // its depth buffer is meant

    const Material* over = nullptr;

    // Null when nobody has the value.
    const ShaderValue* find(Property property) const;
    Vector4 first_row(Property property) const;  // zero then
};

// Where a mesh is drawn, once or many times.
struct DrawPlaces {
    const Matrix4x4* first;  // object to world
    int count = 1;
    bool instanced = false;
    // Of one after the other, the shader's `per_instance`. Without them all have the draw's values.
    const Vector4* vectors = nullptr;
    SkinPose* pose = nullptr;
    int sub_meshes = 1;  // so many, from the draw's on
};

struct DrawCall {
    Mesh* mesh;
    int sub_mesh;
    ShaderPass* pass;
    std::uint64_t keywords;  // a bit for each of the pass's that is on
    DrawState state;
    DrawPlaces places;
    DrawValues values;
    bool silhouette = false;
};

// Each draw of any back end, just before it is drawn.
inline Event<const DrawCall&> draws;

}  // namespace engine
