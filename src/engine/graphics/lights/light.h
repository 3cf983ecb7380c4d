// `Light`: a light from infinitely far away, which shines along its object's forward axis, and
// `RenderSettings`: the light that comes from all of the sky.
//
// The engine lights nothing itself. Each camera tells shaders, as global values:
//
//     _TowardTheLight     towards the first light that is active; zero without one
//     _LightColor         its colour times its intensity; zero without one
//     _AmbientSkyColor    `RenderSettings::ambient_sky_color`
//     _PixelLights        `Quality::pixel_lights`
#pragma once

#include "engine/graphics/marks/active_list.h"
#include "engine/math.h"

namespace engine {

class Light : public ActiveList<Light> {
public:
    Color color{1, 1, 1, 1};
    float intensity = 1;

    // For cameras: sets the values above.
    static void publish();

    static void describe(Describe<Light>& c);
};

struct RenderSettings {
    static constexpr Color kDarkSky{0, 0, 0, 1};  // with which each scene begins
    static inline Color ambient_sky_color = kDarkSky;

    static void describe(Describe<RenderSettings>& c);
};

// Scripts add one to a camera that shall show the flares of lights, and switch it. No light has a
// flare, so it draws nothing.
class FlareLayer : public Component {
public:
    static void describe(Describe<FlareLayer>& c);
};

}  // namespace engine
