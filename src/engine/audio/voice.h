// `Voice`: one sound while it is heard. It begins as it is made and stops as it ends; meanwhile it
// has one of the device's channels. `AudioSource` sees to it that one is free. Main thread.
#pragma once

#include <memory>
#include <optional>
#include <span>
#include <string>

#include "engine/audio/sound.h"
#include "engine/math.h"

namespace engine {

class SoundDevice;
class SoundStream;

struct VoiceSettings {
    float volume = 1, pitch = 1;
    bool loop = false;
    float spatial_blend = 0, min_distance = 1, max_distance = 500;
    Vector3 position{0};
};

// One of OpenAL's sources, and what it was last told: only changes are told again.
struct Channel {
    unsigned source = 0;
    std::optional<VoiceSettings> told;
};

// Decoded samples in the device's hands.
class SoundBuffer {
public:
    SoundBuffer(const SoundFormat& format, std::span<const float> samples);
    ~SoundBuffer();
    SoundBuffer(const SoundBuffer&) = delete;

    bool usable() const { return !device_.expired(); }

private:
    friend class Voice;
    std::weak_ptr<SoundDevice> device_;
    unsigned name_ = 0;
};

class Voice {
public:
    Voice(std::shared_ptr<const SoundBuffer> buffer, const VoiceSettings& settings,
          std::int64_t first_frame);
    Voice(const Sound& streamed, const VoiceSettings& settings, std::int64_t first_frame);
    ~Voice();
    Voice(const Voice&) = delete;

    void set(VoiceSettings settings);
    void set_paused(bool paused);

    // That is being played. None once it has ended, or its device is lost.
    std::optional<std::int64_t> frame() const;
    std::string damage() const;  // why it ended early, if it did

private:
    SoundDevice& device_;
    Channel channel_;
    std::shared_ptr<const SoundBuffer> buffer_;  // one of these two
    std::shared_ptr<SoundStream> stream_;
};

}  // namespace engine
