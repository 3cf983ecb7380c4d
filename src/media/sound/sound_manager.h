// `soundManager`: the game's music and sound effects, by name.
//
//     local sounds = soundManager.GetInstance()
//     sounds:PlayBGMusic("island", true, -1)
//     sounds:PlaySound("ui/click", false, -1, -1)
//     sounds:Play3DSound("hum", crystal.position, 20, 2)
//
// Each clip is a bundle of its own in the sound folder (`resources/loading/load_clip.h`), and plays
// when that has come: once, as it was asked for last, and not if it was stopped meanwhile. Effects
// share ten sources and stay in a cache; music is unloaded as soon as other music replaces it. A
// volume outside 0 to 1 stands for the one that was set for its kind.
//
// When music is changed while the old one is still being decoded, the background source keeps that,
// and new music plays on a temporary source until a later change finds the old clip loaded.
//
// Its object "Sound" outlives every scene, and is the ear: move it with the camera. Main thread.
#pragma once

#include <array>
#include <memory>
#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

#include "core/content_age.h"
#include "core/singleton.h"
#include "engine/math.h"
#include "engine/object/ref.h"

namespace engine {
class AudioClip;
class AudioSource;
class SceneObject;
}  // namespace engine

namespace client {

class soundManager : public Singleton<soundManager> {
public:
    using AudioClip = engine::AudioClip;
    using AudioSource = engine::AudioSource;

    soundManager();
    ~soundManager();

    // For the scripts' own bookkeeping.
    struct ClipData {
        engine::Ref<AudioClip> mClip;
        int mRefCount = 0;
        float mLastTime = 0;

        ClipData(AudioClip* clip, int refCount, float lastTime);
        void Destroy();
        static void describe(engine::Describe<ClipData>& c);
    };

    // ---- Effects ----

    static constexpr int mNormalSourceCount = 10;

    // On that source, whatever it plays; with an index that is none, on the first idle one.
    void PlaySound(const std::string& audioname, bool isloop, float volume, int sourceIndex,
                   bool bTrim = false);
    void PauseSound(int sourceIndex);
    void StopSound(int sourceIndex);
    bool IsSoundPlaying(std::string_view clipName) const;  // the clip's own name, without folders
    void SetSoundVolume(float value);
    void SwitchSound(bool isActive);

    // The sweep spares clips that are loading, and names whose folder is one of the cache types.
    void AddCacheType(const std::string& type);
    void DeleteCache(const std::string& type);
    void UnLoadSoundCache();

    // ---- Music ----

    // Music that is asked for again goes on. It is never trimmed.
    void PlayBGMusic(const std::string& audioname, bool isloop, float volume, bool bTrim = false);
    void PlayBGMusic(AudioClip* clip, bool loop, float vol);
    void PauseBGMusic();
    void ResumeBGMusic();  // where none was paused, plays the current one
    void StopBGMusic();
    void UnLoadMusic();
    void SetBGMusicVolume(float value);  // of the current music, and what follows
    void SwitchMusic(bool isActive);     // while off, it only remembers what is asked for
    AudioSource* GetTempAudioSource(std::string_view clipName);

    // ---- Both ----

    void StopAllSound();
    void PauseAllSound();
    void ResumeAllSound();
    void ClearSoundCache();  // for a change of scene, whose music may be on its way already

    // ---- Sounds at places (`audio_3d.h`): they end with the scene, and heed nothing above ----

    void Play3DSound(const std::string& clipName, engine::Vector3 pos, float maxDistance,
                     float minDistance, float interval = 0, bool bTrim = false);
    void CleanAll3DSound();

    // ---- Trimming (trim_silence.cpp) ----

    // A copy from the first frame with a value above the threshold to the last; negative values
    // never count. Null, with a log line, when there is none or the clip can't be read.
    static AudioClip* TrimSilence(AudioClip* inputAudio, float threshold);
    // The same in the clip's place, which is unloaded unless others hold it; itself if that fails.
    static AudioClip* trimmed(AudioClip* clip);

    static void describe(engine::Describe<soundManager>& c);

private:
    enum SoundType { SOUND_NORMAL, SOUND_BG };
    // What a source is to play once that has come. It lives as long as it is being loaded.
    struct Order {
        std::string name;
        SoundType type;
        engine::Ref<AudioSource> source;
        float volume;
        bool loop, trim;
        bool paused = false;
    };
    static constexpr std::size_t mTempBGMusicCount = 2;

    float GetVolume(float volume, SoundType type) const;
    AudioSource* effect_source(int index) const;  // null for an index that is none
    AudioSource* getSource(std::string_view audioname, bool isloop) const;
    bool IsCache(std::string_view audioname) const;

    void GetClip(Order wanted);
    bool still_wants(const std::shared_ptr<Order>& order) const;
    void SoundCompleted(const std::shared_ptr<Order>& order, AudioClip* clip);
    void Play(AudioClip* clip, bool loop, AudioSource* source, float volume);

    // Of a source, and of what it is to play.
    std::shared_ptr<Order> awaited_by(const AudioSource& source) const;  // null if nothing
    void set_volume(AudioSource& source, float volume);
    void set_paused(AudioSource& source, bool paused);
    void stop(AudioSource& source);
    void clear(AudioSource& source);

    std::vector<AudioSource*> music_sources() const;
    void make_room_for_music();
    AudioSource* add_temp_source();
    void ClearTempBGMusicSource();

    engine::Ref<engine::SceneObject> root_, mAudio3DRoot;

    std::array<engine::Ref<AudioSource>, mNormalSourceCount> mNormalSourceList;
    std::unordered_map<const AudioSource*, std::weak_ptr<Order>> orders_;  // the last for each
    std::unordered_map<std::string, engine::Ref<AudioClip>> mSoundCacheList;
    ContentAge cache_age_;
    std::vector<std::string> mCacheType;
    float mSoundVolume = 1;

    bool music_is_on_ = true;
    engine::Ref<AudioSource> mBackgroundSource;
    std::vector<engine::Ref<AudioSource>> mTempBGMusicList;
    // The one that has the current music: the background source, unless that is held by a clip that
    // was still loading when it was replaced. Then a temporary one, and none until the music comes.
    engine::Ref<AudioSource> music_;
    std::string mCurBgMusicName;
    ContentAge music_age_;
    float mMusicVolume = 1;
};

}  // namespace client
