// Writes a colour table for the post-processing stack, in both of its forms, from a folder with a
// "color_table.json". Every member may be left out; `{}` is the table that changes nothing.
//
//     {"contrast": 1.05,                  around middle gray
//      "saturation": 1.1,                 0 is gray
//      "lift": [0, 0, 0.02],              what black becomes
//      "gain": [1.04, 1, 0.95],           what white becomes
//      "bytes": "commonBytes/lut_bytes",  the two bundles, from the folder above this one
//      "png": "commonTexture/hdr_lut_png"}
//
// A table is 1024 x 32 texels: 32 slices side by side, with blue rising from slice to slice, and
// within each red to the right and green upwards. The bytes are four half floats for each texel.
#pragma once

#include "tools/recipe.h"

namespace tools {

extern const Recipe kColorTableRecipe;

}  // namespace tools
