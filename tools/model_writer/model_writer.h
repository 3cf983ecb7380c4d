// Cuts an artist's figure into the bundles that models are built from.
//
//     model_writer FOLDER OUT
//
// The folder holds one `.glb` or `.gltf` with the files that it names, and "model.json", which
// `docs/models.md` explains. For a folder "hero" the bundles, and the assets in them, are:
//
//     hero_bone          "characterbase": an empty skinned renderer, and bones below "Bip_Root"
//     hero_anim          the controller "hero_anim" and its clips. A split set has an empty
//                        "walk_tmp" for each clip instead, and "animinfo", which tells its bundle:
//     hero_anim_walk     "walk"
//     hero_body          "meshHolder" of the part "body", with its object and its mesh
//     hero_body_mat      its material "hero_body", and "hero_body_info", which names its textures
//     hero_picture0_png  "hero_picture0", as WebP
//     hero_baked         on request: a ready object that plays the clips without bones (`baker.h`)
//
// A file without skins and clips is a prop: it gets no skeleton and no set, and plain renderers.
#pragma once

#include "tools/recipe.h"

namespace tools {

extern const Recipe kModelRecipe;

}  // namespace tools
