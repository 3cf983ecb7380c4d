// Sounds out of Ogg and WAV files, and into them. Any thread.
#pragma once

#include "engine/audio/sound.h"

namespace engine {

// The sound keeps the bytes. Of a file that can't be played it has no frames, and opening it throws
// the reason.
Sound read_sound_file(std::vector<std::uint8_t> file);

enum class SoundFileKind {
    kOgg,  // Vorbis
    kWav,  // 16 bits
};

// Throws `std::runtime_error` for a format that the kind can't hold.
std::vector<std::uint8_t> write_sound_file(SoundFileKind kind, int channels, int rate,
                                           std::span<const float> samples);

}  // namespace engine
