// WebP files that hold exactly the given pixels.
#pragma once

#include <webp/encode.h>

#include <functional>

#include "core/data/bytes.h"
#include "engine/math.h"

namespace client {

// `color` is asked for each pixel, rows from the top.
inline Bytes webp_file(int width, int height,
                       const std::function<engine::Color32(int x, int y)>& color) {
    std::vector<engine::Color32> pixels;
    for (int y = 0; y < height; ++y) {
        for (int x = 0; x < width; ++x) pixels.push_back(color(x, y));
    }
    std::uint8_t* file = nullptr;
    const std::size_t size = WebPEncodeLosslessRGBA(
        reinterpret_cast<const std::uint8_t*>(pixels.data()), width, height, width * 4, &file);
    Bytes bytes(file, file + size);
    WebPFree(file);
    return bytes;
}

inline Bytes webp_file(int width, int height, engine::Color32 color) {
    return webp_file(width, height, [color](int, int) { return color; });
}

}  // namespace client
