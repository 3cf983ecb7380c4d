// How the splashes of rain look.
#pragma once

#include "engine/lua/value_type.h"
#include "engine/math.h"

namespace client {

struct RainSplashesLook {
    int maxParticles = 0;  // around the target
    int minParticles = 0;  // in each of the eight cells beside it
    float sideLen = 0;     // of a cell
    float splashSize = 0;
    float lifeTime = 0;  // seconds
    engine::Vector4 intensity{0};

    // In the order in which scripts pass them.
    static constexpr auto fields = [] {
        using T = RainSplashesLook;
        using engine::lua::ValueField;
        return std::tuple{ValueField{"maxParticles", &T::maxParticles},
                          ValueField{"minParticles", &T::minParticles},
                          ValueField{"sideLen", &T::sideLen},
                          ValueField{"splashSize", &T::splashSize},
                          ValueField{"lifeTime", &T::lifeTime},
                          ValueField{"intensity", &T::intensity}};
    }();
};

}  // namespace client
