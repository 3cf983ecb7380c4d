// Round paving for "Scene/Ground", in rings of flagstones. Their tops are level with the mesh's
// origin.
#pragma once

#include <string>
#include <vector>

namespace tools {

// A single stone is a whole disc. Borders are dark and even.
struct StoneRing {
    float from, to;  // metres from the middle
    int stones;
    bool border = false;
};

std::string flagstones(const std::string& name, unsigned seed, const std::vector<StoneRing>& rings);

}  // namespace tools
