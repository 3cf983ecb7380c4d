/*
 * Declares the obstacle's centre and size as stored fields; NavMesh reads both.
 */
#include "engine/navigation/nav_obstacle.h"

#include "engine/object/describe.h"

namespace engine {

void NavObstacle::describe(Describe<NavObstacle>& c) {
    c.base<Component>().stored<&NavObstacle::center>("center").stored<&NavObstacle::size>("size");
}

}  // namespace engine
