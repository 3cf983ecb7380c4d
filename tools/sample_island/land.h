// The lie of the island, and what stands on it. North is +z, and the paved circle is in the middle.
//
// From it come the ground, the sea around it and the walk map; everything else is placed by it.
#pragma once

#include <string>
#include <vector>

#include "tools/sample_island/modeler.h"

namespace tools::land {

inline constexpr float kSea = -1.3f;
inline constexpr float kPaved = 5.6f;          // the circle's radius
inline constexpr Vector2 kShelter{-14, 5.6f};  // stands on a level place
inline constexpr float kShelterHeight = -0.2f;
inline constexpr float kMapSide = 64;  // of the walk map, in cells of a metre

float coast(float turn);   // how far the waterline is, that way from +z towards +x in radians
float inland(Vector2 at);  // metres from the waterline; negative in the sea
float height(Vector2 at);  // of the ground
Vector3 on_ground(Vector2 at);
float path(Vector2 at);  // 1 on a beaten path, 0 away from all

struct Thing {
    enum Kind { kOak, kPine, kBush, kRock };
    Kind kind;
    int variant;
    Vector2 at;
    float turn, size;
};
const std::vector<Thing>& things();

std::string ground_mesh();  // for "Scene/Ground"
std::string sea_mesh();     // for "Scene/Water": shallow where its vertices are clear
std::string walk_map();     // its lower left cell lies at -kMapSide / 2

// The coordinates by which a vertex tells "Scene/Ground" what covers it.
struct Cover {
    float grass = 0, sand = 0, dirt = 0, rock = 0;
    Coat coat(Vector3 tint) const { return {tint, 1, {grass, sand}, {dirt, rock}}; }
};

}  // namespace tools::land
