/*
 * Carries out audio calls that arrive as a method name with loosely typed values. `call` looks the
 * name up in a table, whose entries take their values through `Values` and then act on the music
 * or on a map of numbered channels. Files become clips through `read_sound` and `make_clip`;
 * effects are kept by path, music is read for each call. A balance between the sides is made by
 * decoding through `Balanced`, which `set_volumes` puts in place of the running clip. `step` moves
 * the music on and drops the channels that are no longer busy.
 */
#include "app/desktop/phone/desktop_audio_player.h"

#include <algorithm>

#include "core/files/file_helper_ex.h"
#include "core/files/files.h"
#include "core/log/vlog.h"
#include "core/util/util.h"
#include "engine/application/time.h"
#include "engine/audio/sound_file.h"
#include "engine/finite.h"

namespace client {
namespace {

using engine::AudioClip, engine::Sound;

// A missing file and a read that gives nothing end in the same warning and an empty result, so
// callers only test the result.
std::optional<Sound> read_sound(const std::string& path) {
    std::optional<Bytes> file;
    if (file_exists(Util::GetReadablePath(path))) file = FileHelperEx::ReadFileByPath(path);
    if (file) return engine::read_sound_file(std::move(*file));
    VLog::LogWarning("there is no sound {0}", path);
    return std::nullopt;
}

AudioClip* make_clip(const Sound& sound, const std::string& path, bool streamed = false) {
    AudioClip* const clip =
        streamed ? engine::make<AudioClip>(sound, true) : engine::make<AudioClip>(sound);
    clip->set_name(path);
    return clip;
}

// Another sound in stereo, with a volume for each side: a source has only one.
class Balanced : public engine::SoundDecoder {
public:
    // The function that opens it holds copies of the sound and both volumes, so it doesn't depend
    // on the caller's sound, and each opening gets a decoder of its own.
    static Sound of(const Sound& sound, float left, float right) {
        return {{2, sound.format.rate, sound.format.frames},
                [=] { return std::make_unique<Balanced>(sound, left, right); }};
    }
    Balanced(const Sound& sound, float left, float right)
        : decoder_(sound.open()), channels_(sound.format.channels), left_(left), right_(right) {}

    // The buffer holds two samples a frame. The inner decoder first fills its front with its own
    // one or two channels, which are then spread in place. With one channel, a b c becomes a a b b
    // c c: c goes to places 4 and 5, then b to 2 and 3. From the front, a would overwrite b before
    // that is read.
    void read(std::span<float> samples) override {
        const std::size_t frames = samples.size() / 2;
        decoder_->read(samples.first(frames * channels_));
        for (std::size_t frame = frames; frame-- > 0;) {  // from behind: one channel becomes two
            const std::span<const float> sides = samples.subspan(frame * channels_, channels_);
            // Both are read before either is written, because frame 0 lies on its own output. With
            // one channel, front and back are the same sample.
            const float left = sides.front() * left_, right = sides.back() * right_;
            samples[2 * frame] = left;
            samples[2 * frame + 1] = right;
        }
    }
    void seek(std::int64_t frame) override { decoder_->seek(frame); }

private:
    const std::unique_ptr<SoundDecoder> decoder_;
    // Of the sound that is decoded; the result has two in any case.
    const std::size_t channels_;
    const float left_, right_;
};

// The values of one call.
struct Values {
    template <typename T>
    const T& at(std::size_t index) const {
        // An index past the end and a value of another type both give null and so the same error.
        // Nothing is converted: an integer isn't taken for a float.
        const T* const value = index < all.size() ? std::get_if<T>(&all[index]) : nullptr;
        if (!value) throw HostError("the audio player's method takes other values");
        return *value;
    }
    const std::string& path() const { return at<std::string>(0); }
    int number(std::size_t index = 0) const { return at<std::int32_t>(index); }
    // From milliseconds: 1500 gives 1.5.
    double seconds() const { return number() / 1000.0; }
    float volume(std::size_t index) const { return engine::clamp01(at<float>(index)); }

