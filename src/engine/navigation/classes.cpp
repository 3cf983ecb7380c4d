/*
 * Registers the seven navigation types with Classes in one call, so a new type must be added to
 * its list.
 */
#include "engine/navigation/classes.h"

#include "engine/navigation/nav_agent.h"
#include "engine/navigation/nav_obstacle.h"
#include "engine/navigation/nav_surface.h"
#include "engine/object/class_info.h"

namespace engine {

void add_navigation_classes() {
    Classes::add<NavAgent, NavHit, NavMesh, NavObstacle, NavPath, NavSurface, NavTriangles>();
}

}  // namespace engine
