/*
 * Adds notes up into one channel of samples and packs samples as Ogg or WAV files. Each note is a
 * sum of sines or filtered noise, and `shaped` gives it its swell, decay and volume. Ogg files get
 * their serial numbers cleared afterwards, without which equal samples would give different bytes.
 */
#include "tools/media_writer/sound_writer.h"

#include <algorithm>
#include <cmath>
#include <numbers>
#include <numeric>
#include <random>

#include "engine/audio/sound_file.h"

namespace tools {
namespace {

double tone(const Note& note, double time) {
    const double angle = 2 * std::numbers::pi * note.hertz * time;
    double wave = std::sin(angle);
    for (std::size_t i = 0; i < note.overtones.size(); ++i) {
        // The first overtone has twice the pitch: for 440 hertz they lie at 880, 1320 and so on.
        wave += note.overtones[i] * std::sin(double(i + 2) * angle);
    }
    return wave;
}

// White noise behind two equal low-pass filters, about as loud as a tone.
class Roar {
public:
    Roar(double hertz, int rate) : share_(1 - std::exp(-2 * std::numbers::pi * hertz / rate)) {}
    double next() {
        const double white = 2.0 * double(random_()) / double(random_.max()) - 1;
        once_ += share_ * (white - once_);
        twice_ += share_ * (once_ - twice_);
        // For a small share the filtered noise has a variance of about share / 12. This brings it
        // to 1/2, that of a sine of amplitude 1.
        return twice_ * std::sqrt(6 / share_);
    }

private:
    // Starts from its default seed, so a roar is the same noise in every run.
    std::minstd_rand random_;
    double share_, once_ = 0, twice_ = 0;
};

double shaped(double wave, const Note& note, double time) {
    // The nearer edge counts, so a note swells and goes alike: with an attack of 0.01 it has half
    // its strength 0.005 seconds after the start and before the end.
    const double from_edge = std::min(time, note.seconds - time);
    if (from_edge < note.attack) wave *= from_edge / note.attack;
    if (note.decay > 0) wave *= std::exp(-time / note.decay);
    return wave * note.volume;
}

// The library gives each stream a random serial number, which stands in the head of every page.
void clear_serial_numbers(std::span<std::uint8_t> file) {
    constexpr std::size_t kSerial = 14, kChecksum = 22, kSegments = 26;
    while (file.size() > kSegments) {
        const auto lengths = file.subspan(kSegments + 1, file[kSegments]);
        // A page is its 27 bytes of head, the table of lengths and the segments: lengths of 255
        // and 10 make 27 + 2 + 265 = 294.
        const auto page = file.first(
            std::accumulate(lengths.begin(), lengths.end(), kSegments + 1 + lengths.size()));
        std::fill_n(&page[kSerial], 4, 0);
        // The checksum is defined over the page with its own field at zero, so this has to come
        // before the sum.
        std::fill_n(&page[kChecksum], 4, 0);
        std::uint32_t sum = 0;
        for (const std::uint32_t byte : page) {
            sum ^= byte << 24;
            for (int bit = 0; bit < 8; ++bit) sum = sum << 1 ^ (sum >> 31 ? 0x04c11db7 : 0);
        }
        for (std::size_t i = 0; i < 4; ++i) page[kChecksum + i] = std::uint8_t(sum >> 8 * i);
        file = file.subspan(page.size());
    }
}

}  // namespace

std::vector<float> play_notes(const std::vector<Note>& notes, double seconds, int rate, bool loop) {
    // At least one sample, so that the remainder below never divides by zero.
    std::vector<float> samples(std::size_t(std::max(std::round(seconds * rate), 1.0)));
    for (const Note& note : notes) {
        const auto first = std::size_t(std::round(std::clamp(note.at, 0.0, seconds) * rate));
        const auto count = std::size_t(std::round(std::clamp(note.seconds, 0.0, seconds) * rate));
        Roar roar(note.hertz, rate);
        for (std::size_t i = 0; i < count && (loop || first + i < samples.size()); ++i) {
            const double time = double(i) / rate;
            const double wave = note.roars ? roar.next() : tone(note, time);
            // In a loop of 16,000 samples, a note from 12,000 on puts its sample 4,000 at 0. Its
            // count is held to the loop's length, so it doesn't overlap itself.
            samples[(first + i) % samples.size()] += float(shaped(wave, note, time));
        }
    }
    return samples;
}

std::string ogg_file(std::span<const float> samples, int channels, int rate) {
    auto file = engine::write_sound_file(engine::SoundFileKind::kOgg, channels, rate, samples);
    clear_serial_numbers(file);
    return {file.begin(), file.end()};
}

std::string wav_file(std::span<const float> samples, int channels, int rate) {
    const auto file =
        engine::write_sound_file(engine::SoundFileKind::kWav, channels, rate, samples);
    return {file.begin(), file.end()};
}

}  // namespace tools
