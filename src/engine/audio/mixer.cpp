#include "engine/audio/mixer.h"

#include <algorithm>
#include <cmath>
#include <optional>

#include "engine/application/application.h"
#include "engine/application/log.h"
#include "engine/application/time.h"
#include "engine/audio/audio_listener.h"
#include "engine/audio/audio_source.h"
#include "engine/audio/sound_device.h"
#include "engine/reset.h"
#include "engine/scene/frame.h"
#include "engine/scene/transform.h"

namespace engine {
namespace {

// Of a frame that took longer, as under a debugger, only so many seconds are made up for.
constexpr std::int64_t kMostSecondsAtOnce = 30;

constexpr double kSecondsBetweenSearches = 1;

std::int64_t frame_clock() { return std::llround(Time::unscaled_now() * Mixer::kRate); }

// An open device, and what ties it to the frame and the application.
class OpenMixer {
public:
    explicit OpenMixer(std::shared_ptr<SoundDevice> opened) : device(std::move(opened)) {
        device->use();
        follow_listener();
    }
    ~OpenMixer() {
        AudioSource::stop_all();
        Frame::events.remove(frame_listener_);
        Application::paused.remove(pause_listener_);
    }

    std::shared_ptr<SoundDevice> device;

private:
    void step() {
        replace_lost_device();
        const std::int64_t before = std::exchange(mixed_until_, frame_clock());
        if (!device->heard() && !paused_) {
            mix(std::min(mixed_until_ - before, kMostSecondsAtOnce * Mixer::kRate));
        }
        follow_listener();
        AudioSource::step_all();
    }

    void replace_lost_device() {
        if (device->lost()) {
            log_warning("the sound device is lost");
            go_on_with(SoundDevice::open_unheard());
            next_search_ = Time::unscaled_now();
        }
        if (!next_search_ || Time::unscaled_now() < *next_search_) return;
        next_search_ = Time::unscaled_now() + kSecondsBetweenSearches;
        if (std::shared_ptr<SoundDevice> found = SoundDevice::open_heard()) {
            log_info("there is a sound device again");
            go_on_with(std::move(found));
            next_search_.reset();
        }
    }

    void go_on_with(std::shared_ptr<SoundDevice> next) {
        AudioSource::leave_device();
        device = std::move(next);
        device->use();
        device->set_paused(paused_);
    }

    void mix(std::int64_t frames) {
        while (frames > 0 && (device->busy_voices() > 0 || !Mixer::mixed.empty())) {
            const std::span<const float> samples = device->mix(frames);
            frames -= std::ssize(samples) / 2;
            Mixer::mixed(samples);
        }
    }

    void follow_listener() {
        const AudioListener* const listener = AudioListener::hearing();
        if (!listener) return device->place_ear(Vector3(0), kForward, kUp);
        const Transform& ear = listener->transform();
        device->place_ear(ear.position(), ear.forward(), ear.up());
    }

    void pause(bool paused) {
        if (std::exchange(paused_, paused) && !paused) mixed_until_ = frame_clock();
        device->set_paused(paused);
    }

    std::int64_t mixed_until_ = frame_clock();
    bool paused_ = false;
    std::optional<double> next_search_;  // while the machine's device is missing
    const int frame_listener_ = Frame::events.add([this] { step(); });
    const int pause_listener_ = Application::paused.add([this](bool paused) { pause(paused); });
};

std::optional<OpenMixer>& open_mixer() {
    static std::optional<OpenMixer> mixer;
    return mixer;
}

const Reset reset{Mixer::mixed, [] { Mixer::close(); }};

}  // namespace

bool Mixer::open_device() {
    close();
    std::shared_ptr<SoundDevice> device = SoundDevice::open_heard();
    if (device) open_mixer().emplace(std::move(device));
    return open_mixer().has_value();
}

void Mixer::close() { open_mixer().reset(); }

int Mixer::busy_voices() { return open_mixer() ? open_mixer()->device->busy_voices() : 0; }

const std::shared_ptr<SoundDevice>& Mixer::device() {
    if (!open_mixer()) open_mixer().emplace(SoundDevice::open_unheard());
    return open_mixer()->device;
}

}  // namespace engine
