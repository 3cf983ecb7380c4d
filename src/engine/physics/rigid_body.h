// `RigidBody`: marks an object, with the colliders on it and below, as one that moves, so that
// triggers notice it. Its settings are held for whoever asks; nothing simulates them.
#pragma once

#include "engine/scene/component.h"

namespace engine {

class RigidBody : public Component {
public:
    bool kinematic = false;  // moved by the game alone
    bool gravity = true;
    int constraints = 0;  // bits: position x 2, y 4, z 8; rotation x 16, y 32, z 64

    static void describe(Describe<RigidBody>& c);
};

}  // namespace engine
