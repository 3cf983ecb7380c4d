// Copies of materials that know what they were made of and whom they are for: one object changes
// its looks, while others go on showing the original.
//
//     Material* own = copy_for(*renderer, *material);
//     is_for(*renderer, *own);                         // so it needs no copy of its own any more
//     set_with_copies(*material, "_MainTex", picture);
//
// Main thread.
#pragma once

#include "engine/graphics/shading/material.h"

namespace engine {

Material* copy_for(const Object& owner, const Material& original);
bool is_for(const Object& owner, const Material& material);

// For a picture that comes late. Copies, and copies of those, get it unless they have another one.
void set_with_copies(Material& original, Property property, Texture* picture);

}  // namespace engine
