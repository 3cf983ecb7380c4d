/*
 * Registers the physics classes and adds `Physics::step` to the frame's physics calls.
 */
#include "engine/physics/classes.h"

#include "engine/object/describe.h"
#include "engine/physics/box_collider_2d.h"
#include "engine/physics/physics.h"
#include "engine/physics/rigid_body.h"
#include "engine/physics/terrain_collider.h"
#include "engine/scene/frame.h"

namespace engine {

void add_physics_classes() {
    Classes::add<BoxCollider, BoxCollider2D, CapsuleCollider, Collider, MeshCollider, Physics,
                 RayHit, RigidBody, SphereCollider, TerrainCollider>();
    // A static's initializer runs once, so calling this function again doesn't add a second step.
    [[maybe_unused]] static const int once = Frame::physics.add(&Physics::step);
}

}  // namespace engine
