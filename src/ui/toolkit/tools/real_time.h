// `RealTime`: the toolkit's clock, in seconds. It runs on while the game is slowed or paused.
#pragma once

#include "engine/application/time.h"

namespace client {

class RealTime {
public:
    static float time() { return static_cast<float>(engine::Time::unscaled_now()); }
    static float deltaTime() { return engine::Time::unscaled_delta(); }
};

}  // namespace client
