// PNG and JPEG files as plain pixels and back. Safe on any bytes and any thread.
#pragma once

#include <cstdint>
#include <optional>
#include <span>
#include <vector>

#include "engine/math.h"

namespace engine {

struct Image {
    int width = 0, height = 0;
    std::vector<Color32> pixels;  // rows bottom up
};

// None when the bytes are neither, or damaged.
std::optional<Image> decode_image(std::span<const std::uint8_t> file);

std::vector<std::uint8_t> encode_png(const Image& image);
std::vector<std::uint8_t> encode_jpeg(const Image& image, int quality);

}  // namespace engine
