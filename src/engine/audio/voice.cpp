/*
 * Plays a sound on an OpenAL source borrowed from the device, either from one buffer that holds
 * all of it or as a stream that the feeder's thread fills. The settings last sent travel with the
 * borrowed channel, so `set` passes on only what differs, even from what the voice before left.
 * The destructor empties the source before giving it back.
 */
#include "engine/audio/voice.h"

#include <AL/al.h>
#include <AL/alext.h>

#include <algorithm>

#include "engine/audio/mixer.h"
#include "engine/audio/sound_device.h"
#include "engine/audio/sound_stream.h"

namespace engine {

SoundBuffer::SoundBuffer(const SoundFormat& format, std::span<const float> samples)
    : device_(Mixer::device()) {
    alGenBuffers(1, &name_);
    alBufferData(name_, device_format(format.channels), samples.data(),
                 ALsizei(samples.size_bytes()), format.rate);
}

SoundBuffer::~SoundBuffer() {
    if (usable()) alDeleteBuffers(1, &name_);
}

Voice::Voice(std::shared_ptr<const SoundBuffer> buffer, const VoiceSettings& settings,
             std::int64_t first_frame)
    : device_(*Mixer::device()), channel_(device_.take_channel()), buffer_(std::move(buffer)) {
    set(settings);
    alSourcei(channel_.source, AL_BUFFER, ALint(buffer_->name_));
    // The offset needs the buffer attached, and holds for the play that follows.
    if (first_frame > 0) alSourcei(channel_.source, AL_SAMPLE_OFFSET, ALint(first_frame));
    alSourcePlay(channel_.source);
}

Voice::Voice(const Sound& streamed, const VoiceSettings& settings, std::int64_t first_frame)
    : device_(*Mixer::device()),
      channel_(device_.take_channel()),
      stream_(
          std::make_shared<SoundStream>(channel_.source, streamed, first_frame, settings.loop)) {
    set(settings);
    // Comes after `set`, since the feeder's thread may start the source at once, with the settings
    // of its last user.
    device_.feeder().add(stream_);
}

Voice::~Voice() {
    if (stream_) {
        // The feeder may hold the stream a little longer; closing it makes sure that it no longer
        // touches a source the next voice may take.
        stream_->close();
    } else {
        alSourceRewind(channel_.source);
        alSourcei(channel_.source, AL_BUFFER, 0);
    }
    device_.give_back(channel_);
}

void Voice::set(VoiceSettings now) {
    // A looping source would also never report its pieces as played, so none could be refilled.
    if (stream_) stream_->set_loop(std::exchange(now.loop, false));  // the source has only pieces
    const std::optional<VoiceSettings> told = std::exchange(channel_.told, now);
    const auto changed = [&](auto setting) { return !told || (*told).*setting != now.*setting; };
    const ALuint source = channel_.source;
    using S = VoiceSettings;

    if (changed(&S::volume)) alSourcef(source, AL_GAIN, now.volume);
    if (changed(&S::pitch)) alSourcef(source, AL_PITCH, now.pitch);
    if (changed(&S::loop)) alSourcei(source, AL_LOOPING, now.loop);
    if (changed(&S::spatial_blend)) {
        const bool placed = now.spatial_blend > 0;
        alSourcei(source, AL_SOURCE_SPATIALIZE_SOFT, placed);
        alSourcei(source, AL_DIRECT_CHANNELS_SOFT, !placed);
        // Weakens the fading with distance: at a blend of 0.5, halfway between the two distances,
        // the gain is 1 - 0.5 * 0.5 = 0.75.
        alSourcef(source, AL_ROLLOFF_FACTOR, now.spatial_blend);
    }
    if (changed(&S::min_distance) || changed(&S::max_distance)) {
        // With no way between the two, OpenAL wouldn't fade at all.
        const float just_beyond = now.min_distance * 1.0001f + 0.0001f;
        alSourcef(source, AL_REFERENCE_DISTANCE, now.min_distance);
        // With a minimum of 10 and a maximum of 5, this gives about 10.0011. The factor keeps the
        // gap from vanishing in rounding at large distances, the addend at 0.
        alSourcef(source, AL_MAX_DISTANCE, std::max(now.max_distance, just_beyond));
    }
    if (changed(&S::position)) {
        const Vector3 place = to_device_space(now.position);
        alSource3f(source, AL_POSITION, place.x, place.y, place.z);
    }
}

void Voice::set_paused(bool paused) {
    if (stream_) return stream_->set_paused(paused);
    // A voice that has ended has no frame and is left alone, as playing it would start it from the
    // beginning.
    if (frame()) (paused ? alSourcePause : alSourcePlay)(channel_.source);
}

std::optional<std::int64_t> Voice::frame() const {
    std::optional<std::int64_t> frame;
    if (stream_) {
        frame = stream_->frame();
    } else {
        ALint offset = 0, state = AL_STOPPED;
        alGetSourcei(channel_.source, AL_SAMPLE_OFFSET, &offset);
        alGetSourcei(channel_.source, AL_SOURCE_STATE, &state);  // last: at the end the offset is 0
        if (state != AL_STOPPED) frame = offset;
    }
    // On a lost device a voice counts as ended, whatever its source says.
    return device_.lost() ? std::nullopt : frame;
}

std::string Voice::damage() const { return stream_ ? stream_->damage() : ""; }

}  // namespace engine
