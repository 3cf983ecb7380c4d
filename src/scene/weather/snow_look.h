// How snowfall looks.
#pragma once

#include "engine/lua/value_type.h"
#include "engine/math.h"

namespace client {

// By default all values are 0, and with lifetimes of 0 no snow falls. `Snow::Apply` takes the
// whole struct at once, so a script can't change one value and keep the others. A new member also
// needs an entry in `fields`, or scripts have no way to pass it.
struct SnowLook {
    // The dome of cold air: two layers of one texture, which repeat and scroll.
    float coldDomeRadius = 0;
    // Each becomes a grey that colours its layer.
    float layer0Strength = 0, layer1Strength = 0;
    // `Apply` packs these four into one shader vector: tiling in x and y, scrolling in z and w.
    float layer0TilingU = 0, layer0TilingV = 0, layer0ScrollingU = 0, layer0ScrollingV = 0;
    // The layers share their texture, so equal numbers here and above would make them coincide.
    float layer1TilingU = 0, layer1TilingV = 0, layer1ScrollingU = 0, layer1ScrollingV = 0;
    engine::Vector4 coldDomeEffectColor{0};

    // Streaks that fall from a fixed height. Their emitter is a box, and their speed any between
    // two.
    engine::Vector4 stretchTint{0};
    // Together with the maximum this sets the rate: 300 streaks that live 6 seconds are born at 50
    // per second.
    float fixStretchLifetime = 0;
    int fixStretchMax = 0;
    // Counted from `movingRef`, straight up, and not from `heightRef`.
    float fixStretchHeight = 0;
    // The scale is width, depth ahead and height, in this order. The speeds are vectors in the
    // axes of the world, so falling takes a negative y.
    engine::Vector3 fixStretchEmitterScale{0}, fixStretchMinSpeed{0}, fixStretchMaxSpeed{0};

    // Streaks whose emitter lies on a sphere ahead, in a direction of two angles, in radians.
    float tanStretchLifetime = 0;
    int tanStretchMax = 0;
    // The third number of the scale is the thickness along the direction out of the sphere.
    engine::Vector3 tanStretchEmitterScale{0}, tanStretchMinSpeed{0}, tanStretchMaxSpeed{0};
    // The sphere's centre lies `tanStretchDistance` ahead of `movingRef`, level with it, and the
    // emitter this far from the centre.
    float tanStretchRadius = 0;
    int tanStretchDistance = 0;
    // Theta 0 puts the emitter straight above the centre. Phi turns it about the vertical, in the
    // axes of the world. Phi comes first here and in `fields`, whereas `on_sphere` takes theta
    // first.
    float tanStretchPhi = 0, tanStretchTheta = 0;

    // Single flakes, likewise.
    engine::Vector4 pieceTint{0};
    float pieceLifetime = 0;
    int pieceMax = 0;
    engine::Vector3 pieceEmitterScale{0};
    // Plain numbers, unlike the speeds of the streaks: they are the start speed, and the emitter
    // gives the direction.
    float pieceMinSpeed = 0, pieceMaxSpeed = 0;
    float pieceRadius = 0;
    int pieceDistance = 0;
    // These count from the player's own axes: with theta at half pi, phi 0 is to the right and phi
    // at half pi is ahead.
    float pieceDirectionPhi = 0, pieceDirectionTheta = 0;

    // In the order in which scripts pass them.
    static constexpr auto fields = [] {
        using T = SnowLook;
        using engine::lua::ValueField;
        // A tuple, since the members differ in type. The controller derives both the parameters
        // and their names from it, so an entry put in the middle shifts every script argument
        // after it.
        return std::tuple{ValueField{"coldDomeRadius", &T::coldDomeRadius},
                          ValueField{"layer0Strength", &T::layer0Strength},
                          ValueField{"layer1Strength", &T::layer1Strength},
                          ValueField{"layer0TilingU", &T::layer0TilingU},
                          ValueField{"layer0TilingV", &T::layer0TilingV},
                          ValueField{"layer0ScrollingU", &T::layer0ScrollingU},
                          ValueField{"layer0ScrollingV", &T::layer0ScrollingV},
                          ValueField{"layer1TilingU", &T::layer1TilingU},
                          ValueField{"layer1TilingV", &T::layer1TilingV},
                          ValueField{"layer1ScrollingU", &T::layer1ScrollingU},
                          ValueField{"layer1ScrollingV", &T::layer1ScrollingV},
                          ValueField{"coldDomeEffectColor", &T::coldDomeEffectColor},
                          ValueField{"stretchTint", &T::stretchTint},
                          ValueField{"fixStretchLifetime", &T::fixStretchLifetime},
                          ValueField{"fixStretchMax", &T::fixStretchMax},
                          ValueField{"fixStretchHeight", &T::fixStretchHeight},
                          ValueField{"fixStretchEmitterScale", &T::fixStretchEmitterScale},
                          ValueField{"fixStretchMinSpeed", &T::fixStretchMinSpeed},
                          ValueField{"fixStretchMaxSpeed", &T::fixStretchMaxSpeed},
                          ValueField{"tanStretchLifetime", &T::tanStretchLifetime},
                          ValueField{"tanStretchMax", &T::tanStretchMax},
                          ValueField{"tanStretchEmitterScale", &T::tanStretchEmitterScale},
                          ValueField{"tanStretchMinSpeed", &T::tanStretchMinSpeed},
                          ValueField{"tanStretchMaxSpeed", &T::tanStretchMaxSpeed},
                          ValueField{"tanStretchRadius", &T::tanStretchRadius},
                          ValueField{"tanStretchDistance", &T::tanStretchDistance},
                          ValueField{"tanStretchPhi", &T::tanStretchPhi},
                          ValueField{"tanStretchTheta", &T::tanStretchTheta},
                          ValueField{"pieceTint", &T::pieceTint},
                          ValueField{"pieceLifetime", &T::pieceLifetime},
                          ValueField{"pieceMax", &T::pieceMax},
                          ValueField{"pieceEmitterScale", &T::pieceEmitterScale},
                          ValueField{"pieceMinSpeed", &T::pieceMinSpeed},
                          ValueField{"pieceMaxSpeed", &T::pieceMaxSpeed},
                          ValueField{"pieceRadius", &T::pieceRadius},
                          ValueField{"pieceDistance", &T::pieceDistance},
                          ValueField{"pieceDirectionPhi", &T::pieceDirectionPhi},
                          ValueField{"pieceDirectionTheta", &T::pieceDirectionTheta}};
    }();
};

}  // namespace client
