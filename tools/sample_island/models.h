// The things that stand on the island, each as a mesh, and the pictures that cover them.
//
// "leaves.png" and "ground.png" are in greys: the materials give them the season's colours.
#pragma once

#include "tools/recipe.h"

namespace tools {

// "oak0" to "oak2", "pine0" to "pine2" and "bush0" to "bush2", with bark and leaves as their two
// parts; "blade" and "flower"; and the picture "leaves". How far a vertex gives to the wind is in
// its second coordinates, so trees can be combined.
FolderFiles plants();

// "rock0" to "rock2", and for "Scene/Ground" too: "paving" and "wall". In paint: "gate_leaf", which
// turns about its origin, "lever", "lever_arm" and "lighthouse", whose "lantern" is a mesh of its
// own.
FolderFiles stones();

// Six posts carry a tiled roof over a paved floor: "shelter_frame", "shelter_roof", "shelter_floor"
// for "Scene/Ground", and the glowing "shelter_lamp".
FolderFiles shelter();

// "pillar" for "Scene/Ground", its "setting" in paint, and the "crystal" that hovers over it with
// its tips 1 from its middle.
FolderFiles shrine();

std::string ground_picture();  // grass, sand, dirt and rock, in a channel each

}  // namespace tools
