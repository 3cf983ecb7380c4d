/*
 * Holds the one open sound device and drives it from the events of the frame and the application.
 * With each frame it replaces a lost device, mixes by hand when the device isn't heard, places the
 * ear and steps the sources. A device that isn't heard fills in while another thread searches for
 * one that is. `Mixer::device` opens an unheard one on demand, so sources can play without
 * `open_device`.
 */
#include "engine/audio/mixer.h"

#include <algorithm>
#include <chrono>
#include <cmath>
#include <future>
#include <optional>

#include "engine/application/application.h"
#include "engine/application/awake_time.h"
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

constexpr double kSecondsBetweenSearches = 3;

// Rounds the whole time, not the difference between two frames, so that the errors don't add up.
std::int64_t frame_clock() { return std::llround(AwakeTime::now() * Mixer::kRate); }

// An open device, and what ties it to the frame and the application.
class OpenMixer {
public:
    OpenMixer(std::shared_ptr<SoundDevice> opened, bool wants_heard)
        : device(std::move(opened)), wants_heard_(wants_heard) {
        device->use();
        follow_listener();
    }
    ~OpenMixer() {
        // Comes first, while `device` still exists, so that the voices end before it does.
        AudioSource::stop_all();
        Frame::events.remove(frame_listener_);
        Application::paused.remove(pause_listener_);
    }

    std::shared_ptr<SoundDevice> device;

private:
    void step() {
        look_after_device();
        // Brought up to date while the device is heard, too; otherwise a change to an unheard one
        // would mix time that has already passed.
        const std::int64_t before = std::exchange(mixed_until_, frame_clock());
        if (!device->heard()) {
            mix(std::min(mixed_until_ - before, kMostSecondsAtOnce * Mixer::kRate));
        }
        follow_listener();
        AudioSource::step_all();
    }

    void look_after_device() {
        if (device->lost()) {
            log_warning("the sound device is lost");
            go_on_with(SoundDevice::open_unheard());
        }
        if (!wants_heard_ || device->heard()) return;
        if (!search_.valid()) {
            if (Time::unscaled_now() < next_search_) return;
            search_ = std::async(std::launch::async, SoundDevice::open_heard);
        }
        // Asks without waiting. `get` then empties the future, so that a new search can start, 3
        // seconds later at the earliest.
        if (search_.wait_for(std::chrono::seconds(0)) != std::future_status::ready) return;
        next_search_ = Time::unscaled_now() + kSecondsBetweenSearches;
        if (std::shared_ptr<SoundDevice> found = search_.get()) {
            log_info("there is a sound device now");
            go_on_with(std::move(found));
        }
    }

    void go_on_with(std::shared_ptr<SoundDevice> next) {
        // The voices belong to the old device, so they go before it is replaced.
        AudioSource::leave_device();
        device = std::move(next);
        device->use();
        device->set_paused(paused_);
    }

    void mix(std::int64_t frames) {
        // With no voice busy and nobody listening to the mix, the remaining frames are skipped.
        while (frames > 0 && (device->busy_voices() > 0 || !Mixer::mixed.empty())) {
            const std::span<const float> samples = device->mix(frames);
            // Two channels: 1024 samples make 512 frames.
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

    void pause(bool paused) { device->set_paused(paused_ = paused); }

    std::int64_t mixed_until_ = frame_clock();
    bool paused_ = false;
    const bool wants_heard_;
    double next_search_ = 0;
    // As a future of `std::async`, it waits in its destructor for a search that still runs, and so
    // does closing the mixer.
    std::future<std::shared_ptr<SoundDevice>> search_;  // a frame can't wait for a sound server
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
    if (!device) device = SoundDevice::open_unheard();
    // With `true`, the search for a heard device goes on if there is none yet.
    return open_mixer().emplace(std::move(device), true).device->heard();
}

void Mixer::close() { open_mixer().reset(); }

int Mixer::busy_voices() { return open_mixer() ? open_mixer()->device->busy_voices() : 0; }

const std::shared_ptr<SoundDevice>& Mixer::device() {
    // With `false`, this mixer stays unheard and starts no search; `open_device` replaces it.
    if (!open_mixer()) open_mixer().emplace(SoundDevice::open_unheard(), false);
    return open_mixer()->device;
}

}  // namespace engine
