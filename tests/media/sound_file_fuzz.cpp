// Any bytes are a sound that can be read to its end and sought in, or one that throws.
#include <cstdlib>
#include <stdexcept>

#include "engine/audio/sound_file.h"

// The library that reads Ogg files loses some memory with each damaged one.
extern "C" const char* __lsan_default_suppressions() { return "leak:vorbis_info_init"; }

extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* data, std::size_t size) {
    const engine::Sound sound = engine::read_sound_file({data, data + size});
    try {
        const auto decoder = sound.open();
        if (!sound.format.playable()) std::abort();
        const std::int64_t frames = std::min<std::int64_t>(sound.format.frames, 100'000);
        std::vector<float> samples(std::size_t(frames * sound.format.channels));
        for (const std::int64_t first : {std::int64_t{0}, sound.format.frames - frames}) {
            decoder->seek(first);
            decoder->read(samples);
            for (const float sample : samples) {
                if (!(sample >= -1 && sample <= 1)) std::abort();
            }
        }
    } catch (const std::runtime_error&) {
    }
    return 0;
}
