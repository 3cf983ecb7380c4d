// Sound against the same calls of OpenAL and libsndfile.
#define AL_ALEXT_PROTOTYPES
#include <AL/al.h>
#include <AL/alext.h>
#include <sndfile.h>
#include <unistd.h>

#include <cmath>
#include <filesystem>

#include "app/whole_client.h"
#include "bench/ratio.h"
#include "core/util/util.h"
#include "core/z_client_proxy.h"
#include "engine/application/time.h"
#include "engine/audio/audio_source.h"
#include "engine/audio/mixer.h"
#include "engine/audio/sound_file.h"
#include "engine/scene/frame.h"
#include "engine/scene/scene_object.h"
#include "media/sound/sound_manager.h"
#include "resources/loading/batch_manager.h"
#include "resources/store/res_service.h"
#include "tools/bundle_writer/bundle_writer.h"
#include "tools/files.h"
#include "tools/media_writer/sound_writer.h"

namespace client {
namespace {

namespace fs = std::filesystem;
using namespace engine;

// 600 frames of a sixtieth of a second make the 10 s that both sides mix.
constexpr int kRate = 44'100, kSources = 32, kFrames = 600, kMixedAFrame = Mixer::kRate / 60;

std::vector<float> chord(double seconds) {
    return tools::play_notes({{.seconds = seconds, .overtones = {0.3, 0.2, 0.1}}}, seconds, kRate);
}

// A circle of radius 5 around the origin, with the sources one radian apart. In 600 frames each
// goes 12 radians, almost two turns. The place depends on nothing but the arguments, so both sides
// hear the same movement.
Vector3 place(int source, int frame) {
    const float angle = float(source) + float(frame) * 0.02f;
    return {5 * std::cos(angle), 0, 5 * std::sin(angle)};
}

// The yardsticks use the mixer's own context.
ALuint plain_buffer(const std::vector<float>& samples) {
    // Called for its effect alone: the OpenAL calls below need a current context.
    Mixer::device();
    ALuint buffer;
    alGenBuffers(1, &buffer);
    // OpenAL wants the size in bytes, so 44,100 samples count as 176,400. It copies them, and the
    // vector may go afterwards.
    alBufferData(buffer, AL_FORMAT_MONO_FLOAT32, samples.data(), ALsizei(samples.size() * 4),
                 kRate);
    return buffer;
}

// Plays the looping hum on all sources but the last, which streams the music. The hum's buffer
// stays the caller's; the sources and the stream's buffers live for one call.
void mix_by_hand(ALuint hum, const fs::path& music) {
    ALuint sources[kSources + 1], pieces[5];
    alGenSources(kSources + 1, sources);
    alGenBuffers(5, pieces);
    for (int i = 0; i < kSources; ++i) {
        alSourcei(sources[i], AL_BUFFER, ALint(hum));
        alSourcei(sources[i], AL_LOOPING, AL_TRUE);
        alSourcef(sources[i], AL_MAX_DISTANCE, 500);
        alSourcePlay(sources[i]);
    }
    const ALuint stream = sources[kSources];
    SF_INFO info{};
    SNDFILE* const file = sf_open(music.c_str(), SFM_READ, &info);
    // A piece is a quarter of a second in stereo, 22,050 floats. Five of them keep the stream 1.25
    // s ahead.
    std::vector<float> piece(kRate / 4 * 2), mixed(kMixedAFrame * 2);
    // Fills a buffer with the next piece of the file and puts it at the stream's end. A run reads
    // about 11.25 s, which the file made from 24 s of samples outlasts, even if they are shared
    // between two channels.
    const auto queue = [&](ALuint buffer) {
        sf_read_float(file, piece.data(), std::ssize(piece));
        alBufferData(buffer, AL_FORMAT_STEREO_FLOAT32, piece.data(), ALsizei(piece.size() * 4),
                     kRate);
        alSourceQueueBuffers(stream, 1, &buffer);
    };
    for (const ALuint buffer : pieces) queue(buffer);
    alSourcei(stream, AL_DIRECT_CHANNELS_SOFT, AL_TRUE);
    alSourcePlay(stream);

    for (int frame = 0; frame < kFrames; ++frame) {
        for (int i = 0; i < kSources; ++i) {
            const Vector3 at = place(i, frame);
            // OpenAL's listener faces negative z by default, so z changes its sign.
            alSource3f(sources[i], AL_POSITION, at.x, at.y, -at.z);
        }
        // A loopback device mixes when asked, not in real time, so the loop runs as fast as the
        // processor allows.
        alcRenderSamplesSOFT(alcGetContextsDevice(alcGetCurrentContext()), mixed.data(),
                             kMixedAFrame);
        ALint played = 0;
        alGetSourcei(stream, AL_BUFFERS_PROCESSED, &played);
        // A buffer can't be filled while it is queued, so each played one is taken off before
        // queue refills it.
        for (ALuint buffer; played-- > 0; queue(buffer)) alSourceUnqueueBuffers(stream, 1, &buffer);
    }
    sf_close(file);
    // The sources go first, as a buffer that a source still holds can't be deleted.
    alDeleteSources(kSources + 1, sources);
    alDeleteBuffers(5, pieces);
}

// The process number keeps two runs apart. The first group uses this path as a file, the second as
// a directory.
fs::path scratch() {
    return fs::temp_directory_path() / ("sound_bench" + std::to_string(getpid()));
}

const bench::Group mixing([] {
    double clock = 0;
    Time::set_clock([&clock] { return clock; });
    const auto music = write_sound_file(SoundFileKind::kOgg, 2, kRate, chord(24));
    tools::write_file(scratch(), music);
    const ALuint plain_hum = plain_buffer(chord(1));

    auto* const hum = make<AudioClip>(SoundFormat{1, kRate, kRate});
    hum->set_samples(chord(1));
    std::vector<AudioSource*> sources;
    // One round more than kSources: the last source gets the music, without a place in space.
    for (int i = 0; i <= kSources; ++i) {
        sources.push_back(SceneObject::create()->add_component<AudioSource>());
        sources[i]->set_clip(i < kSources ? hum : make<AudioClip>(read_sound_file(music)));
        sources[i]->set_spatial_blend(i < kSources);
        sources[i]->set_loop(true);
    }
    const auto mix = [&] {
        for (AudioSource* source : sources) source->play();
        for (int frame = 0; frame < kFrames; ++frame) {
            for (int i = 0; i < kSources; ++i)
                sources[i]->transform().set_position(place(i, frame));
            // One sixtieth, the same length as the kMixedAFrame samples of the other side.
            clock += 1.0 / 60;
            Frame::run();
        }
        for (AudioSource* source : sources) source->stop();
    };
    bench::ratio("10 s of 32 moving sounds and streamed music, against the two libraries", 1.2, mix,
                 [&] { mix_by_hand(plain_hum, scratch()); });
    fs::remove(scratch());
    reset_client();
});

const bench::Group playing([] {
    add_all_classes();
    Util::m_persistent_data_path = Util::m_streaming_assets_path = scratch();
    const std::string path = Util::GetAssetPath("sound/ui/click.kessab");
    fs::create_directories(fs::path(scratch() += path).parent_path());
    // += appends the text as it stands, whereas / would drop the directory if path began with a
    // slash.
    tools::write_file(scratch() += path,
                      tools::pack_bundle({{"click.wav", tools::wav_file(chord(1))}}));
    ResService::Instance().Reset();
    ResService::Instance().UpdateRes(path, 1, "");
    zClientProxy::instance = &SceneObject::create()->transform();

    soundManager& sounds = soundManager::Instance();
    const std::string name = "ui/click";
    // This first call has the clip loaded. The loop after it runs frames until a voice is busy, so
    // the timed calls find the clip cached.
    sounds.PlaySound(name, false, 1, 0);
    while (Mixer::busy_voices() == 0) Frame::run(), BatchManager::Instance().OnLateUpdate();

    const ALuint buffer = plain_buffer(chord(1));
    ALuint source;
    alGenSources(1, &source);
    bench::ratio(
        "PlaySound of a cached clip, against OpenAL's calls", 2,
        [&] { sounds.PlaySound(name, false, 0.5f, 0); },
        [&] {
            // A source's buffer can't be changed while it plays, so it stops first.
            alSourceStop(source);
            alSourcei(source, AL_BUFFER, ALint(buffer));
            alSourcei(source, AL_LOOPING, AL_FALSE);
            alSourcef(source, AL_GAIN, 0.5f);
            alSourcePlay(source);
        });
    alDeleteSources(1, &source);
    reset_client();
    fs::remove_all(scratch());
});

}  // namespace
}  // namespace client
