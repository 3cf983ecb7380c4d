// What a copy is drawn with: a quad over the whole target, and a material that changes nothing.
#pragma once

#include "engine/graphics/meshes/mesh.h"
#include "engine/graphics/shading/material.h"

namespace engine {

Mesh* screen_quad();
Material* plain_copy();

}  // namespace engine
