/*
 * Turns what a source is to play into voices of the mixer's device. `play` and `play_once` make a
 * `Playing` and pass it to `begin`, which gives it a voice, or lets it wait without one while the
 * clip loads or the source is paused or inactive. The mixer calls `step_all` with each frame: it
 * retries those that wait, notes how far the others are and removes what has ended. `stop` leaves
 * the shared list alone, so it can be called while the list is in use.
 */
#include "engine/audio/audio_source.h"

#include <algorithm>
#include <vector>

#include "engine/audio/mixer.h"
#include "engine/audio/sound_device.h"
#include "engine/finite.h"
#include "engine/object/describe.h"
#include "engine/scene/transform.h"

namespace engine {
namespace {

// All that sound, and those that have stopped since the last step.
std::vector<AudioSource*>& listed() {
    static auto* const all = new std::vector<AudioSource*>;
    return *all;
}

// Streams that broke off during a step.
std::vector<std::pair<Ref<AudioClip>, std::string>>& damaged() {
    static std::vector<std::pair<Ref<AudioClip>, std::string>> clips;
    return clips;
}

// A NaN fails the comparison and so becomes `least`.
float within(float value, float least, float most) {
    return value > least ? std::min(value, most) : least;
}
float as_pitch(float pitch) { return within(pitch, 0.01f, 3); }
float as_distance(float distance) { return within(distance, 0, 1e9f); }

std::int64_t frame_at(const AudioClip& clip, double seconds) {
    // Rounds to the nearest frame, then keeps it within the clip: at 44100 per second, 0.5 seconds
    // give 22050, but 9999 in a clip of 10000 frames.
    const auto frame = number_cast<std::int64_t>(seconds * clip.format().rate + 0.5);
    return std::max<std::int64_t>(std::min(frame, clip.format().frames - 1), 0);
}

}  // namespace

AudioSource::AudioSource() = default;

AudioSource::~AudioSource() {
    if (listed_) std::erase(listed(), this);
}

void AudioSource::set_clip(AudioClip* clip) {
    if (clip == clip_.get()) return;
    clip_ = clip;
    own_.reset();
    first_second_ = 0;
    // Sounds from `play_once` go on, so a pause holds as long as there are some.
    paused_ = paused_ && sounding();
}

void AudioSource::set_volume(float volume) { change(volume_, clamp01(volume)); }
void AudioSource::set_pitch(float pitch) { change(pitch_, as_pitch(pitch)); }
void AudioSource::set_spatial_blend(float blend) { change(spatial_blend_, clamp01(blend)); }
void AudioSource::set_min_distance(float distance) { change(min_distance_, as_distance(distance)); }
void AudioSource::set_max_distance(float distance) { change(max_distance_, as_distance(distance)); }

// Content may have stored anything, so the limits hold here too.
VoiceSettings AudioSource::settings_for(const Playing& sound) const {
    const bool placed = spatial_blend_ > 0;
    const float gain = placed || !sound.clip ? 1 : unplaced_gain(sound.clip->format().channels);
    return {.volume = clamp01(volume_ * sound.volume) * gain,
            .pitch = as_pitch(pitch_),
            .loop = loop_ && own_ && &sound == &*own_,
            .spatial_blend = clamp01(spatial_blend_),
            .min_distance = as_distance(min_distance_),
            .max_distance = as_distance(max_distance_),
            .position = placed ? transform().position() : Vector3(0)};
}

void AudioSource::tell_voices() {
    if (own_ && own_->voice) own_->voice->set(settings_for(*own_));
    for (Playing& sound : once_) {
        if (sound.voice) sound.voice->set(settings_for(sound));
    }
}

void AudioSource::play() {
    // Taken before `unpause`, which clears `paused_`. A sound that is paused or held goes on from
    // where it is; one that is playing starts over.
    const bool goes_on = own_ && (paused_ || !active());
    unpause();
    if (goes_on || !clip_ || !(active() || silenced_)) return;
    begin_own(frame_at(*clip_, std::exchange(first_second_, 0)));
}

void AudioSource::begin_own(std::int64_t first_frame) {
    // Replaces the former `Playing`, and its voice with it, before `begin` looks for a free one.
    own_.emplace(clip_.get(), 1.0f, first_frame);
    join();
    if (!begin(*own_)) own_.reset();
}

void AudioSource::play_once(AudioClip* clip, float volume) {
    if (!clip || !active() || once_.size() >= Mixer::kVoices) return;
    unpause();
    join();
    if (!begin(once_.emplace_back(clip, volume, 0))) once_.pop_back();
}

// The source stays listed; the next `step_all` takes it off unless it has begun something else by
// then.
void AudioSource::stop() {
    own_.reset();
    once_.clear();
    paused_ = false;
}

void AudioSource::set_paused(bool paused) {
    if (paused == paused_ || !sounding()) return;
    paused_ = paused;
    // A sound without a voice needs no telling, as `begin` looks at `paused_` itself.
    if (own_ && own_->voice) own_->voice->set_paused(paused);
    for (Playing& sound : once_) {
        if (sound.voice) sound.voice->set_paused(paused);
    }
}

double AudioSource::time() const {
    if (!own_ || !own_->clip) return first_second_;
    const auto heard = own_->voice ? own_->voice->frame() : std::nullopt;
    return double(heard.value_or(own_->frame)) / own_->clip->format().rate;
}

void AudioSource::set_time(double seconds) {
    // Starts the sound anew from there; while paused or inactive it merely waits at that frame.
    if (own_ && clip_) return begin_own(frame_at(*clip_, seconds));
    first_second_ = seconds > 0 ? seconds : 0;
}

void AudioSource::set_heard(bool heard) {
    if (heard == enabled()) return;
    // Read before `set_enabled`, since disabling stops everything, which clears `own_` and
    // `paused_`.
    const bool holds = !heard && own_ && clip_, paused = paused_;
    const double second = time();
    set_enabled(heard);
    silenced_ = !heard;
    if (!holds) return;
    // The source is inactive now, so this makes a sound that waits without a voice until `enable`
    // steps it.
    begin_own(frame_at(*clip_, second));
    paused_ = paused;
}

void AudioSource::enable() {
    silenced_ = false;
    if (own_) {
        if (!step(*own_)) own_.reset();  // it was held
    } else if (play_on_enable) {
        play();
    }
}

void AudioSource::join() {
    if (std::exchange(listed_, true)) return;
    Mixer::device();  // whose frames step the list
    listed().push_back(this);
}

bool AudioSource::begin(Playing& sound) {
    AudioClip& clip = *sound.clip;
    clip.load_data();
    if (clip.load_state() == AudioClip::LoadState::kFailed) return false;
    // True means "not yet" here: `step` calls again with each frame until the clip is there and
    // the source may sound.
    if (clip.loading() || paused_ || !active()) return true;
    if (!find_voice()) return false;
    if (clip.streamed()) {
        sound.voice.emplace(clip.sound_, settings_for(sound), sound.frame);
    } else {
        sound.voice.emplace(clip.buffer(), settings_for(sound), sound.frame);
    }
    return true;
}

bool AudioSource::find_voice() {
    // Repeats because a stopped source may have had no voice to give, as when its clip was
    // loading. Each pass silences one source, so the loop ends. For a source of priority 128 among
    // others of 200, 128 and 50, the one of 200 is stopped; if that isn't enough, the answer is
    // false.
    while (!Mixer::device()->has_free_voice()) {
        AudioSource* least = this;
        for (AudioSource* other : listed()) {
            if (other->sounding() && other->priority > least->priority) least = other;
        }
        if (least == this) return false;
        least->stop();
    }
    return true;
}

bool AudioSource::step(Playing& sound) {
    if (!sound.clip) return false;
    if (!sound.voice) return begin(sound);
    // Without a frame the sound is over, unless the device is lost: then it is kept at the frame
    // last seen, for the next device.
    if (const auto heard = sound.voice->frame()) {
        sound.frame = *heard;
    } else if (!Mixer::device()->lost()) {
        // Not at once: whoever hears of the error may do anything to the sources.
        if (std::string why = sound.voice->damage(); !why.empty()) {
            damaged().emplace_back(sound.clip, std::move(why));
        }
        return false;
    }
    // The object may have moved since the last step. Other changes reach the voices through the
    // setters.
    if (spatial_blend_ > 0) sound.voice->set(settings_for(sound));
    return true;
}

void AudioSource::step_all() {
    for (AudioSource* source : listed()) {
        if (source->own_ && !source->step(*source->own_)) source->own_.reset();
        // To find a voice, `step` may stop other sources but not this one, so `once_` doesn't
        // change while it is walked.
        source->once_.remove_if([source](Playing& sound) { return !source->step(sound); });
    }
    std::erase_if(listed(), [](AudioSource* source) {
        if (!source->sounding()) source->listed_ = source->paused_ = false;
        return !source->listed_;
    });
    for (const auto& [clip, why] : std::exchange(damaged(), {})) {
        if (clip) clip->fail(why);
    }
}

void AudioSource::leave_device() {
    // The frame stays, and `step` begins from it when it finds no voice.
    for (AudioSource* source : listed()) {
        if (source->own_) source->own_->voice.reset();
        for (Playing& sound : source->once_) sound.voice.reset();
    }
}

void AudioSource::stop_all() {
    for (AudioSource* source : std::exchange(listed(), {})) {
        source->stop();
        // Without this `join` would take the source for listed and never add it again.
        source->listed_ = false;
    }
}

void AudioSource::describe(Describe<AudioSource>& c) {
    using S = AudioSource;
    c.base<Component>()
        .stored<&S::clip_>("clip")
        .stored<&S::loop_>("loop")
        .stored<&S::volume_>("volume")
        .stored<&S::pitch_>("pitch")
        .stored<&S::spatial_blend_>("spatialBlend")
        .stored<&S::min_distance_>("minDistance")
        .stored<&S::max_distance_>("maxDistance")
        .stored<&S::play_on_enable>("playOnEnable")
        .stored<&S::priority>("priority")
        .property<&S::clip, &S::set_clip>("clip")
        .property<&S::loop, &S::set_loop>("loop")
        .property<&S::volume, &S::set_volume>("volume")
        .property<&S::pitch, &S::set_pitch>("pitch")
        .property<&S::spatial_blend, &S::set_spatial_blend>("spatialBlend")
        .property<&S::min_distance, &S::set_min_distance>("minDistance")
        .property<&S::max_distance, &S::set_max_distance>("maxDistance")
        .property<&S::play_on_enable>("playOnEnable")
        .property<&S::priority>("priority")
        .property<&S::playing>("playing")
        .property<&S::paused>("paused")
        .property<&S::time, &S::set_time>("time")
        .function<&S::play>("Play")
        .function<[](S& source, AudioClip* clip, std::optional<float> volume) {
            source.play_once(clip, volume.value_or(1));
        }>("PlayOnce", "clip, volume")
        .function<&S::stop>("Stop")
        .function<&S::pause>("Pause")
        .function<&S::unpause>("Unpause");
}

}  // namespace engine
