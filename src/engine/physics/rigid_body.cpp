/*
 * Describes the three settings of `RigidBody`, each under one name both as stored and as a
 * property, on top of what `Component` describes.
 */
#include "engine/physics/rigid_body.h"

#include "engine/object/describe.h"

namespace engine {

void RigidBody::describe(Describe<RigidBody>& c) {
    c.base<Component>()
        .stored<&RigidBody::kinematic>("isKinematic")
        .stored<&RigidBody::gravity>("useGravity")
        .stored<&RigidBody::constraints>("constraints")
        .property<&RigidBody::kinematic>("isKinematic")
        .property<&RigidBody::gravity>("useGravity")
        .property<&RigidBody::constraints>("constraints");
}

}  // namespace engine
