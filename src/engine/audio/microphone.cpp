/*
 * Hears in one channel, either through the machine's capture device or from a decoded sound that
 * runs along with the frame's clock. Both append to the caller's samples what has come since the
 * last `read`, ten seconds at most in one call.
 */
#include "engine/audio/microphone.h"

#include <AL/al.h>
#include <AL/alc.h>
#include <AL/alext.h>

#include <algorithm>

#include "engine/application/time.h"

namespace engine {
namespace {

constexpr int kRate = 16'000;  // enough for speech
constexpr int kKeptSeconds = 10;

class DeviceMicrophone : public Microphone {
public:
    explicit DeviceMicrophone(ALCdevice* device) : device_(device) { alcCaptureStart(device_); }
    ~DeviceMicrophone() override { alcCaptureCloseDevice(device_); }

    int rate() const override { return kRate; }
    void read(std::vector<float>& samples) override {
        ALCint count = 0;
        alcGetIntegerv(device_, ALC_CAPTURE_SAMPLES, 1, &count);
        count = std::min(count, kKeptSeconds * kRate);  // a device without a clock claims hours
        if (count <= 0) return;
        samples.resize(samples.size() + count);
        // What the caller already had stays; the new samples go into the tail that `resize` has
        // just made. In one channel a sample is a frame, so `count` serves for both.
        const std::span<float> heard = std::span(samples).last(count);
        alcCaptureSamples(device_, heard.data(), count);
        limit(heard);
    }

private:
    ALCdevice* const device_;
};

class SoundMicrophone : public Microphone {
public:
    explicit SoundMicrophone(const Sound& sound) : format_(sound.format), all_(decode(sound)) {}

    int rate() const override { return format_.rate; }
    void read(std::vector<float>& samples) override {
        const auto now = std::int64_t((Time::unscaled_now() - begin_) * rate());
        // After 12 unread seconds at 16000 per second, `now` is 192000, so reading goes on at
        // 32000 and the oldest 2 seconds are skipped. Of several channels the first is taken.
        for (next_ = std::max(next_, now - kKeptSeconds * rate()); next_ < now; ++next_) {
            samples.push_back(next_ < format_.frames ? all_[next_ * format_.channels] : 0);
        }
    }

private:
    const SoundFormat format_;
    const std::vector<float> all_;
    const double begin_ = Time::unscaled_now();
    std::int64_t next_ = 0;
};

}  // namespace

std::unique_ptr<Microphone> Microphone::open() {
    ALCdevice* const device =
        alcCaptureOpenDevice(nullptr, kRate, AL_FORMAT_MONO_FLOAT32, kKeptSeconds * kRate);
    return device ? std::make_unique<DeviceMicrophone>(device) : nullptr;
}

std::unique_ptr<Microphone> Microphone::hearing(const Sound& sound) {
    return std::make_unique<SoundMicrophone>(sound);
}

}  // namespace engine
