// How `soundManager` cuts the silence from both ends of a clip.

#include <algorithm>
#include <stdexcept>

#include "core/log/vlog.h"
#include "engine/audio/audio_clip.h"
#include "engine/content/unused_assets.h"
#include "media/sound/sound_manager.h"

namespace client {

engine::AudioClip* soundManager::TrimSilence(AudioClip* inputAudio, float threshold) try {
    if (!inputAudio) return nullptr;
    const std::vector<float> samples = inputAudio->samples();
    const auto sounds = [threshold](float sample) { return sample > threshold; };
    const auto first = std::find_if(samples.begin(), samples.end(), sounds);
    if (first == samples.end()) throw std::runtime_error("no sample is above the threshold");
    // `base()` of a reverse iterator is one past the sample it found, hence the minus one. This
    // search can't fail, as the one from the front has found a sample.
    const auto last = std::find_if(samples.rbegin(), samples.rend(), sounds).base() - 1;

    engine::SoundFormat cut = inputAudio->format();
    // The channels' values lie side by side, so both ends fall back to whole frames and each
    // channel keeps its place. In stereo, a first sample 5 and a last 10 give frames 2 to 5: that
    // is 4 frames, copied from sample 4 on.
    const std::int64_t first_frame = (first - samples.begin()) / cut.channels;
    cut.frames = (last - samples.begin()) / cut.channels - first_frame + 1;
    auto* const clip = engine::make<AudioClip>(cut);
    clip->set_samples(std::span(samples).subspan(std::size_t(first_frame * cut.channels)));
    clip->set_name(inputAudio->name() + "[TRIMMED]");
    return clip;
} catch (const std::runtime_error& error) {
    VLog::Log("[SOUND] Failed to trim clip's silence: {0}", error.what());
    return nullptr;
}

engine::AudioClip* soundManager::trimmed(AudioClip* clip) {
    constexpr float kSilence = 0.05f;
    AudioClip* const shorter = TrimSilence(clip, kSilence);
    // Null comes back as null, and a clip without a sound above the threshold comes back whole.
    if (!shorter) return clip;
    engine::unload_if_unused(clip);
    return shorter;
}

}  // namespace client
