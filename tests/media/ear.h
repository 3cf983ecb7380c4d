// `Ear`: keeps what the mixer mixes, and measures it.
#pragma once

#include <algorithm>
#include <cmath>
#include <vector>

#include "engine/audio/mixer.h"
#include "tools/media_writer/sound_writer.h"

namespace engine {

// No attack, so the tone does not fade in and its start is sharp enough to measure.
inline std::vector<float> tone(double hertz, double seconds, int rate = Mixer::kRate) {
    return tools::play_notes({{.hertz = hertz, .seconds = seconds, .attack = 0}}, seconds, rate);
}

// The left side sets the length, so the right one must have at least as many samples.
inline std::vector<float> interleaved(const std::vector<float>& left,
                                      const std::vector<float>& right) {
    std::vector<float> both;
    for (std::size_t i = 0; i < left.size(); ++i) both.insert(both.end(), {left[i], right[i]});
    return both;
}

// The mixer's listener holds a pointer to this object, so an ear must stay where it was made. The
// destructor takes the listener out.
class Ear {
public:
    ~Ear() { Mixer::mixed.remove(listener_); }

    std::vector<float> left, right;
    void forget() { left.clear(), right.clear(); }

    static float peak(const std::vector<float>& side) {
        float most = 0;
        for (const float sample : side) most = std::max(most, std::abs(sample));
        return most;
    }
    float peak() const { return std::max(peak(left), peak(right)); }

    // From the first sound to the last.
    double seconds() const { return double(heard().size()) / Mixer::kRate; }
    // Counts how often the wave rises through zero: a 440 Hz tone of 1.5 s does so about 660
    // times. Something must have been heard, as it divides by the length.
    double hertz() const {
        const auto samples = heard();
        int rises = 0;
        for (std::size_t i = 1; i < samples.size(); ++i)
            rises += samples[i - 1] < 0 && samples[i] >= 0;
        return rises / seconds();
    }

    // How far a sample is at most from where a steady tone would have it: gaps and jumps show.
    float roughness(double hertz) const {
        const auto samples = heard();
        // In a steady sine each sample is this factor times the one before, less the one before
        // that, whatever its phase or loudness. At a quarter of the rate the factor is 0 and
        // samples run a, b, -a.
        const float factor = 2 * float(std::cos(2 * M_PI * hertz / Mixer::kRate));
        float most = 0;
        for (std::size_t i = 2; i < samples.size(); ++i) {
            most = std::max(most, std::abs(samples[i] - factor * samples[i - 1] + samples[i - 2]));
        }
        return most;
    }

private:
    // Judges by the left side alone and cuts only the ends, so silence in the middle counts. If
    // nothing sounds, the backward search ends at the beginning, and max makes the span empty.
    std::span<const float> heard() const {
        const auto sounds = [](float sample) { return std::abs(sample) > 0.002f; };
        const auto first = std::find_if(left.begin(), left.end(), sounds);
        return {first, std::max(first, std::find_if(left.rbegin(), left.rend(), sounds).base())};
    }

    // Samples come in pairs, left then right. Declared after both vectors, which therefore exist
    // before the first call.
    const int listener_ = Mixer::mixed.add([this](std::span<const float> samples) {
        for (std::size_t i = 0; i < samples.size(); i += 2) {
            left.push_back(samples[i]);
            right.push_back(samples[i + 1]);
        }
    });
};

}  // namespace engine
