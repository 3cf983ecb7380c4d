// `Quality`: how much the engine may spend on the picture. The game sets it; the window goes by its
// `screen_waits`, and whoever lights the scene by its `pixel_lights`.
//
//     Quality::use_preset(2);
//     Quality::pixel_lights = 2;          // differs from the preset from here on
#pragma once

#include <array>

namespace engine {

template <typename T>
class Describe;

struct Quality {
    struct Preset {
        int pixel_lights;  // how many lights reach each pixel; further ones count by vertex
        int screen_waits;  // screen refreshes to wait for before a frame shows
    };
    // Low, medium, high, and for films.
    static constexpr std::array<Preset, 4> presets = {{{0, 0}, {1, 0}, {2, 1}, {4, 1}}};

    static inline int preset = 0;
    static inline int pixel_lights = 0;
    static inline int screen_waits = 0;

    // Takes over all values of the preset; one that doesn't exist changes nothing.
    static void use_preset(int number) {
        if (number < 0 || number >= static_cast<int>(presets.size())) return;
        preset = number;
        pixel_lights = presets[number].pixel_lights;
        screen_waits = presets[number].screen_waits;
    }

    static void describe(Describe<Quality>& c);  // scripts know it as `QualitySettings`
};

}  // namespace engine
