// `EarlyTurns`: how a model was turned before it had its object. That takes them over when it
// comes.
#pragma once

#include <optional>

#include "engine/scene/transform.h"

namespace client {

class EarlyTurns {
public:
    void turn(engine::Vector3 axis, float degrees, engine::Transform::Space relativeTo);
    void turn_to(engine::Quaternion rotation);  // whatever came before
    void hand_over(engine::Transform& object);

private:
    static constexpr engine::Quaternion kNone{1, 0, 0, 0};

    engine::Quaternion in_world_ = kNone, own_ = kNone;
    std::optional<engine::Quaternion> between_;  // else what the object comes with
};

}  // namespace client
