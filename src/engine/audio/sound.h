// `Sound`: something to be heard, as plain data: its format, and a way to decode it.
//
//     const Sound sound = read_sound_file(bytes);          // looks at the head only
//     const std::vector<float> samples = decode(sound);
//
// Samples go from -1 to 1, and a frame holds one for each channel. Any thread may use a sound, also
// several at once: each opens a decoder of its own.
#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <span>
#include <vector>

namespace engine {

struct SoundFormat {
    int channels = 1;
    int rate = 44'100;  // frames a second
    std::int64_t frames = 0;

    // The most that is ever held decoded: about six minutes of stereo.
    static constexpr std::int64_t kMostSamples = 1 << 25;

    double seconds() const { return double(frames) / rate; }
    std::int64_t samples() const { return frames * channels; }
    // One or two channels, 1 to 192 kHz, from one frame to a day.
    bool playable() const;
};

// Both throw `std::runtime_error` when the sound is damaged.
class SoundDecoder {
public:
    virtual ~SoundDecoder() = default;
    // Fills all of it with the next frames. Nobody asks beyond the sound's end.
    virtual void read(std::span<float> samples) = 0;
    virtual void seek(std::int64_t frame) = 0;
};

struct Sound {
    SoundFormat format;
    std::function<std::unique_ptr<SoundDecoder>()> open;  // may throw as a decoder does
};

// All its samples. Throws `std::runtime_error` when it is damaged or has too many.
std::vector<float> decode(const Sound& sound);

// Brings them within -1 to 1, and makes silence of what is no number: one such would spoil the mix.
void limit(std::span<float> samples);

}  // namespace engine
