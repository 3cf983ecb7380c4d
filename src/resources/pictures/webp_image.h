// Reads WebP pictures into pixels that textures take as they are: rows bottom up and without gaps,
// numbers in the machine's order.
//
//     const WebpInfo info = read_webp_info(file);
//     const WebpImage image = decode_webp(file, info.width / 2, info.height / 2, format);
//
// Any thread.
#pragma once

#include <cstddef>
#include <cstdint>
#include <memory>
#include <span>
#include <stdexcept>

#include "engine/graphics/textures/texture_2d.h"

namespace client {

// The file is damaged.
struct WebpError : std::runtime_error {
    using std::runtime_error::runtime_error;
};

struct WebpInfo {
    int width = 1, height = 1;
    bool alpha = false;
};

struct WebpImage {
    int width = 0, height = 0;
    engine::TextureFormat format = engine::TextureFormat::kRgba32;
    std::unique_ptr<std::uint8_t[]> pixels;
    std::size_t room = 0;  // bytes that `pixels` can hold
    engine::Texture2D::Size full_size{0, 0};

    std::size_t row() const {
        return static_cast<std::size_t>(width) *
               static_cast<std::size_t>(engine::pixel_size(format));
    }
    std::span<const std::uint8_t> bytes() const {
        return {pixels.get(), row() * static_cast<std::size_t>(height)};
    }
};

WebpInfo read_webp_info(std::span<const std::uint8_t> file);

// Scales the picture to that size. `format` is RGBA32, RGB24 or RGB565. The memory of `used`, which
// nobody needs any more, serves again.
WebpImage decode_webp(std::span<const std::uint8_t> file, int width, int height,
                      engine::TextureFormat format, WebpImage used = {});

}  // namespace client
