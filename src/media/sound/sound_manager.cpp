/*
 * Plays effects on a fixed set of sources, music on one main source with temporary ones beside it,
 * and sounds at places through `Audio3D`. A name that has to be loaded becomes an `Order`:
 * `GetClip` notes it in `orders_` under its source, and `SoundCompleted` plays the clip if that
 * order is still the one noted there. Volume and pause asked for in between are written into the
 * order, and a stop removes it. `music_` is the source that has the music now; it is null while
 * the next clip has to go to a temporary source.
 */
#include "media/sound/sound_manager.h"

#include <algorithm>

#include "core/log/vlog.h"
#include "core/settings/common_proxy.h"
#include "engine/audio/audio_listener.h"
#include "engine/audio/audio_source.h"
#include "engine/content/unused_assets.h"
#include "engine/object/describe.h"
#include "engine/scene/scene_object.h"
#include "media/sound/audio_3d.h"
#include "resources/loading/load_clip.h"

namespace client {
namespace {

using engine::AudioClip;
using engine::AudioSource;
using engine::Ref;
using engine::SceneObject;

SceneObject* add_child(SceneObject* parent, std::string_view name) {
    SceneObject* const child = SceneObject::create(name);
    if (parent) child->transform().set_parent(&parent->transform(), false);
    return child;
}

AudioSource* add_source(SceneObject& object, float volume, bool loop) {
    auto* const source = object.add_component<AudioSource>();
    source->set_volume(volume);
    source->set_loop(loop);
    return source;
}

// Scripts can destroy any of the sources.
template <typename Sources, typename Visit>
void each_present(const Sources& sources, Visit visit) {
    for (const auto& source : sources) {
        if (source) visit(*source);
    }
}

bool holds_loaded_clip(const AudioSource* source) {
    return source && source->clip() && source->clip()->loaded();
}
bool holds_loading_clip(const AudioSource* source) {
    return source && source->clip() && source->clip()->loading();
}

// The source has to let go of the clip first, or it would itself count as a user.
void unload_clip(AudioSource& source) {
    AudioClip* const clip = source.clip();
    source.stop();
    source.set_clip(nullptr);
    engine::unload_if_unused(clip);
}

}  // namespace

// The effects share one object, but each temporary music source gets its own, because
// `ClearTempBGMusicSource` destroys surplus ones together with their object. `music_` starts out
// as the main source.
soundManager::soundManager() : root_(SceneObject::create("Sound")) {
    root_->add_component<engine::AudioListener>();
    root_->keep_across_scenes();
    music_ = mBackgroundSource =
        add_source(*add_child(root_.get(), "BackgroundMusic"), mMusicVolume, true);
    SceneObject& effects = *add_child(root_.get(), "NormalSound");
    for (auto& source : mNormalSourceList) source = add_source(effects, mSoundVolume, false);
    while (mTempBGMusicList.size() < mTempBGMusicCount) add_temp_source();
    VLog::Log("[key-path] soundManager load file from : {0}", CommonProxy::sound_path);
}

soundManager::~soundManager() {
    engine::destroy(root_.get());
    engine::destroy(mAudio3DRoot.get());
}

// ---- Loading and playing ----

float soundManager::GetVolume(float volume, SoundType type) const {
    // 0 to 1 counts as given, 0 being silence; anything else, such as the -1 that `ResumeBGMusic`
    // passes, means the volume set for the type.
    if (volume >= 0 && volume <= 1) return volume;
    return type == SOUND_BG ? mMusicVolume : mSoundVolume;
}

void soundManager::GetClip(Order wanted) {
    if (wanted.name.empty()) {
        return VLog::LogWarning(
            "[KEY-PATH] In soundManager.GetClip the param audioname is null or empty");
    }
    std::weak_ptr<Order>& last = orders_[wanted.source.get()];
    // The same name for the same source needs no second load: the order is overwritten in place,
    // and the load under way delivers with the new loop and volume.
    if (const auto coming = last.lock(); coming && coming->name == wanted.name) {
        *coming = std::move(wanted);
        return;
    }
    const auto order = std::make_shared<Order>(std::move(wanted));
    last = order;
    load_clip("GetClip", CommonProxy::sound_path, order->name, DownloadPRI_High,
              [order](AudioClip* clip) {
                  if (soundManager* const self = GetInstance(0)) self->SoundCompleted(order, clip);
              },
              {.patient =
                   [order] {
                       const soundManager* const self = GetInstance(0);
                       return self && self->still_wants(order);
                   },
               .bears_refusals_for = kAsLongAsWanted});
}

// After an outage, a single sound would come too late.
bool soundManager::still_wants(const std::shared_ptr<Order>& order) const {
    return order->source && awaited_by(*order->source) == order &&
           (order->type == SOUND_BG || order->loop);
}

// An order that has been replaced can get here as well. If it is for an effect, its clip is still
// cached for the next `PlaySound`, but not played.
void soundManager::SoundCompleted(const std::shared_ptr<Order>& order, AudioClip* clip) {
    if (!clip) VLog::LogWarning("load clip:{0} is null !", clip_name_of(order->name));
    AudioSource* source = order->source.get();
    if (!source) return VLog::LogWarning("Audio Source param is null");

    if (order->type == SOUND_NORMAL && !mSoundCacheList.contains(order->name)) {
        if (order->trim) clip = trimmed(clip);
        // A null clip is kept too; `PlaySound` removes such an entry and loads again.
        mSoundCacheList.emplace(order->name, clip);
    }
    if (awaited_by(*source) != order) return;
    // Done here because `Play` may be given a temporary source below, and would then remove only
    // that one's order.
    orders_.erase(source);
    // `music_` isn't the main source when `make_room_for_music` found a clip still loading there,
    // or when the last music was on a temporary source. The new clip then goes to a temporary one,
    // and the main source keeps what it holds.
    if (order->type == SOUND_BG && clip && music_ != mBackgroundSource) {
        source->stop();
        music_ = source = GetTempAudioSource(clip->name());
    }
    Play(clip, order->loop, source, order->volume);
    // `Play` has just started the source, so a pause asked for during the load has to come after
    // it.
    if (order->paused) source->pause();
}

// Does nothing without a clip or a source, so a failed load doesn't change the source. `stop` also
// drops an order for the source, which would otherwise replace this clip when its own arrives.
void soundManager::Play(AudioClip* clip, bool loop, AudioSource* source, float volume) {
    if (!clip || !source) return;
    stop(*source);
    source->set_clip(clip);
    source->set_loop(loop);
    source->set_volume(volume);
    source->play();
}

// ---- What is asked of a source ----

std::shared_ptr<soundManager::Order> soundManager::awaited_by(const AudioSource& source) const {
    const auto found = orders_.find(&source);
    return found == orders_.end() ? nullptr : found->second.lock();
}

// The order gets the volume too, or `Play` would bring back the old one when the clip arrives.
// `set_paused` does the same with the pause.
void soundManager::set_volume(AudioSource& source, float volume) {
    source.set_volume(volume);
    if (const auto order = awaited_by(source)) order->volume = volume;
}

void soundManager::set_paused(AudioSource& source, bool paused) {
    paused ? source.pause() : source.unpause();
    if (const auto order = awaited_by(source)) order->paused = paused;
}

// If the order stayed, a clip on its way would start to play after the stop.
void soundManager::stop(AudioSource& source) {
    source.stop();
    orders_.erase(&source);
}

// Without a clip a temporary source counts as empty, and `GetTempAudioSource` can give it out
// again.
void soundManager::clear(AudioSource& source) {
    stop(source);
    source.set_clip(nullptr);
}

// ---- Effects ----

AudioSource* soundManager::effect_source(int index) const {
    return index >= 0 && index < mNormalSourceCount ? mNormalSourceList[index].get() : nullptr;
}

// Where the same is on its way, or nothing is lost, or else only a single sound that is late
// already. What loops or is paused would be missed.
AudioSource* soundManager::getSource(std::string_view audioname, bool isloop) const {
    // Listed from the least loss to the greatest, as `<` compares them. `kAll` is given to no
    // source, so the first that can be used beats it.
    enum Loss { kSameSound, kNothing, kLateSound, kMore, kAll };
    AudioSource* best = nullptr;
    Loss least = kAll;
    for (const Ref<AudioSource>& source : mNormalSourceList) {
        if (!source || !source->active() || source->playing()) continue;
        Loss loss = source->paused() ? kMore : kNothing;
        if (const auto coming = awaited_by(*source)) {
            const bool is_same = coming->name == audioname && coming->loop == isloop;
            loss = is_same ? kSameSound : coming->loop ? kMore : kLateSound;
        }
        // Of equals the first stays. With another looping sound on its way to source 0, a single
        // one to source 1 and nothing on source 2, the choice is 0, then 1, then 2.
        if (loss < least) least = loss, best = source.get();
    }
    return best;
}

void soundManager::PlaySound(const std::string& audioname, bool isloop, float volume,
                             int sourceIndex, bool bTrim) {
    if (audioname.empty()) {
        return VLog::LogWarning(
            "[Key-Path] In soundManager.PlaySound the param audioname shouldn't be empty or null");
    }
    volume = GetVolume(volume, SOUND_NORMAL);
    // An index outside the list, such as -1, leaves the choice to `getSource`. One within it is
    // used even while it plays, and `Play` cuts off what was there.
    const bool named = sourceIndex >= 0 && sourceIndex < mNormalSourceCount;
    AudioSource* const source = named ? effect_source(sourceIndex) : getSource(audioname, isloop);
    if (!source) {
        return VLog::LogWarning(
            "[Key-Path] In soundManager.PlaySound can't get a valid source, audioname = {0}",
            audioname);
    }

    // This forgets every name, also those in the folders that `UnLoadSoundCache` spares.
    if (cache_age_.has_passed()) mSoundCacheList.clear();
    if (const auto cached = mSoundCacheList.find(audioname); cached != mSoundCacheList.end()) {
        // A loaded clip plays at once, and a loading one ends the call with a warning and no
        // sound. One that is null or in another state is removed, so that `SoundCompleted` can
        // store its successor: it adds a name only where there is none.
        AudioClip* const clip = cached->second.get();
        if (clip && clip->loaded()) return Play(clip, isloop, source, volume);
        if (clip && clip->loading()) {
            return VLog::LogWarning(
                "[Key-Path] In soundManager.PlaySound the clip state is still loading, "
                "audioname = {0}, can't play in cache.",
                audioname);
        }
        mSoundCacheList.erase(cached);
        if (clip) {
            VLog::LogWarning(
                "[Key-Path] In soundManager.PlaySound the clip state = {0}, audioname = {1}, "
                "can't play in cache, should reload again !",
                AudioClip::name_of(clip->load_state()), audioname);
        } else {
            VLog::LogWarning(
                "[Key-Path] In soundManager.PlaySound clip is null, audioname = {0}, "
                "can't play in cache!",
                audioname);
        }
    }
    GetClip({audioname, SOUND_NORMAL, source, volume, isloop, bTrim});
}

void soundManager::PauseSound(int sourceIndex) {
    if (AudioSource* const source = effect_source(sourceIndex)) set_paused(*source, true);
}

void soundManager::StopSound(int sourceIndex) {
    if (AudioSource* const source = effect_source(sourceIndex)) clear(*source);
}

bool soundManager::IsSoundPlaying(std::string_view clipName) const {
    return std::ranges::any_of(mNormalSourceList, [clipName](const Ref<AudioSource>& source) {
        return source && source->playing() && source->clip() && source->clip()->name() == clipName;
    });
}

void soundManager::SetSoundVolume(float value) {
    // Later sounds start with this. Those on the sources now take it as well, even if `PlaySound`
    // gave them a volume of their own.
    mSoundVolume = value;
    each_present(mNormalSourceList, [&](AudioSource& source) { set_volume(source, value); });
}

void soundManager::SwitchSound(bool isActive) {
    each_present(mNormalSourceList, [&](AudioSource& source) {
        source.set_enabled(isActive);
        // Done in both directions, so a sound from before doesn't come back when effects are
        // switched on.
        clear(source);
    });
}

void soundManager::AddCacheType(const std::string& type) {
    if (!std::ranges::count(mCacheType, type)) mCacheType.push_back(type);
}

void soundManager::DeleteCache(const std::string& type) { std::erase(mCacheType, type); }

bool soundManager::IsCache(std::string_view audioname) const {
    // A type is the whole folder: `ui/battle/hit` is spared by the type `ui/battle`, not by `ui`.
    // A name without a slash is never spared.
    const std::size_t slash = audioname.rfind('/');
    return slash != audioname.npos && std::ranges::count(mCacheType, audioname.substr(0, slash));
}

void soundManager::UnLoadSoundCache() {
    std::erase_if(mSoundCacheList, [this](const auto& entry) {
        const auto& [name, clip] = entry;
        return clip && !clip->loading() && !IsCache(name);
    });
}

// ---- Music ----

std::vector<AudioSource*> soundManager::music_sources() const {
    std::vector<AudioSource*> sources;
    if (mBackgroundSource) sources.push_back(mBackgroundSource.get());
    each_present(mTempBGMusicList, [&](AudioSource& source) { sources.push_back(&source); });
    return sources;
}

void soundManager::PlayBGMusic(const std::string& audioname, bool isloop, float volume,
                               bool bTrim) {
    const bool is_old = music_age_.has_passed();
    // Music that is already there goes on, or starts again on its source; its loop and volume stay
    // as they are.
    if (audioname == mCurBgMusicName && !is_old && holds_loaded_clip(music_.get())) {
        if (!music_->playing()) music_->play();
        return;
    }
    const auto coming = orders_[mBackgroundSource.get()].lock();
    // No room is made for a song that is already on its way, because `UnLoadMusic` would remove
    // its order and `GetClip` would have to load it a second time.
    if (is_old || !coming || coming->name != audioname) make_room_for_music();
    // Kept even while music is off, so that `SwitchMusic` can start it later.
    mCurBgMusicName = audioname;
    if (!music_is_on_) return;
    GetClip({audioname, SOUND_BG, mBackgroundSource, GetVolume(volume, SOUND_BG), isloop, bTrim});
}

void soundManager::make_room_for_music() {
    UnLoadMusic();
    // `UnLoadMusic` leaves a loading clip alone. With `music_` null, `SoundCompleted` puts the
    // next music on a temporary source instead of replacing this clip.
    if (holds_loading_clip(mBackgroundSource.get())) {
        music_ = nullptr;
        mBackgroundSource->stop();
        const AudioClip& clip = *mBackgroundSource->clip();
        VLog::LogWarning(
            "[Key-Path] audio data load state is not loaded,unload asset may be cause crash!! "
            "clip name:{0},loadState={1}",
            clip.name(), AudioClip::name_of(clip.load_state()));
    }
    ClearTempBGMusicSource();
}

// The clip is at hand, so no order is needed: all music sources are cleared, which also drops
// music on its way, and the main one plays.
void soundManager::PlayBGMusic(AudioClip* clip, bool loop, float vol) {
    mCurBgMusicName = clip ? clip->name() : "";
    music_ = mBackgroundSource;
    for (AudioSource* source : music_sources()) clear(*source);
    Play(clip, loop, mBackgroundSource.get(), vol);
}

void soundManager::PauseBGMusic() {
    for (AudioSource* source : music_sources()) set_paused(*source, true);
}

void soundManager::ResumeBGMusic() {
    if (!music_is_on_ || !mBackgroundSource) return;
    const std::vector<AudioSource*> sources = music_sources();
    // There is something to go on with if a source is paused or an order is out, which may carry a
    // pause. Otherwise the last music is started by name, looping, with -1 for the set volume.
    if (awaited_by(*mBackgroundSource) || std::ranges::any_of(sources, &AudioSource::paused)) {
        for (AudioSource* source : sources) set_paused(*source, false);
    } else {
        PlayBGMusic(std::string(mCurBgMusicName), true, -1);
    }
}

void soundManager::StopBGMusic() {
    // A paused source keeps its clip and its order, so `ResumeBGMusic` can go on with it.
    for (AudioSource* source : music_sources()) {
        if (!source->paused()) stop(*source);  // also what a fade holds
    }
}

// Cancels the music on its way first. Then only a loaded clip is unloaded; one that is still
// loading stays on the main source.
void soundManager::UnLoadMusic() {
    orders_.erase(mBackgroundSource.get());
    if (!holds_loaded_clip(mBackgroundSource.get())) return;
    music_ = mBackgroundSource;
    unload_clip(*mBackgroundSource);
}

void soundManager::SetBGMusicVolume(float value) {
    mMusicVolume = value;
    if (mBackgroundSource) set_volume(*mBackgroundSource, value);
    if (music_) music_->set_volume(value);
}

void soundManager::SwitchMusic(bool isActive) {
    music_is_on_ = isActive;
    if (mBackgroundSource) mBackgroundSource->set_enabled(isActive);
    if (!isActive) {
        for (AudioSource* source : music_sources()) clear(*source);
        music_ = mBackgroundSource;
    } else if (!mCurBgMusicName.empty()) {
        PlayBGMusic(std::string(mCurBgMusicName), true, -1);
    }
}

AudioSource* soundManager::add_temp_source() {
    SceneObject& object =
        *add_child(root_.get(), format("TempBGMusic{0}", mTempBGMusicList.size()));
    return mTempBGMusicList.emplace_back(add_source(object, mMusicVolume, true)).get();
}

AudioSource* soundManager::GetTempAudioSource(std::string_view clipName) {
    AudioSource* empty = nullptr;
    // The same clip wins even behind an empty source, so the search goes on through the list and
    // only remembers the first empty one. With neither, the list grows until
    // `ClearTempBGMusicSource` shortens it.
    for (const Ref<AudioSource>& source : mTempBGMusicList) {
        if (!source) continue;
        if (source->clip() && source->clip()->name() == clipName) return source.get();
        if (!source->clip() && !empty) empty = source.get();
    }
    if (empty) return empty;
    AudioSource* const added = add_temp_source();
    VLog::LogWarning("[Key-Path] Create Temp AudioSource For Background Music,Temp Count={0}",
                     mTempBGMusicList.size());
    return added;
}

void soundManager::ClearTempBGMusicSource() {
    if (music_ != mBackgroundSource) music_ = nullptr;
    std::size_t unloaded = 0;
    for (Ref<AudioSource>& source : mTempBGMusicList) {
        if (holds_loaded_clip(source.get())) {
            unload_clip(*source);
            // Counts the sources unloaded in this call. If `mTempBGMusicCount` were 2 and four
            // held loaded clips, the third and fourth would be destroyed. They leave null in the
            // list, which is removed after the loop that walks it.
            if (++unloaded > mTempBGMusicCount) destroy(&std::exchange(source, nullptr)->object());
        } else if (holds_loading_clip(source.get())) {
            source->stop();
            VLog::LogWarning(
                "[Key-Path] Temp AudioSource For Background Music Clip State Is Loading,"
                "Clip Name={0}",
                source->clip()->name());
        }
    }
    std::erase(mTempBGMusicList, nullptr);
}

// ---- Both ----

void soundManager::StopAllSound() {
    // Effects lose their clips. Music keeps its own, so `PlayBGMusic` with the same name can start
    // it again without a load; unlike in `StopBGMusic`, paused music stops too.
    each_present(mNormalSourceList, [this](AudioSource& source) { clear(source); });
    for (AudioSource* source : music_sources()) stop(*source);
}

void soundManager::PauseAllSound() {
    each_present(mNormalSourceList, [this](AudioSource& source) { set_paused(source, true); });
    PauseBGMusic();
}

// Also those whose clip is still loading: they were paused as well.
void soundManager::ResumeAllSound() {
    each_present(mNormalSourceList, [this](AudioSource& source) { set_paused(source, false); });
    ResumeBGMusic();
}

void soundManager::ClearSoundCache() {
    // The music's order is taken out here and put back at the end, because `StopAllSound` and
    // `UnLoadMusic` would cancel it. Orders for effects are cancelled.
    const auto coming_music = std::exchange(orders_[mBackgroundSource.get()], {});
    StopAllSound();
    UnLoadSoundCache();
    UnLoadMusic();
    ClearTempBGMusicSource();
    orders_[mBackgroundSource.get()] = coming_music;
}

// ---- Sounds at places ----

void soundManager::Play3DSound(const std::string& clipName, engine::Vector3 pos, float maxDistance,
                               float minDistance, float interval, bool bTrim) {
    // Made on first need, and again when it has gone: unlike `root_`, it isn't kept across scenes.
    if (!mAudio3DRoot) mAudio3DRoot = SceneObject::create("Sound3dRoot");
    SceneObject& object = *add_child(mAudio3DRoot.get(), clipName);
    object.transform().set_position(pos);
    object.add_component<Audio3D>()->Init(clipName, maxDistance, minDistance, interval, bTrim);
}

void soundManager::CleanAll3DSound() {
    if (!mAudio3DRoot) return;
    for (engine::Transform* child : mAudio3DRoot->transform().children()) destroy(&child->object());
}

// ---- For scripts ----

soundManager::ClipData::ClipData(AudioClip* clip, int refCount, float lastTime)
    : mClip(clip), mRefCount(refCount), mLastTime(lastTime) {}

// Resets the record alone; `engine::destroy` isn't called for the clip.
void soundManager::ClipData::Destroy() { *this = {nullptr, 0, 0}; }

void soundManager::ClipData::describe(engine::Describe<ClipData>& c) {
    c.constructor<AudioClip*, int, float>("clip, channel, volume")
        .property<&ClipData::mClip>("mClip")
        .property<&ClipData::mRefCount>("mRefCount")
        .property<&ClipData::mLastTime>("mLastTime")
        .function<&ClipData::Destroy>("Destroy");
}

void soundManager::describe(engine::Describe<soundManager>& c) {
    using S = soundManager;
    using Name = const std::optional<std::string>&;
    using Flag = std::optional<bool>;
    // What a script may leave out is optional here: a missing name becomes empty, which
    // `PlaySound` refuses with a warning, a missing interval becomes 0, which loops, and a missing
    // trim false.
    c.base<Singleton<S>>()
        .nested<ClipData>()
        .function<[](S& self, Name name, bool loop, float volume, int source, Flag trim) {
            self.PlaySound(name.value_or(""), loop, volume, source, trim.value_or(false));
        }>("PlaySound", "name, loop, volume, source, trim")
        .function<[](S& self, Name name, bool loop, float volume, Flag trim) {
            self.PlayBGMusic(name.value_or(""), loop, volume, trim.value_or(false));
        }>("PlayBGMusic", "name, loop, volume, trim")
        .function<[](S& self, Name name, engine::Vector3 pos, float far, float near,
                     std::optional<float> interval, Flag trim) {
            self.Play3DSound(name.value_or(""), pos, far, near, interval.value_or(0),
                             trim.value_or(false));
        }>("Play3DSound", "name, pos, far, near, interval, trim")
        .function<&S::PauseSound>("PauseSound", "sourceIndex")
        .function<&S::StopSound>("StopSound", "sourceIndex")
        .function<&S::IsSoundPlaying>("IsSoundPlaying", "clipName")
        .function<&S::SetSoundVolume>("SetSoundVolume", "value")
        .function<&S::SwitchSound>("SwitchSound", "isActive")
        .function<&S::AddCacheType>("AddCacheType", "type")
        .function<&S::DeleteCache>("DeleteCache", "type")
        .function<&S::UnLoadSoundCache>("UnLoadSoundCache")
        .function<&S::PauseBGMusic>("PauseBGMusic")
        .function<&S::ResumeBGMusic>("ResumeBGMusic")
        .function<&S::StopBGMusic>("StopBGMusic")
        .function<&S::UnLoadMusic>("UnLoadMusic")
        .function<&S::SetBGMusicVolume>("SetBGMusicVolume", "value")
        .function<&S::SwitchMusic>("SwitchMusic", "isActive")
        .function<&S::GetTempAudioSource>("GetTempAudioSource", "clipName")
        .function<&S::StopAllSound>("StopAllSound")
        .function<&S::PauseAllSound>("PauseAllSound")
        .function<&S::ResumeAllSound>("ResumeAllSound")
        .function<&S::CleanAll3DSound>("CleanAll3DSound")
        .function<&S::TrimSilence>("TrimSilence", "inputAudio, threshold");
}

}  // namespace client
