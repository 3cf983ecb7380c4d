/*
 * Decodes sounds on a worker and keeps their samples until the device has them. `load_data` gives
 * the worker a copy of the sound and a weak pointer; the result comes back through `arrive` or
 * `fail`, and is dropped when `awaiting_` has been cleared or replaced meanwhile. `buffer` turns
 * the samples into what voices play. While `sound_.open` is set, samples can be decoded again and
 * so may be given up; after `set_samples` they are the sole copy.
 */
#include "engine/audio/audio_clip.h"

#include <algorithm>
#include <stdexcept>

#include "engine/application/log.h"
#include "engine/audio/sound_file.h"
#include "engine/audio/voice.h"
#include "engine/content/asset_kind.h"
#include "engine/content/background.h"
#include "engine/object/describe.h"

namespace engine {
namespace {

struct OggKind {
    using Type = AudioClip;
    static constexpr std::string_view suffix = ".ogg";
    static Sound read(std::span<const std::uint8_t> file) {
        return read_sound_file({file.begin(), file.end()});
    }
    static AudioClip* make(Sound& sound) { return engine::make<AudioClip>(std::move(sound)); }
};
// Differs in the suffix alone; both kinds go through `read_sound_file`.
struct WavKind : OggKind {
    static constexpr std::string_view suffix = ".wav";
};

}  // namespace

std::string_view AudioClip::name_of(LoadState state) {
    // Indexed by the enum's value, so the order must match `LoadState`.
    constexpr std::string_view kNames[]{"Unloaded", "Loading", "Loaded", "Failed"};
    return kNames[int(state)];
}

AudioClip::AudioClip(const SoundFormat& format) : sound_{format, {}}, state_(LoadState::kLoaded) {
    if (!format.playable() || format.samples() > SoundFormat::kMostSamples) {
        throw std::runtime_error("no clip can have this length, these channels or this rate");
    }
    samples_.resize(std::size_t(format.samples()));
}

AudioClip::AudioClip(Sound sound, bool streamed) : sound_(std::move(sound)), streamed_(streamed) {
    load_data();
}

AudioClip::~AudioClip() = default;

void AudioClip::dismantle() {
    // Lets the weak pointer expire, so that a result which comes later finds no clip to touch.
    awaiting_ = nullptr;
    buffer_ = nullptr;
}

void AudioClip::load_data() {
    if (state_ != LoadState::kUnloaded) return;
    if (streamed_) return arrive({});
    state_ = LoadState::kLoading;
    awaiting_ = std::make_shared<AudioClip*>(this);
    // The outer function decodes from its own copy of the sound; the clip is touched only by the
    // function that it returns.
    run_in_background([sound = sound_, awaited = std::weak_ptr(awaiting_)]() -> Outcome {
        try {
            return [awaited, samples = decode(sound)]() mutable {
                if (const auto clip = awaited.lock()) (*clip)->arrive(std::move(samples));
            };
        } catch (const std::exception& error) {
            // A failure becomes an outcome as well. The text is copied, since `error` is gone once
            // the handler ends.
            return [awaited, why = std::string(error.what())] {
                if (const auto clip = awaited.lock()) (*clip)->fail(why);
            };
        }
    });
}

void AudioClip::unload_data() {
    if (!sound_.open || state_ == LoadState::kFailed) return;
    // This also discards a decoding under way. It leaves the clip loaded, so the state has to be
    // set after it, here as in `fail`.
    arrive({});
    state_ = LoadState::kUnloaded;
}

void AudioClip::arrive(std::vector<float> samples) {
    samples_ = std::move(samples);
    buffer_ = nullptr;
    awaiting_ = nullptr;
    state_ = LoadState::kLoaded;
}

void AudioClip::fail(std::string_view why) {
    if (state_ == LoadState::kFailed) return;
    arrive({});
    state_ = LoadState::kFailed;
    log_error("the sound \"" + name() + "\" is damaged: " + std::string(why));
}

std::vector<float> AudioClip::samples() {
    if (state_ == LoadState::kFailed) throw std::runtime_error("the sound is damaged");
    if (!samples_.empty()) return samples_;
    // A loaded clip without samples has given them to the device: they are decoded for the caller
    // and not kept.
    if (loaded() || streamed_) return decode(sound_);
    try {
        // An unloaded or loading clip is decoded right here; `arrive` drops the worker's claim, so
        // its result is ignored.
        arrive(decode(sound_));
    } catch (const std::runtime_error& error) {
        fail(error.what());
        throw;
    }
    return samples_;
}

bool AudioClip::set_samples(std::span<const float> given, std::int64_t first_frame) {
    if (streamed_ || first_frame < 0 || first_frame >= format().frames) return false;
    try {
        // Fetches the samples if they are gone, and drops the buffer, so that the next sound to
        // begin gets the changed ones.
        arrive(samples_.empty() ? samples() : std::move(samples_));
    } catch (const std::runtime_error&) {
        return false;
    }
    // From here on `buffer` keeps the samples and `unload_data` does nothing, as they can't be
    // decoded again.
    sound_.open = nullptr;
    // With 2 channels, 100 frames and a first frame of 90, the place starts at sample 180 and has
    // 20 left; of 50 given samples 20 are copied.
    std::span<float> place = std::span(samples_).subspan(first_frame * format().channels);
    place = place.first(std::min(place.size(), given.size()));
    std::copy_n(given.begin(), place.size(), place.begin());
    limit(place);
    return true;
}

const std::shared_ptr<const SoundBuffer>& AudioClip::buffer() {
    if (buffer_ && buffer_->usable()) return buffer_;
    if (samples_.empty()) samples_ = decode(sound_);  // they went with an earlier device
    buffer_ = std::make_shared<SoundBuffer>(format(), samples_);
    // Assigning a new vector gives the memory back, which `clear` would keep.
    if (sound_.open) samples_ = std::vector<float>();
    return buffer_;
}

void AudioClip::add_kinds() {
    AssetKinds::add<OggKind>();
    AssetKinds::add<WavKind>();
}

void AudioClip::describe(Describe<AudioClip>& c) {
    c.base<Asset>()
        .enumeration<LoadState>("LoadState", {{"Unloaded", LoadState::kUnloaded},
                                              {"Loading", LoadState::kLoading},
                                              {"Loaded", LoadState::kLoaded},
                                              {"Failed", LoadState::kFailed}})
        .function<[](std::string_view name, int frames, int channels, int rate) {
            AudioClip* const clip = make<AudioClip>(SoundFormat{channels, rate, frames});
            clip->set_name(name);
            return clip;
        }>("New", "name, frames, channels, rate")
        .property<&AudioClip::length>("length")
        .property<[](const AudioClip& clip) { return double(clip.format().frames); }>("frames")
        .property<[](const AudioClip& clip) { return clip.format().channels; }>("channels")
        .property<[](const AudioClip& clip) { return clip.format().rate; }>("rate")
        .property<&AudioClip::streamed>("streamed")
        .property<&AudioClip::load_state>("loadState")
        .function<&AudioClip::load_data>("LoadData")
        .function<&AudioClip::unload_data>("UnloadData")
        .function<&AudioClip::samples>("GetSamples")
        .function<[](AudioClip& clip, const std::vector<float>& samples, std::optional<int> first) {
            return clip.set_samples(samples, first.value_or(0));
        }>("SetSamples", "samples, first");
}

}  // namespace engine
