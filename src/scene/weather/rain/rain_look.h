// How rain looks.
#pragma once

#include "engine/lua/value_type.h"
#include "engine/math.h"

namespace client {

// A plain aggregate: braces fill it in the order of declaration, which is also the order of
// `fields`, so the two are best kept in step. A new member reaches scripts through `fields` only
// once it has an entry there. Everything starts at zero, the colour's alpha included.
struct RainLook {
    engine::Color rainColor{0, 0, 0, 0};
    float rainSpeed = 0;               // units a second
    // So 0.5 is 45 degrees and 1 is 90. As these are turns and not a direction, there is no length
    // to normalize.
    float rainDirX = 0, rainDirZ = 0;  // how far it slants about each axis, in quarter turns

    // Four layers, from near to far: how fast and how often the texture repeats, how bright it is,
    // how deep the layer is, and what is too faint to show.
    float layer1SpeedX = 0, layer1SpeedY = 0, layer1TilingU = 0, layer1TilingV = 0;
    // The seven values of the first layer are the 5th to the 11th that scripts pass. Each further
    // layer adds seven: the second starts at the 12th, the third at the 19th, the fourth at the
    // 26th.
    float layer1Brightness = 0, layer1CoveredDistance = 0, layer1CutOff = 0;
    float layer2SpeedX = 0, layer2SpeedY = 0, layer2TilingU = 0, layer2TilingV = 0;
    float layer2Brightness = 0, layer2CoveredDistance = 0, layer2CutOff = 0;
    float layer3SpeedX = 0, layer3SpeedY = 0, layer3TilingU = 0, layer3TilingV = 0;
    float layer3Brightness = 0, layer3CoveredDistance = 0, layer3CutOff = 0;
    float layer4SpeedX = 0, layer4SpeedY = 0, layer4TilingU = 0, layer4TilingV = 0;
    float layer4Brightness = 0, layer4CoveredDistance = 0, layer4CutOff = 0;

    // The last of the 33 values. Scripts know it by the string in `fields`, which doesn't follow
    // when the member is renamed.
    float movingThreshhold = 0;  // from that speed of the camera on, the rain leans against it

    // In the order in which scripts pass them.
    static constexpr auto fields = [] {
        using T = RainLook;
        using engine::lua::ValueField;
        // Each entry ties a name to a pointer to its member. It is a tuple and not an array
        // because pointers to a colour and to a float member have different types. The position
        // counts: an entry put into the middle shifts every later value by one, and as nearly all
        // are floats, no type error would tell.
        return std::tuple{ValueField{"rainColor", &T::rainColor},
                          ValueField{"rainSpeed", &T::rainSpeed},
                          ValueField{"rainDirX", &T::rainDirX},
                          ValueField{"rainDirZ", &T::rainDirZ},
                          ValueField{"layer1SpeedX", &T::layer1SpeedX},
                          ValueField{"layer1SpeedY", &T::layer1SpeedY},
                          ValueField{"layer1TilingU", &T::layer1TilingU},
                          ValueField{"layer1TilingV", &T::layer1TilingV},
                          ValueField{"layer1Brightness", &T::layer1Brightness},
                          ValueField{"layer1CoveredDistance", &T::layer1CoveredDistance},
                          ValueField{"layer1CutOff", &T::layer1CutOff},
                          ValueField{"layer2SpeedX", &T::layer2SpeedX},
                          ValueField{"layer2SpeedY", &T::layer2SpeedY},
                          ValueField{"layer2TilingU", &T::layer2TilingU},
                          ValueField{"layer2TilingV", &T::layer2TilingV},
                          ValueField{"layer2Brightness", &T::layer2Brightness},
                          ValueField{"layer2CoveredDistance", &T::layer2CoveredDistance},
                          ValueField{"layer2CutOff", &T::layer2CutOff},
                          ValueField{"layer3SpeedX", &T::layer3SpeedX},
                          ValueField{"layer3SpeedY", &T::layer3SpeedY},
                          ValueField{"layer3TilingU", &T::layer3TilingU},
                          ValueField{"layer3TilingV", &T::layer3TilingV},
                          ValueField{"layer3Brightness", &T::layer3Brightness},
                          ValueField{"layer3CoveredDistance", &T::layer3CoveredDistance},
                          ValueField{"layer3CutOff", &T::layer3CutOff},
                          ValueField{"layer4SpeedX", &T::layer4SpeedX},
                          ValueField{"layer4SpeedY", &T::layer4SpeedY},
                          ValueField{"layer4TilingU", &T::layer4TilingU},
                          ValueField{"layer4TilingV", &T::layer4TilingV},
                          ValueField{"layer4Brightness", &T::layer4Brightness},
                          ValueField{"layer4CoveredDistance", &T::layer4CoveredDistance},
                          ValueField{"layer4CutOff", &T::layer4CutOff},
                          ValueField{"movingThreshhold", &T::movingThreshhold}};
    }();
};

}  // namespace client
