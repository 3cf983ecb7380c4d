// `AudioClip`: a sound as an asset, for an `AudioSource` to play. The `.ogg` and `.wav` files of a
// bundle are clips; others are made at run time:
//
//     AudioClip* beep = make<AudioClip>(SoundFormat{1, 44'100, 4'410});     // silent
//     beep->set_samples(wave);
//
// A file of up to `kLongestDecoded` seconds is decoded on a worker, and is "loading" meanwhile. A
// longer one is "loaded" at once, and decoded while it plays. One that turns out to be damaged is
// "failed" for good, which is logged once.
#pragma once

#include <memory>
#include <span>
#include <string_view>
#include <vector>

#include "engine/audio/sound.h"
#include "engine/content/asset.h"

namespace engine {

class SoundBuffer;

class AudioClip : public Asset {
public:
    enum class LoadState { kUnloaded, kLoading, kLoaded, kFailed };
    static std::string_view name_of(LoadState state);  // "Loaded"

    static constexpr double kLongestDecoded = 10;

    // Throws `std::runtime_error` for a format that can't be played or held.
    explicit AudioClip(const SoundFormat& format);
    explicit AudioClip(Sound sound) : AudioClip(sound, sound.format.seconds() > kLongestDecoded) {}
    AudioClip(Sound sound, bool streamed);
    ~AudioClip() override;

    const SoundFormat& format() const { return sound_.format; }
    float length() const { return float(format().seconds()); }
    bool streamed() const { return streamed_; }

    LoadState load_state() const { return state_; }
    bool loaded() const { return state_ == LoadState::kLoaded; }
    bool loading() const { return state_ == LoadState::kLoading; }
    void load_data();    // only an unloaded one has anything to do
    void unload_data();  // only one that can be decoded again; what sounds goes on

    // All of them, channels in turns; a clip that is loading is finished first. Throws
    // `std::runtime_error` when it has failed or is too long.
    std::vector<float> samples();
    // What doesn't fit is left out. Sounds that have begun don't change. False for a clip that is
    // streamed or has failed.
    bool set_samples(std::span<const float> samples, std::int64_t first_frame = 0);

    static void add_kinds();
    static void describe(Describe<AudioClip>& c);

protected:
    void dismantle() override;

private:
    friend class AudioSource;

    void arrive(std::vector<float> samples);
    void fail(std::string_view why);
    const std::shared_ptr<const SoundBuffer>& buffer();

    Sound sound_;  // without `open`, `samples_` are all there is
    bool streamed_ = false;
    LoadState state_ = LoadState::kUnloaded;
    std::vector<float> samples_;  // of a file, only until the device has them
    std::shared_ptr<const SoundBuffer> buffer_;
    std::shared_ptr<AudioClip*> awaiting_;  // by which the worker's result finds it
};

}  // namespace engine
