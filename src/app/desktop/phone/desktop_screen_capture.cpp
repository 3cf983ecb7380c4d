/*
 * Saves the engine's screen image as a JPEG of the given quality; without an image nothing is
 * encoded or written, and the result is false.
 */
#include "app/desktop/phone/desktop_screen_capture.h"

#include "core/files/file_helper_ex.h"
#include "engine/graphics/graphics.h"
#include "engine/graphics/textures/image_file.h"

namespace client {

bool DesktopScreenCapture::ScreenCapture(const std::string& path, int quality) {
    const std::optional<engine::Image> screen = engine::Graphics::screen_image();
    return screen && FileHelperEx::WriteFile(engine::encode_jpeg(*screen, quality), path, false);
}

}  // namespace client
