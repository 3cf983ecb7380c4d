// `Device` and `Screen`: what the game runs on.
//
//     if (Device::current().graphics.instancing) draw_all_at_once();
//
// Whoever starts the game says all of it in one place, once there is a graphics device:
// `Device::current() = device_here(...)` (`app/desktop/phone/desktop_machine.h`). No field has a
// value of its own, so the compiler complains of one that is left out there. Until then, as in most
// tests, it is a device that can do everything: whoever needs another changes that one.
#pragma once

#include <string>
#include <utility>

#include "engine/application/event.h"
#include "engine/reset.h"

namespace engine {

template <typename T>
class Describe;

// What the graphics device tells of itself.
struct GraphicsFeatures {
    std::string name, version;
    int memory;           // MB; 0 when it doesn't tell
    int pixel_fill_rate;  // -1 when it doesn't tell
    int largest_texture;  // pixels of a side
    int shader_level;     // 35 for OpenGL ES 3.0, 45 for 3.1, 50 above
    bool image_effects;
    bool stencil;
    bool instancing;
    bool half_float_textures;
    bool half_float_targets;
    bool packed_float_targets;  // 11, 11 and 10 bits
    bool hdr_targets;
    bool astc_rgb, astc_rgba;

    static GraphicsFeatures all();
};

struct Device {
    std::string model;
    std::string language;  // two letters, in lower case; "zh-hant" for traditional Chinese
    std::string processor;
    int processors;
    int memory;        // MB
    bool (*online)();  // whether there is a network now: it asks the system each time
    GraphicsFeatures graphics;

    static Device& current();

    static void describe(Describe<Device>& c);
};

// The size of a picture that is asked for with this one: no side is longer than a texture can be,
// and the whole has no more pixels than the largest screens. Two of the longest sides would take
// gigabytes.
inline constexpr int kMostPixels = 1 << 25;
std::pair<int, int> possible_size(int width, int height);

enum class Orientation { kPortrait, kPortraitUpsideDown, kLandscapeLeft, kLandscapeRight };

class Screen {
public:
    static int width() { return width_; }
    static int height() { return height_; }
    // Kept within `possible_size`. Raises `resized` when it changes.
    static void set_size(int width, int height);
    static inline Event<> resized;

    static inline float density = 160;  // pixels an inch

    static inline Orientation orientation = Orientation::kLandscapeLeft;
    // Which orientations the screen may turn to by itself.
    static inline bool turns_portrait = false;
    static inline bool turns_upside_down = false;
    static inline bool turns_left = true;
    static inline bool turns_right = true;

    static void describe(Describe<Screen>& c);

private:
    static inline int width_ = 1280, height_ = 720;
    static const Reset reset_;
};

}  // namespace engine
