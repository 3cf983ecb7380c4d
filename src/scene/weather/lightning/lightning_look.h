// How lightning looks, and how its bolts are built.
#pragma once

#include "engine/lua/value_type.h"
#include "engine/math.h"

namespace client {

struct LightningLook {
    int maxReserve = 0;                                // bolts that are kept ready
    int maxNumOfLightning = 0;                         // that show at a time
    int frame = 10;                                    // frames that building one takes
    float polarAngle = 60;                             // how far it leans at most, degrees
    float minPolarRadius = 170, maxPolarRadius = 200;  // how far from the centre it strikes
    float minForkScale = 1, maxForkScale = 3;          // length of the forks
    float startHeightUpper = 20, startHeightLower = 10, endHeightUpper = 5, endHeightLower = 0;
    int minJitterIntensity = 8, maxJitterIntensity = 10;  // times that each piece is broken in two
    int minForkDensity = 0, maxForkDensity = 3;           // forks of forks
    engine::Color outsideColor{1, 1, 1, 1}, insideColor{1, 1, 1, 1};
    float randomMidOffsetRadius = 0.2f, randomRotation = 40;  // of a break; the second in degrees
    float widthAttenuation = 0.5f, segmentWidth = 0.2f;

    // In the order in which scripts pass them.
    static constexpr auto fields = [] {
        using T = LightningLook;
        using engine::lua::ValueField;
        return std::tuple{ValueField{"maxReserve", &T::maxReserve},
                          ValueField{"maxNumOfLightning", &T::maxNumOfLightning},
                          ValueField{"frame", &T::frame},
                          ValueField{"polarAngle", &T::polarAngle},
                          ValueField{"minPolarRadius", &T::minPolarRadius},
                          ValueField{"maxPolarRadius", &T::maxPolarRadius},
                          ValueField{"minForkScale", &T::minForkScale},
                          ValueField{"maxForkScale", &T::maxForkScale},
                          ValueField{"startHeightUpper", &T::startHeightUpper},
                          ValueField{"startHeightLower", &T::startHeightLower},
                          ValueField{"endHeightUpper", &T::endHeightUpper},
                          ValueField{"endHeightLower", &T::endHeightLower},
                          ValueField{"minJitterIntensity", &T::minJitterIntensity},
                          ValueField{"maxJitterIntensity", &T::maxJitterIntensity},
                          ValueField{"minForkDensity", &T::minForkDensity},
                          ValueField{"maxForkDensity", &T::maxForkDensity},
                          ValueField{"outsideColor", &T::outsideColor},
                          ValueField{"insideColor", &T::insideColor},
                          ValueField{"randomMidOffsetRadius", &T::randomMidOffsetRadius},
                          ValueField{"randomRotation", &T::randomRotation},
                          ValueField{"widthAttenuation", &T::widthAttenuation},
                          ValueField{"segmentWidth", &T::segmentWidth}};
    }();
};

}  // namespace client
