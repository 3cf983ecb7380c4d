// Pictures as WebP files, which is how the client gets most of its textures.
#pragma once

#include <optional>
#include <string>

#include "engine/graphics/textures/image_file.h"

namespace tools {

struct WebpQuality {
    bool lossless = false;
    int colors = 80, alpha = 80;  // from 0 to 100
};

// None when a quality is out of range, or the picture too large.
std::optional<std::string> encode_webp(const engine::Image& image, WebpQuality quality = {});

}  // namespace tools
