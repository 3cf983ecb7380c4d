#include "tools/webp_file.h"

#include <webp/encode.h>

#include <stdexcept>

namespace tools {

std::optional<std::string> encode_webp(const engine::Image& image, WebpQuality quality) {
    WebPConfig config;
    WebPPicture picture;
    WebPMemoryWriter file;
    if (!WebPConfigInit(&config) || !WebPPictureInit(&picture)) {
        throw std::runtime_error("the WebP library isn't the one that this was built with");
    }
    WebPMemoryWriterInit(&file);
    config.lossless = quality.lossless;
    config.quality = float(quality.colors);
    config.alpha_quality = quality.alpha;
    config.exact = 1;  // keeps the colours of clear pixels
    picture.use_argb = 1;
    picture.width = image.width;
    picture.height = image.height;
    picture.writer = WebPMemoryWrite;
    picture.custom_ptr = &file;
    const auto* top = reinterpret_cast<const std::uint8_t*>(&image.pixels.end()[-image.width]);
    const bool done =
        WebPPictureImportRGBA(&picture, top, -4 * image.width) && WebPEncode(&config, &picture);
    const std::string bytes(file.mem, file.mem + file.size);
    WebPPictureFree(&picture);
    WebPMemoryWriterClear(&file);
    return done ? std::optional(bytes) : std::nullopt;
}

}  // namespace tools
