// `AudioSource`: plays clips, everywhere alike or at its object's place. An object may have
// several.
//
//     AudioSource* hum = crystal->add_component<AudioSource>();
//     hum->set_clip(clip);
//     hum->set_loop(true);
//     hum->set_spatial_blend(1);
//     hum->play();
//
// A clip that is still loading begins when it is there, and counts as playing meanwhile. Only an
// enabled source plays: disabling stops it. The end of a sound, also by the end of its clip, shows
// as the next frame begins.
//
// A source holds one of the mixer's voices for each sound that it plays, and none while it is idle.
// When all are taken, the source with the highest `priority` number beyond this one's is stopped;
// without such a one the new sound is left out.
#pragma once

#include <list>
#include <optional>

#include "engine/audio/audio_clip.h"
#include "engine/audio/voice.h"
#include "engine/scene/component.h"

namespace engine {

class AudioSource : public Component {
public:
    AudioSource();
    ~AudioSource() override;

    bool play_on_enable = false;
    int priority = 128;

    AudioClip* clip() const { return clip_.get(); }
    void set_clip(AudioClip* clip);  // another one stops the former

    // All of these act on what is playing too.
    bool loop() const { return loop_; }
    void set_loop(bool loop) { change(loop_, loop); }
    float volume() const { return volume_; }
    void set_volume(float volume);  // kept from 0 to 1
    float pitch() const { return pitch_; }
    void set_pitch(float pitch);  // and speed; kept from 0.01 to 3

    // At 0 it has no place. Above that it comes from its object, and loses that share of its volume
    // on the way from the one distance to the other, evenly.
    float spatial_blend() const { return spatial_blend_; }
    void set_spatial_blend(float blend);
    float min_distance() const { return min_distance_; }
    void set_min_distance(float distance);
    float max_distance() const { return max_distance_; }
    void set_max_distance(float distance);

    // Its clip from the beginning; but when that is paused, on from there.
    void play();
    // Beside whatever else it plays, at that share of its volume, and never in a loop.
    void play_once(AudioClip* clip, float volume = 1);

    // For all its sounds.
    void stop();
    void pause() { set_paused(true); }
    void unpause() { set_paused(false); }  // does nothing unless it is paused
    bool playing() const { return sounding() && !paused_ && active(); }
    bool paused() const { return paused_; }

    // Seconds into its clip. Set while that doesn't play, it is where `play` begins the next time.
    double time() const;
    void set_time(double seconds);

    // Enables or disables it, as a fade does. But its clip, playing or paused, is only held while
    // it can't be heard, and goes on from there unless it is stopped meanwhile. What it is to play
    // meanwhile is held, too, and begins once it can be heard.
    void set_heard(bool heard);

    void enable() override;
    void disable() override { stop(); }

    // For the mixer.
    static void step_all();
    static void leave_device();  // with the next step they go on in the one that is there then
    static void stop_all();

    static void describe(Describe<AudioSource>& c);

private:
    struct Playing {
        Playing(AudioClip* clip, float volume, std::int64_t frame)
            : clip(clip), volume(volume), frame(frame) {}

        Ref<AudioClip> clip;
        float volume;
        std::int64_t frame;          // where it begins, or was last seen
        std::optional<Voice> voice;  // none while the clip loads
    };

    template <typename T>
    void change(T& setting, T value) {
        if (std::exchange(setting, value) != value) tell_voices();
    }
    bool sounding() const { return own_ || !once_.empty(); }
    VoiceSettings settings_for(const Playing& sound) const;
    void tell_voices();
    void set_paused(bool paused);

    void begin_own(std::int64_t first_frame);
    bool begin(Playing& sound);  // these two give false when it is over
    bool step(Playing& sound);
    bool find_voice();
    void join();

    Ref<AudioClip> clip_;
    bool loop_ = false;
    float volume_ = 1, pitch_ = 1;
    float spatial_blend_ = 0, min_distance_ = 1, max_distance_ = 500;
    double first_second_ = 0;

    std::optional<Playing> own_;  // of `clip_`
    std::list<Playing> once_;
    bool paused_ = false;
    bool silenced_ = false;  // by a fade, which holds `own_`
    bool listed_ = false;    // among those that the mixer steps
};

}  // namespace engine
