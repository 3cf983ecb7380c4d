// `ScreenCapture`: the screen as it was drawn last, for scripts to keep.
//
//     Engine.ScreenCapture.Save("photo.png")           -- in the persistent folder
//     picture.texture = Engine.ScreenCapture.ToTexture()
#pragma once

#include <string>

namespace engine {

class Texture2D;
template <typename T>
class Describe;

struct ScreenCapture {
    // As a PNG file; a path without a slash in front begins in the persistent folder. False, with
    // a logged error, when nothing draws or the file can't be written.
    static bool save(const std::string& path);
    // A new readable texture; null when nothing draws.
    static Texture2D* to_texture();

    static void describe(Describe<ScreenCapture>& c);
};

}  // namespace engine
