/*
 * Wraps libwebp: reads a file's header, and decodes the file into memory that can be handed from
 * one picture to the next. A status other than OK becomes a `WebpError`. Nothing is shared between
 * calls, so threads can decode side by side.
 */
#include "resources/pictures/webp_image.h"

#include <webp/decode.h>

#include <string>

namespace client {
namespace {

using engine::TextureFormat;

// Indexed by the status code, so the order must be that of the library's enum.
constexpr const char* kStatusNames[]{
    "VP8_STATUS_OK",
    "VP8_STATUS_OUT_OF_MEMORY",
    "VP8_STATUS_INVALID_PARAM",
    "VP8_STATUS_BITSTREAM_ERROR",
    "VP8_STATUS_UNSUPPORTED_FEATURE",
    "VP8_STATUS_SUSPENDED",
    "VP8_STATUS_USER_ABORT",
    "VP8_STATUS_NOT_ENOUGH_DATA",
};

void check(VP8StatusCode status, const char* operation) {
    if (status == VP8_STATUS_OK) return;
    throw WebpError(std::string("Failed ") + operation + " with error " + kStatusNames[status] +
                    ".");
}

WEBP_CSP_MODE mode_of(TextureFormat format) {
    switch (format) {
        case TextureFormat::kRgb565:
            return MODE_RGB_565;
        case TextureFormat::kRgb24:
            return MODE_RGB;
        default:
            return MODE_RGBA;
    }
}

}  // namespace

WebpInfo read_webp_info(std::span<const std::uint8_t> file) {
    WebPBitstreamFeatures features;
    check(WebPGetFeatures(file.data(), file.size(), &features), "WebPGetFeatures");
    return {features.width, features.height, features.has_alpha != 0};
}

WebpImage decode_webp(std::span<const std::uint8_t> file, int width, int height,
                      TextureFormat format, WebpImage used) {
    WebpImage image{width, height, format, std::move(used.pixels), used.room};
    const std::size_t size = image.row() * static_cast<std::size_t>(height);
    // Memory is replaced only when it is too small: a buffer from 512 x 512 RGB565, 524,288 bytes,
    // also serves 256 x 256 RGBA32, which needs 262,144. `room` may thus exceed the picture.
    if (image.room < size) {
        image.pixels = std::make_unique_for_overwrite<std::uint8_t[]>(size);
        image.room = size;
    }

    WebPDecoderConfig config;
    if (!WebPInitDecoderConfig(&config)) {
        throw WebpError("WebPInitDecoderConfig failed. Wrong version?");
    }
    // Scaling to its own size would double the time.
    const WebpInfo info = read_webp_info(file);
    image.full_size = {info.width, info.height};
    config.options.use_scaling = width != info.width || height != info.height;
    config.options.scaled_width = width;
    config.options.scaled_height = height;
    config.options.no_fancy_upsampling = 1;
    config.options.flip = 1;
    config.output.colorspace = mode_of(format);
    // The library writes straight into `image.pixels` and doesn't own it, so there is no output
    // buffer of its own to free.
    config.output.is_external_memory = 1;
    config.output.u.RGBA = {image.pixels.get(), static_cast<int>(image.row()), size};
    check(WebPDecode(file.data(), file.size(), &config), "WebPDecode");

    if (format == TextureFormat::kRgb565) {
        // The library writes the high byte first.
        auto* pixels = image.pixels.get();
        // Pure red comes as F8 00 and becomes 00 F8, which a little-endian machine reads as
        // 0xF800.
        for (std::size_t i = 0; i < size; i += 2) std::swap(pixels[i], pixels[i + 1]);
    }
    return image;
}

}  // namespace client
