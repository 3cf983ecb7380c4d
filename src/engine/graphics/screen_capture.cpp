/*
 * Gets the screen from Graphics, as PNG bytes for a file or as an image for a texture, and offers
 * both to scripts.
 */
#include "engine/graphics/screen_capture.h"

#include <filesystem>
#include <fstream>

#include "engine/application/application.h"
#include "engine/application/log.h"
#include "engine/graphics/graphics.h"
#include "engine/graphics/textures/texture_2d.h"
#include "engine/object/describe.h"

namespace engine {

bool ScreenCapture::save(const std::string& path) {
    if (const std::vector<std::uint8_t> png = Graphics::capture(); !png.empty()) {
        std::ofstream file(std::filesystem::path(Application::folders.persistent) / path,
                           std::ios::binary);
        file.write(reinterpret_cast<const char*>(png.data()), std::streamsize(png.size()));
        // A failed open or write leaves the stream in a failed state, so this one test after the
        // flush covers them too. A missing folder also ends up here, as none is created.
        if (file.flush()) return true;
    }
    log_error("can't write the screenshot " + path);
    return false;
}

Texture2D* ScreenCapture::to_texture() {
    std::optional<Image> image = Graphics::screen_image();
    return image ? make<Texture2D>(std::move(*image)) : nullptr;
}

void ScreenCapture::describe(Describe<ScreenCapture>& c) {
    c.function<&ScreenCapture::save>("Save", "path")
        .function<&ScreenCapture::to_texture>("ToTexture");
}

}  // namespace engine
