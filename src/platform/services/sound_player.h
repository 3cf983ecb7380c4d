// `SoundPlayer`: music and sounds through the host activity's own audio player, beside the
// engine's.
//
//     SoundPlayer.GetInstance():PlaySound("ui/click", 2, 0.5, false)
//
// Each operation is the host's method of the same name, and throws what that throws. A name stands
// for the file "assetbundle/android/sound/<name>.smf". What channels, gaps and fades are is the
// host's business: see `app/desktop/phone/desktop_audio_player.h`.
#pragma once

#include <string_view>

#include "core/singleton.h"

namespace client {

class SoundPlayer : public Singleton<SoundPlayer> {
public:
    using Name = std::string_view;

    void BGMPlay(Name audioName, float volume) const;
    void BGMPlayNext(Name audioName, float volume) const;
    void BGMPause() const;
    void BGMResume() const;
    void BGMSeekTo(int msec) const;
    void BGMSetVolume(float volume) const;
    void BGMSetLoop(bool isLoop) const;
    void BGMSetLoopGap(int loopGap) const;
    void BGMSetFadeDuration(int fadeDuration) const;

    void LoadSound(Name audioName) const;
    void PlaySound(Name audioName, int channel, float volume, bool isLoop) const;
    void PauseChannel(int channel) const;
    void ResumeChannel(int channel) const;
    void StopChannel(int channel) const;
    void StopSound(int index) const;
    void SetChannelVolume(int channel, float volumeOnLeft, float volumeOnRight) const;
    void StopSoundByPath(Name audioName) const;
    void StopAllSound() const;

    static void describe(engine::Describe<SoundPlayer>& c);
};

}  // namespace client
