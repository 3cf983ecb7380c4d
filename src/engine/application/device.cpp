/*
 * Keeps the one description of the machine and the size of the screen. `Screen::set_size` sends
 * its numbers through `possible_size`, which reads the texture limit from `Device::current()`; so
 * a device that is assigned later doesn't change a size that is already set. The `Reset` objects
 * name the state here that belongs to a single run of the game.
 */
#include "engine/application/device.h"

#include <algorithm>
#include <cmath>
#include <tuple>

#include "engine/application/quality.h"
#include "engine/object/describe.h"
#include "engine/reset.h"

namespace engine {
namespace {

const Reset reset{Device::current(), Quality::preset, Quality::pixel_lights, Quality::screen_waits};

}  // namespace

const Reset Screen::reset_{density,    orientation, turns_portrait, turns_upside_down,
                           turns_left, turns_right, width_,         height_};

GraphicsFeatures GraphicsFeatures::all() {
    // Designated initialisers have to keep the order in which the fields are declared.
    return {.name = "",
            .version = "OpenGL ES 3.0",
            .memory = 0,
            .pixel_fill_rate = -1,
            .largest_texture = 8192,
            .shader_level = 35,
            .image_effects = true,
            .stencil = true,
            .instancing = true,
            .half_float_textures = true,
            .half_float_targets = true,
            .packed_float_targets = true,
            .hdr_targets = true,
            .astc_rgb = true,
            .astc_rgba = true};
}

Device& Device::current() {
    // Built at the first call, so `reset` above can already use it while the program's static
    // objects are still being made.
    static Device device{.model = "",
                         .language = "en",
                         .processor = "",
                         .processors = 1,
                         .memory = 0,
                         .online = [] { return true; },
                         .graphics = GraphicsFeatures::all()};
    return device;
}

// Limits each side by itself, which may change the shape, and then shrinks both by the same
// factor, which keeps it but for rounding. With a limit of 8192, 10000 x 10000 becomes 8192 x
// 8192; that is twice `kMostPixels`, so both are divided by the root of 2, which gives 5792 x
// 5792. `largest_texture` must be at least 1, or `std::clamp` has no valid range.
std::pair<int, int> possible_size(int width, int height) {
    const int largest = Device::current().graphics.largest_texture;
    width = std::clamp(width, 1, largest);
    height = std::clamp(height, 1, largest);
    // Multiplied as `double`, since the product of two long sides may not fit an `int`.
    const double excess = double(width) * height / kMostPixels;
    if (excess <= 1) return {width, height};
    return {int(width / std::sqrt(excess)), int(height / std::sqrt(excess))};
}

// Compares after limiting: asking twice for 0 x 0 sets 1 x 1 and raises `resized` once. Both sides
// are stored before the event, so listeners read the new size.
void Screen::set_size(int width, int height) {
    std::tie(width, height) = possible_size(width, height);
    if (width == width_ && height == height_) return;
    width_ = width;
    height_ = height;
    resized();
}

// The lambdas go through `current()` when they are called, so they show a device that was assigned
// after this.
void Device::describe(Describe<Device>& c) {
    c.property<[] { return current().model; }>("model")
        .property<[] { return current().language; }>("language")
        .property<[] { return current().processor; }>("processor")
        .property<[] { return current().processors; }>("processors")
        .property<[] { return current().memory; }>("memory")
        .property<[] { return current().online(); }>("online")
        .property<[] { return current().graphics.name; }>("graphics")
        .property<[] { return current().graphics.version; }>("graphicsVersion")
        .property<[] { return current().graphics.shader_level; }>("shaderLevel")
        .property<[] { return current().graphics.memory; }>("graphicsMemory");
}

void Screen::describe(Describe<Screen>& c) {
    c.property<&Screen::width>("width")
        .property<&Screen::height>("height")
        .property<&Screen::density>("density")
        .property<&Screen::orientation>("orientation")
        .enumeration<Orientation>("Orientation",
                                  {{"Portrait", Orientation::kPortrait},
                                   {"PortraitUpsideDown", Orientation::kPortraitUpsideDown},
                                   {"LandscapeLeft", Orientation::kLandscapeLeft},
                                   {"LandscapeRight", Orientation::kLandscapeRight}});
}

}  // namespace engine
