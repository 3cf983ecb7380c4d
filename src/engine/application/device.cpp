#include "engine/application/device.h"

namespace engine {

Device& Device::current() {
    static Device device;
    return device;
}

void Screen::set_size(int width, int height) {
    if (width == width_ && height == height_) return;
    width_ = width;
    height_ = height;
    resized();
}

}  // namespace engine
