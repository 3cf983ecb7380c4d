/*
 * Gathers turns in three parts, about the world's axes, an absolute rotation and about the model's
 * own axes, and applies them to the object once.
 */
#include "model/state/early_turns.h"

#include <utility>

#include "engine/rotations.h"

namespace client {

using engine::Quaternion;

void EarlyTurns::turn(engine::Vector3 axis, float degrees, engine::Transform::Space relativeTo) {
    const Quaternion turn = engine::rotation_around(axis, degrees);
    if (relativeTo == engine::Transform::Space::kSelf) {
        own_ = own_ * turn;
    } else {
        in_world_ = turn * in_world_;
    }
}

void EarlyTurns::turn_to(Quaternion rotation) {
    in_world_ = own_ = kNone;
    between_ = rotation;
}

// World turns multiply from the left, own ones from the right. The exchange leaves nothing to
// apply twice.
void EarlyTurns::hand_over(engine::Transform& object) {
    const EarlyTurns all = std::exchange(*this, {});
    object.set_rotation(all.in_world_ * all.between_.value_or(object.rotation()) * all.own_);
}

}  // namespace client