    // Only a view of the caller's values, to be used during the call.
    std::span<const HostActivity::Value> all;
};

void play_music(DesktopMusic& music, void (DesktopMusic::*how)(AudioClip*, float), Values v) {
    // Taken before the file is read, so that a wrong volume throws without that work.
    const float volume = v.volume(1);
    if (const auto sound = read_sound(v.path())) (music.*how)(make_clip(*sound, v.path()), volume);
}

}  // namespace

void DesktopAudioPlayer::call(std::string_view method,
                              std::span<const HostActivity::Value> values) {
    using P = DesktopAudioPlayer;
    // Built at the first call and then shared. The entries capture nothing, which lets them be
    // plain function pointers, and so they get the player as an argument.
    static const std::map<std::string_view, void (*)(P&, Values)> methods = {
        {"BGMPlay", [](P& p, Values v) { play_music(p.music_, &DesktopMusic::play, v); }},
        {"BGMPlayNext", [](P& p, Values v) { play_music(p.music_, &DesktopMusic::play_next, v); }},
        {"BGMPause", [](P& p, Values) { p.music_.set_paused(true); }},
        {"BGMResume", [](P& p, Values) { p.music_.set_paused(false); }},
        {"BGMSeekTo", [](P& p, Values v) { p.music_.seek(v.seconds()); }},
        {"BGMSetVolume", [](P& p, Values v) { p.music_.set_volume(v.volume(0)); }},
        {"BGMSetLoop", [](P& p, Values v) { p.music_.loop = v.at<bool>(0); }},
        {"BGMSetLoopGap", [](P& p, Values v) { p.music_.gap = v.seconds(); }},
        {"BGMSetFadeDuration", [](P& p, Values v) { p.music_.fade = v.seconds(); }},
        {"LoadSound", [](P& p, Values v) { p.load(v.path()); }},
        {"PlaySound",
         [](P& p, Values v) { p.play(v.path(), v.number(1), v.volume(2), v.at<bool>(3)); }},
        {"PauseChannel", [](P& p, Values v) { p.set_paused(v.number(), true); }},
        {"ResumeChannel", [](P& p, Values v) { p.set_paused(v.number(), false); }},
        {"StopChannel", [](P& p, Values v) { p.channels_.erase(v.number()); }},
        {"StopSound", [](P& p, Values v) { p.channels_.erase(v.number()); }},
        {"SetChannelVolume",
         [](P& p, Values v) { p.set_volumes(v.number(), v.volume(1), v.volume(2)); }},
        {"StopSoundByPath",
         [](P& p, Values v) {
             // Several channels can play the same path; all of them end.
             std::erase_if(p.channels_, [&](auto& entry) { return entry.second.path == v.path(); });
         }},
        {"StopAllSound", [](P& p, Values) { p.channels_.clear(); }},
    };
    const auto found = methods.find(method);
    if (found == methods.end()) throw HostError(format("the desktop has no method {0}", method));
    found->second(*this, {values});
    // A step of no time applies a changed volume, pause or loop now instead of at the next frame,
    // without moving a fade that has a duration.
    music_.step(0);
}

const DesktopAudioPlayer::Loaded* DesktopAudioPlayer::load(const std::string& path) {
    const auto found = loaded_.find(path);
    // An entry without its clip doesn't count: the file is read again and the entry replaced.
    if (found != loaded_.end() && found->second.clip) return &found->second;
    std::optional<Sound> sound = read_sound(path);
    if (!sound) return nullptr;
    // One channel is mixed more softly than two: a balance would make it louder.
    if (sound->format.channels == 1) sound = Balanced::of(*sound, 1, 1);
    // The sound is kept beside its clip because `set_volumes` makes balanced clips from it. The
    // pointer that is returned stays good while others are loaded, since a map doesn't move its
    // entries.
    Loaded& loaded = loaded_[path] = {*sound, make_clip(*sound, path)};
    loaded.clip->load_data();
    return &loaded;
}

// A sound that can't be loaded leaves the channel as it was, with whatever it plays.
void DesktopAudioPlayer::play(const std::string& path, int number, float volume, bool loop) {
    const Loaded* const loaded = load(path);
    if (!loaded) return;
    // A new number gets its channel here; one in use keeps its source and gets the other clip.
    Channel& channel = channels_[number];
    channel.path = path;
    // The clip that starts has no balance, and `set_volumes` compares with these shares.
    channel.left = channel.right = 1;
    channel.source->set_volume(volume);
    channel.source->set_loop(loop);
    channel.source.play(loaded->clip.get());
}

// An unknown number is ignored, as its sound may have ended and been dropped by `step`.
void DesktopAudioPlayer::set_paused(int number, bool paused) {
    const auto found = channels_.find(number);
    if (found == channels_.end()) return;
    paused ? found->second.source->pause() : found->second.source->unpause();
}

// The louder side becomes the source's volume and the clip holds each side's share of it. 0.25 and
// 0.5 give a volume of 0.5 with shares 0.5 and 1. Going on to 0.5 and 1 keeps these shares, so
// only the volume changes and the clip stays.
void DesktopAudioPlayer::set_volumes(int number, float left, float right) {
    const auto found = channels_.find(number);
    if (found == channels_.end() || !found->second.source.busy()) return;
    Channel& channel = found->second;
    const float volume = std::max(left, right);
    channel.source->set_volume(volume);
    // Silence has no shares, and the test comes before the division by it; the balance stays as it
    // was.
    if (volume == 0 || (channel.left == left / volume && channel.right == right / volume)) return;

    // Another balance is another clip, which goes on where this one is.
    channel.left = left / volume;
    channel.right = right / volume;
    // Made from the loaded sound and not from the running clip, or one balance would be multiplied
    // by the next. The path is surely there: a channel gets it only after `load` succeeded, and no
    // entry is removed.
    const Sound sound = Balanced::of(loaded_.at(channel.path).sound, channel.left, channel.right);
    // Time and pause are asked before the source gets its new clip.
    const double time = channel.source->time();
    const bool paused = channel.source->paused();
    channel.source.play(make_clip(sound, channel.path, true), time);
    // `play` starts the source, so a paused channel has to be paused again.
    if (paused) channel.source->pause();
}

void DesktopAudioPlayer::step() {
    music_.step(engine::Time::unscaled_delta());
    // Later calls with such a number do nothing until "PlaySound" uses it again.
    std::erase_if(channels_, [](const auto& entry) { return !entry.second.source.busy(); });
}

}  // namespace client
