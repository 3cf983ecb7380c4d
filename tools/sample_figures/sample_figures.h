// The sample game's figures, made in place of an artist's.
//
//     sample_figures OUT
//
// OUT becomes a source for `game_writer`: `bundles/model/characters/hero/`, `guest/` and `beast/`,
// each with a `.glb` and its "model.json". The build does that, and lays it over `sample/`.
#pragma once

#include "tools/recipe.h"

namespace tools {

// 1.7 m tall. Parts "body", "hair", and "coat" or "coat2"; clips "stat", "walk", "wave" and "ride",
// in which he sits on his origin. No clip drives "Bip_Ponytail1" and the bones below it, and
// "Bip_Prop1" is in his right hand. The walk covers about 1.4 m a second.
FolderFiles hero_files();

// Only parts, for the hero's bones: what other visitors wear, "hair" or "hair2", and "coat" or
// "coat2".
FolderFiles guest_files();

// 1 m to its back. Parts "body" and "saddle"; clips "stat", "walk" and "graze". A rider who is
// bound to "Ride" sits on the saddle and faces forward. The walk covers about 1 m a second. The
// body alone is also baked, as "beast_baked".
FolderFiles beast_files();

}  // namespace tools
