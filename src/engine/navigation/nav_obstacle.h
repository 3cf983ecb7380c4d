// `NavObstacle`: an upright box that paths go around, for as long as it is active. It stands in its
// object's space, and may be moved and turned about the vertical at any time.
#pragma once

#include "engine/graphics/marks/active_list.h"
#include "engine/math.h"

namespace engine {

class NavObstacle : public ActiveList<NavObstacle> {
public:
    Vector3 center{0}, size{1};

    static void describe(Describe<NavObstacle>& c);
};

}  // namespace engine
