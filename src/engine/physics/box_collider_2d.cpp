/*
 * Names the box's three public fields twice, as stored members and as properties, with no setter
 * in between: a change has no further effect here.
 */
#include "engine/physics/box_collider_2d.h"

#include "engine/object/describe.h"

namespace engine {

void BoxCollider2D::describe(Describe<BoxCollider2D>& c) {
    c.base<Component>()
        .stored<&BoxCollider2D::offset>("offset")
        .stored<&BoxCollider2D::size>("size")
        .stored<&BoxCollider2D::trigger>("isTrigger")
        .property<&BoxCollider2D::offset>("offset")
        .property<&BoxCollider2D::size>("size")
        .property<&BoxCollider2D::trigger>("isTrigger");
}

}  // namespace engine
