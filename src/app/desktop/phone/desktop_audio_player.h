// `DesktopAudioPlayer`: the desktop's side of `SoundPlayer`, on the engine's mixer.
//
// An ".smf" file holds Ogg or WAV; its writable copy goes before the packaged one. A channel, which
// is also the index of "StopSound", has any number and plays one sound. Sounds are kept once they
// were loaded, music isn't. Gap and fade are milliseconds. "StopAllSound" leaves the music alone.
#pragma once

#include <map>
#include <span>
#include <string>

#include "app/desktop/every_frame.h"
#include "app/desktop/phone/desktop_music.h"
#include "core/singleton.h"
#include "platform/host_activity.h"

namespace client {

class DesktopAudioPlayer : public Singleton<DesktopAudioPlayer> {
public:
    // Throws `HostError` for a method that it doesn't have with such values.
    void call(std::string_view method, std::span<const HostActivity::Value> values);

private:
    struct Loaded {
        engine::Sound sound;
        engine::Ref<engine::AudioClip> clip;
    };
    struct Channel {
        HostSource source;
        std::string path;
        float left = 1, right = 1;  // shares of the source's volume
    };

    const Loaded* load(const std::string& path);  // null, with a warning, when there is none
    void play(const std::string& path, int number, float volume, bool loop);
    void set_paused(int number, bool paused);
    void set_volumes(int number, float left, float right);
    void step();

    DesktopMusic music_;
    std::map<std::string, Loaded> loaded_;
    std::map<int, Channel> channels_;  // those that have a sound
    EveryFrame frames_{[this] { step(); }};
};

}  // namespace client
