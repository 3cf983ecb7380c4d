// The generated part of the sample's map "island" and of its shrines, in place of an artist's work.
//
//     sample_island OUT
//
// OUT becomes a source for `game_writer`, laid over `sample/`, which has the map's scene, materials
// and shaders. The build does that.
#pragma once

#include "tools/recipe.h"

namespace tools {

// By their paths below "bundles/".
FolderFiles island_files();

}  // namespace tools
