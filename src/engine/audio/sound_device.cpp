#include "engine/audio/sound_device.h"

#define AL_ALEXT_PROTOTYPES
#include <AL/al.h>
#include <AL/alc.h>
#include <AL/alext.h>
#include <dlfcn.h>

#include <algorithm>
#include <cstdlib>
#include <stdexcept>

#include "engine/audio/mixer.h"
#include "engine/audio/sound_stream.h"

namespace engine {

// OpenAL pans a single channel even when it has no place: each side then gets this much of it.
constexpr float kShareOfTheMiddle = 0.5957f;

// Else OpenAL itself tells the terminal of each. It asks for this when it begins, and other threads
// may read the environment as soon as there are any.
[[maybe_unused]] static const int quiet = setenv("ALSOFT_LOGLEVEL", "0", 0);

// In place of ALSA's eight lines about each search that finds nothing.
static void keep_quiet(const char*, int, const char*, int, const char*, ...) {}

// OpenAL chooses its driver once in a process. Without a sound server that is ALSA, which only
// finds one that has started since when it reads its configuration anew.
static void find_what_is_new() {
    void* const alsa = dlopen("libasound.so.2", RTLD_LAZY | RTLD_NOLOAD);
    if (!alsa) return;
    const auto set_complain =
        reinterpret_cast<int (*)(decltype(&keep_quiet))>(dlsym(alsa, "snd_lib_error_set_handler"));
    if (set_complain) set_complain(keep_quiet);
    const auto forget = reinterpret_cast<int (*)()>(dlsym(alsa, "snd_config_update_free_global"));
    if (forget) forget();
    dlclose(alsa);
}

struct SoundDevice::Handles {
    Handles(ALCdevice* opened, std::vector<ALCint> wishes) : device(opened) {
        wishes.insert(wishes.end(), {ALC_MONO_SOURCES, Mixer::kVoices, 0});
        if (device) context = alcCreateContext(device, wishes.data());
    }
    ~Handles() {
        if (context == alcGetCurrentContext()) alcMakeContextCurrent(nullptr);
        if (context) alcDestroyContext(context);
        if (device) alcCloseDevice(device);
    }

    ALCdevice* device;
    ALCcontext* context = nullptr;
};

std::shared_ptr<SoundDevice> SoundDevice::open_heard() {
    find_what_is_new();
    auto handles = std::make_unique<Handles>(alcOpenDevice(nullptr), std::vector<ALCint>());
    if (!handles->context) return nullptr;
    return std::shared_ptr<SoundDevice>(new SoundDevice(std::move(handles), true));
}

std::shared_ptr<SoundDevice> SoundDevice::open_unheard() {
    auto handles = std::make_unique<Handles>(
        alcLoopbackOpenDeviceSOFT(nullptr),
        std::vector<ALCint>{ALC_FREQUENCY, Mixer::kRate, ALC_FORMAT_CHANNELS_SOFT, ALC_STEREO_SOFT,
                            ALC_FORMAT_TYPE_SOFT, ALC_FLOAT_SOFT, ALC_HRTF_SOFT, ALC_FALSE,
                            ALC_OUTPUT_LIMITER_SOFT, ALC_FALSE});
    if (!handles->context) throw std::runtime_error("OpenAL can't mix into memory");
    return std::shared_ptr<SoundDevice>(new SoundDevice(std::move(handles), false));
}

SoundDevice::SoundDevice(std::unique_ptr<Handles> handles, bool heard)
    : handles_(std::move(handles)), heard_(heard) {
    free_.reserve(Mixer::kVoices);
}

SoundDevice::~SoundDevice() {
    feeder_.reset();
    for (const Channel& channel : free_) alDeleteSources(1, &channel.source);
}

void SoundDevice::use() {
    alcMakeContextCurrent(handles_->context);
    alDistanceModel(AL_LINEAR_DISTANCE_CLAMPED);
}

bool SoundDevice::lost() const {
    ALCint connected = ALC_TRUE;
    if (heard_) alcGetIntegerv(handles_->device, ALC_CONNECTED, 1, &connected);
    return !connected;
}

void SoundDevice::set_paused(bool paused) {
    if (heard_) (paused ? alcDevicePauseSOFT : alcDeviceResumeSOFT)(handles_->device);
}

void SoundDevice::place_ear(Vector3 position, Vector3 forward, Vector3 up) {
    const std::array ear{to_device_space(position), to_device_space(forward), to_device_space(up)};
    if (std::exchange(ear_, ear) == ear) return;
    const float orientation[]{ear[1].x, ear[1].y, ear[1].z, ear[2].x, ear[2].y, ear[2].z};
    alListener3f(AL_POSITION, ear[0].x, ear[0].y, ear[0].z);
    alListenerfv(AL_ORIENTATION, orientation);
}

std::span<const float> SoundDevice::mix(std::int64_t frames) {
    frames = std::min<std::int64_t>(frames, std::ssize(mixed_) / 2);
    if (feeder_) feeder_->catch_up();
    alcRenderSamplesSOFT(handles_->device, mixed_.data(), ALCsizei(frames));
    return std::span(mixed_).first(std::size_t(2 * frames));
}

bool SoundDevice::has_free_voice() const { return busy_ < Mixer::kVoices; }

Channel SoundDevice::take_channel() {
    ++busy_;
    Channel channel;
    if (free_.empty()) {
        alGenSources(1, &channel.source);
        alSourcef(channel.source, AL_MAX_GAIN, unplaced_gain(1));
    } else {
        channel = free_.back();
        free_.pop_back();
    }
    return channel;
}

void SoundDevice::give_back(const Channel& channel) {
    --busy_;
    free_.push_back(channel);
}

StreamFeeder& SoundDevice::feeder() {
    if (!feeder_) feeder_ = std::make_unique<StreamFeeder>();
    return *feeder_;
}

Vector3 to_device_space(Vector3 vector) {
    constexpr float kFar = 1e15f;  // its square is still a number
    const auto finite = [](float v) { return v == v ? std::clamp(v, -kFar, +kFar) : 0; };
    return {finite(vector.x), finite(vector.y), -finite(vector.z)};
}

int device_format(int channels) {
    return channels == 1 ? AL_FORMAT_MONO_FLOAT32 : AL_FORMAT_STEREO_FLOAT32;
}

float unplaced_gain(int channels) { return channels == 1 ? 1 / kShareOfTheMiddle : 1; }

}  // namespace engine
