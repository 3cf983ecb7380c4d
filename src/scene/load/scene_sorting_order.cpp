/*
 * Sets one stored number on a whole tree of renderers, once, on waking; renderers added afterwards
 * and later changes of `order` have no effect here.
 */
#include "scene/load/scene_sorting_order.h"

#include "engine/graphics/meshes/renderer.h"
#include "engine/object/describe.h"
#include "engine/scene/scene_object.h"

namespace client {

void SceneSortingOrder::awake() {
    for (engine::Renderer* renderer : object().components_in_children<engine::Renderer>()) {
        renderer->set_sorting_order(order);
    }
}

void SceneSortingOrder::describe(engine::Describe<SceneSortingOrder>& c) {
    c.base<Component>().stored<&SceneSortingOrder::order>("order");
}

}  // namespace client
