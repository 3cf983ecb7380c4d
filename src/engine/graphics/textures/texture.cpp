/*
 * Holds the size limits that textures are checked against before they are made, and the names
 * under which scripts reach the settings that all textures share.
 */
#include "engine/graphics/textures/texture.h"

#include <stdexcept>

#include "engine/application/device.h"
#include "engine/object/describe.h"

namespace engine {

// Checks upper limits only. `Texture2D` itself raises sides below 1 to 1.
void Texture::check_size(int width, int height) {
    const int largest = Device::current().graphics.largest_texture;
    if (width > largest || height > largest) {
        throw std::invalid_argument("a side can have " + std::to_string(largest) +
                                    " pixels at most");
    }
    // Widened to 64 bits before the multiplication, as two sides that pass one by one can still
    // overflow an int together: 65536 * 65536 is 2^32.
    if (std::int64_t{width} * height <= kMostPixels) return;
    throw std::invalid_argument("a texture can have " + std::to_string(kMostPixels) +
                                " pixels at most");
}

void Texture::describe(Describe<Texture>& c) {
    c.base<Asset>()
        .enumeration<FilterMode>("Filter", {{"Point", FilterMode::kPoint},
                                            {"Bilinear", FilterMode::kBilinear},
                                            {"Trilinear", FilterMode::kTrilinear}})
        .enumeration<WrapMode>("Wrap", {{"Repeat", WrapMode::kRepeat},
                                        {"Clamp", WrapMode::kClamp},
                                        {"Mirror", WrapMode::kMirror}})
        .property<&Texture::width>("width")
        .property<&Texture::height>("height")
        .property<&Texture::filter, &Texture::set_filter>("filter")
        .property<&Texture::wrap, &Texture::set_wrap>("wrap")
        .property<&Texture::anisotropy, &Texture::set_anisotropy>("anisotropy");
}

}  // namespace engine
