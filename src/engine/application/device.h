// `Device` and `Screen`: what the game runs on. The back end fills them in at start-up; tests set
// what they need.
#pragma once

#include <string>

#include "engine/application/event.h"
#include "engine/reset.h"

namespace engine {

template <typename T>
class Describe;

struct Device {
    std::string model;
    std::string language = "en";  // two letters, in lower case; "zh-hant" for traditional Chinese
    std::string processor;
    int processors = 1;
    int memory = 0;  // MB
    bool online = true;

    std::string graphics;
    std::string graphics_version;
    int graphics_memory = 0;     // MB
    int largest_texture = 8192;  // pixels of a side
    int shader_level = 35;       // OpenGL ES 3.0; 45 for 3.1, 50 above
    int pixel_fill_rate = -1;
    bool image_effects = true;
    bool stencil = true;
    bool instancing = true;
    bool half_float_textures = true;
    bool half_float_targets = true;
    bool packed_float_targets = true;  // 11, 11 and 10 bits
    bool hdr_targets = true;
    bool astc_rgb = true;
    bool astc_rgba = true;

    static Device& current();

    static void describe(Describe<Device>& c);
};

enum class Orientation { kPortrait, kPortraitUpsideDown, kLandscapeLeft, kLandscapeRight };

class Screen {
public:
    static int width() { return width_; }
    static int height() { return height_; }
    // Kept within what a texture can have. Raises `resized` when it changes.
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
