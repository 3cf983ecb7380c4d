#include "engine/application/device.h"

#include <algorithm>

#include "engine/application/quality.h"
#include "engine/object/describe.h"
#include "engine/reset.h"

namespace engine {
namespace {

const Reset reset{Device::current(), Quality::preset, Quality::pixel_lights, Quality::screen_waits};

}  // namespace

const Reset Screen::reset_{turns_portrait, turns_upside_down, turns_left, turns_right, width_,
                           height_};

Device& Device::current() {
    static Device device;
    return device;
}

void Screen::set_size(int width, int height) {
    width = std::clamp(width, 1, Device::current().largest_texture);
    height = std::clamp(height, 1, Device::current().largest_texture);
    if (width == width_ && height == height_) return;
    width_ = width;
    height_ = height;
    resized();
}

void Device::describe(Describe<Device>& c) {
    c.property<[] { return current().model; }>("model")
        .property<[] { return current().language; }>("language")
        .property<[] { return current().processor; }>("processor")
        .property<[] { return current().processors; }>("processors")
        .property<[] { return current().memory; }>("memory")
        .property<[] { return current().online; }>("online")
        .property<[] { return current().graphics; }>("graphics")
        .property<[] { return current().graphics_version; }>("graphicsVersion")
        .property<[] { return current().shader_level; }>("shaderLevel")
        .property<[] { return current().graphics_memory; }>("graphicsMemory");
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
