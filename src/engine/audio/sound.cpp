/*
 * Judges whether a format can be played, decodes a whole sound into memory, and brings samples
 * into range.
 */
#include "engine/audio/sound.h"

#include <algorithm>
#include <stdexcept>

namespace engine {

bool SoundFormat::playable() const {
    constexpr std::int64_t kDay = 24 * 60 * 60;
    return (channels == 1 || channels == 2) && rate >= 1'000 && rate <= 192'000 && frames > 0 &&
           frames <= kDay * rate;
}

std::vector<float> decode(const Sound& sound) {
    const std::unique_ptr<SoundDecoder> decoder = sound.open();
    if (sound.format.samples() > SoundFormat::kMostSamples) {
        throw std::runtime_error("it is too long to be held as a whole");
    }
    std::vector<float> samples(std::size_t(sound.format.samples()));
    decoder->read(samples);
    return samples;
}

void limit(std::span<float> samples) {
    // A NaN is unequal to itself and becomes 0 here, as `clamp` would pass it on; 1.5 becomes 1.
    for (float& sample : samples) sample = sample == sample ? std::clamp(sample, -1.0f, 1.0f) : 0;
}

}  // namespace engine
