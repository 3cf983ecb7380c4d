// How lightning looks, and how its bolts are built.
#pragma once

#include "engine/lua/value_type.h"
#include "engine/math.h"

namespace client {

struct LightningLook {
    int maxReserve = 0;                            // bolts that are kept ready
    int maxNumOfLightning = 0;                     // that show at a time
    int frame = 0;                                 // frames that building one takes
    float polarAngle = 0;                          // how far it leans at most, degrees
    float minPolarRadius = 0, maxPolarRadius = 0;  // how far from the centre it strikes
    float minForkScale = 0, maxForkScale = 0;      // length of the forks
    float startHeightUpper = 0, startHeightLower = 0, endHeightUpper = 0, endHeightLower = 0;
    int minJitterIntensity = 0, maxJitterIntensity = 0;  // times that each piece is broken in two
    int minForkDensity = 0, maxForkDensity = 0;          // forks of forks
    engine::Color outsideColor, insideColor;
    float randomMidOffsetRadius = 0, randomRotation = 0;  // of a break; the second in degrees
    float widthAttenuation = 0, segmentWidth = 0;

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
