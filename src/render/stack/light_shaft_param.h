// How light shafts look: `LightShaftParam` as a part of a sky's parameters, and
// `MyLightShaftsSettings`, the same as a component. The gradients go by the solar time.
#pragma once

#include "engine/animation/gradient.h"
#include "engine/scene/component.h"

namespace client {

enum class SunShaftsResolution { Low, Normal, High };  // a quarter, half, all of the camera's size
enum class ShaftsScreenBlendMode { Screen, Add };

struct LightShaftParam {
    SunShaftsResolution resolution = SunShaftsResolution::Normal;
    ShaftsScreenBlendMode screenBlendMode = ShaftsScreenBlendMode::Screen;  // only stored
    bool useDepthTexture = true;                                            // likewise
    engine::Gradient lightShaftsColorSun, lightShaftsColorMoon;
    engine::Gradient thresholdColorSun, thresholdColorMoon;  // what is brighter sends shafts
    float blurRadius = 6;                                    // in 1/768 of the way to the light
    float intensity = 0.6f;
    float maxRadius = 10;  // how far from the light they begin, in widths of the picture

    static void describe(engine::Describe<LightShaftParam>& c);
};

class MyLightShaftsSettings : public engine::Component, public LightShaftParam {
public:
    static void describe(engine::Describe<MyLightShaftsSettings>& c);
};

}  // namespace client
