// MP4 files out of computed pictures and samples, in codecs that every FFmpeg has: MPEG-4 and AAC.
#pragma once

#include <functional>
#include <string>
#include <vector>

#include "engine/graphics/textures/image_file.h"

namespace tools {

struct Video {
    static constexpr int kSoundRate = 48'000;

    int width = 320, height = 180;  // even
    int frame_rate = 24, frames = 0;
    std::function<engine::Color32(int frame, int x, int y)> colour;  // from the lower left
    std::vector<float> sound;                                        // one channel, or none
};

// With its table of contents first. Throws `std::runtime_error`.
std::string mp4_file(const Video& video);

}  // namespace tools
