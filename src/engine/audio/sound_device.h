// `SoundDevice`: OpenAL's device and context, with the library's sources, which voices borrow.
// There is one in use, and `Mixer` has it. Main thread.
#pragma once

#include <array>
#include <cstdint>
#include <memory>
#include <span>
#include <vector>

#include "engine/audio/voice.h"
#include "engine/math.h"

namespace engine {

class StreamFeeder;

class SoundDevice {
public:
    static std::shared_ptr<SoundDevice> open_heard();  // null when the machine has none; any thread
    static std::shared_ptr<SoundDevice> open_unheard();  // mixes only when `mix` says so
    ~SoundDevice();

    void use();  // voices and buffers are its own from now on; those of the one before have ended

    bool heard() const { return heard_; }
    bool lost() const;  // for good, as when a headset is pulled out; what plays has stopped
    void set_paused(bool paused);
    void place_ear(Vector3 position, Vector3 forward, Vector3 up);

    // The next frames in stereo: that many, or fewer. They last until the next call.
    std::span<const float> mix(std::int64_t frames);

    bool has_free_voice() const;
    int busy_voices() const { return busy_; }
    Channel take_channel();
    void give_back(const Channel& channel);

    StreamFeeder& feeder();

private:
    struct Handles;
    SoundDevice(std::unique_ptr<Handles> handles, bool heard);

    std::unique_ptr<Handles> handles_;
    const bool heard_;
    std::vector<Channel> free_;
    int busy_ = 0;
    std::array<Vector3, 3> ear_{};
    std::unique_ptr<StreamFeeder> feeder_;  // from the first stream on
    std::array<float, 2 * 2048> mixed_;
};

// A place or direction as OpenAL takes it: right-handed, and never infinite.
Vector3 to_device_space(Vector3 vector);

// OpenAL's name for samples of so many channels.
int device_format(int channels);

// What a sound without a place needs to be as loud on each side as its samples say.
float unplaced_gain(int channels);

}  // namespace engine
