/*
 * Forwards music and sound requests to the current host activity, one method call for each. Every
 * operation goes through `call`, and those that take a name first turn it into a file path with
 * `path`. Nothing is remembered here: what plays, how loud and on which channel is known to the
 * host alone, so the operations have no order of their own on this side.
 */
#include "platform/services/sound_player.h"

#include "core/text/format.h"
#include "engine/object/describe.h"
#include "platform/host_activity.h"

namespace client {
namespace {

// The folder and the ending are added here, so names come without them: "ui/click" becomes
// "assetbundle/android/sound/ui/click.smf". Loading, playing and stopping by path all use this, so
// that the same name gives the same path in each.
std::string path(SoundPlayer::Name name) {
    return format("assetbundle/android/sound/{0}.smf", name);
}

// The activity is looked up at each call and not kept, so a request goes to the one that is
// current at that moment. The values go in the order of the braces, which has to be the order of
// the host method's parameters.
void call(std::string_view method, std::initializer_list<HostActivity::Value> values = {}) {
    HostActivity::current().call_method(method, values);
}

}  // namespace

void SoundPlayer::BGMPlay(Name audioName, float volume) const {
    call("BGMPlay", {path(audioName), volume});
}
void SoundPlayer::BGMPlayNext(Name audioName, float volume) const {
    call("BGMPlayNext", {path(audioName), volume});
}
void SoundPlayer::BGMPause() const { call("BGMPause"); }
void SoundPlayer::BGMResume() const { call("BGMResume"); }
void SoundPlayer::BGMSeekTo(int msec) const { call("BGMSeekTo", {msec}); }
void SoundPlayer::BGMSetVolume(float volume) const { call("BGMSetVolume", {volume}); }
void SoundPlayer::BGMSetLoop(bool isLoop) const { call("BGMSetLoop", {isLoop}); }
void SoundPlayer::BGMSetLoopGap(int loopGap) const { call("BGMSetLoopGap", {loopGap}); }
void SoundPlayer::BGMSetFadeDuration(int fadeDuration) const {
    call("BGMSetFadeDuration", {fadeDuration});
}
void SoundPlayer::LoadSound(Name audioName) const { call("LoadSound", {path(audioName)}); }
// The path goes first, then channel, volume and loop, as the host's method takes them. No number
// is given back to the script.
void SoundPlayer::PlaySound(Name audioName, int channel, float volume, bool isLoop) const {
    call("PlaySound", {path(audioName), channel, volume, isLoop});
}
void SoundPlayer::PauseChannel(int channel) const { call("PauseChannel", {channel}); }
void SoundPlayer::ResumeChannel(int channel) const { call("ResumeChannel", {channel}); }
void SoundPlayer::StopChannel(int channel) const { call("StopChannel", {channel}); }
void SoundPlayer::StopSound(int index) const { call("StopSound", {index}); }
void SoundPlayer::SetChannelVolume(int channel, float volumeOnLeft, float volumeOnRight) const {
    call("SetChannelVolume", {channel, volumeOnLeft, volumeOnRight});
}
// Takes the name that `PlaySound` was given, where `StopSound` takes a number and `StopChannel` a
// channel.
void SoundPlayer::StopSoundByPath(Name audioName) const {
    call("StopSoundByPath", {path(audioName)});
}
void SoundPlayer::StopAllSound() const { call("StopAllSound"); }

void SoundPlayer::describe(engine::Describe<SoundPlayer>& c) {
    using T = SoundPlayer;
    // Scripts find the operations by these texts, so a method renamed in C++ must keep its text
    // here or the scripts that call it break.
    c.base<Singleton<T>>()
        .function<&T::BGMPlay>("BGMPlay", "audioName, volume")
        .function<&T::BGMPlayNext>("BGMPlayNext", "audioName, volume")
        .function<&T::BGMPause>("BGMPause")
        .function<&T::BGMResume>("BGMResume")
        .function<&T::BGMSeekTo>("BGMSeekTo", "msec")
        .function<&T::BGMSetVolume>("BGMSetVolume", "volume")
        .function<&T::BGMSetLoop>("BGMSetLoop", "isLoop")
        .function<&T::BGMSetLoopGap>("BGMSetLoopGap", "loopGap")
        .function<&T::BGMSetFadeDuration>("BGMSetFadeDuration", "fadeDuration")
        .function<&T::LoadSound>("LoadSound", "audioName")
        .function<&T::PlaySound>("PlaySound", "audioName, channel, volume, isLoop")
        .function<&T::PauseChannel>("PauseChannel", "channel")
        .function<&T::ResumeChannel>("ResumeChannel", "channel")
        .function<&T::StopChannel>("StopChannel", "channel")
        .function<&T::StopSound>("StopSound", "index")
        .function<&T::SetChannelVolume>("SetChannelVolume", "channel, volumeOnLeft, volumeOnRight")
        .function<&T::StopSoundByPath>("StopSoundByPath", "audioName")
        .function<&T::StopAllSound>("StopAllSound");
}

}  // namespace client
