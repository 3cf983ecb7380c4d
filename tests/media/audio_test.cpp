/*
 * Plays generated tones through audio sources, records the mixer's output with an `Ear`, and
 * compares the measured length, pitch and loudness with those of the tone that went in. A test
 * makes a clip from samples or from the bytes of a sound file, starts a source on it, runs frames
 * and then measures. The ear gathers until it is told to forget, so a test clears it before it
 * measures something new. Two tests go another way: one plays on a real-time device without
 * frames, and one counts allocations instead of listening.
 */
#include <gmock/gmock.h>

#include <thread>

#include "engine/application/application.h"
#include "engine/audio/audio_listener.h"
#include "engine/audio/audio_source.h"
#include "engine/audio/sound_file.h"
#include "engine/content/bundle.h"
#include "engine/scene/scene_object.h"
#include "tests/media/ear.h"
#include "tests/support/allocations.h"
#include "tests/support/client_fixture.h"
#include "tests/support/run_frames.h"
#include "tools/bundle_writer/bundle_writer.h"

namespace engine {
namespace {

using State = AudioClip::LoadState;
using tools::ogg_file;
using tools::wav_file;

class Audio : public client::ClientTest {
protected:
    // Takes the way a shipped sound takes: the bytes become the one asset of a bundle, which is
    // then unloaded with false so that the clip outlives it.
    static AudioClip* stored(const std::string& file, const std::string& content) {
        Bundle* const bundle = Bundle::open(tools::pack_bundle({{file, content}}));
        AudioClip* const clip = bundle->main_asset<AudioClip>();
        bundle->unload(false);
        return clip;
    }
    // The format wants the length per channel, so the sample count is divided: two interleaved
    // channels of kRate samples each hold 2 * kRate values and last one second.
    static AudioClip* made(const std::vector<float>& samples, int channels = 1) {
        auto* clip =
            make<AudioClip>(SoundFormat{channels, Mixer::kRate, std::ssize(samples) / channels});
        clip->set_samples(samples);
        return clip;
    }
    // Gives each source an object of its own, so a test can move or destroy one without touching
    // the others.
    static AudioSource* playing(AudioClip* clip, bool loop = false) {
        auto* const source = SceneObject::create()->add_component<AudioSource>();
        source->set_clip(clip);
        source->set_loop(loop);
        source->play();
        return source;
    }
    // Rounds down to whole frames, so up to one frame less than asked for may pass. Checks near
    // the end of a sound leave room for that.
    void pass(double seconds) { frames(int(seconds / kFrameTime)); }
    // Once changes have taken hold.
    void listen() { frames(3), ear.forget(), frames(4); }

    Ear ear;
};

// The same holds for a clip in the device's memory and for one that is streamed.
class EitherClip : public Audio, public testing::WithParamInterface<bool> {
protected:
    // The parameter says whether the clip is streamed. One that is not is read here in full, since
    // samples() waits for it, so playing starts without a delay that depends on a worker.
    static AudioClip* clip_of(const std::vector<float>& samples, int rate = Mixer::kRate) {
        const std::string file = wav_file(samples, 1, rate);
        auto* clip = make<AudioClip>(read_sound_file({file.begin(), file.end()}), GetParam());
        if (!GetParam()) clip->samples();
        return clip;
    }
};
INSTANTIATE_TEST_SUITE_P(Streamed, EitherClip, testing::Bool());

TEST_P(EitherClip, HasItsPitchAndLengthAndThenHoldsNoVoice) {
    // At pitch 2 the 1.5 s tone takes 0.75 s and sounds at 880 Hz. The checks fall at 0.70 s,
    // still playing, and at 0.85 s, when the source has ended and given back its voice.
    for (const float pitch : {1.0f, 2.0f}) {
        ear.forget();
        AudioSource* const source = playing(clip_of(tone(440, 1.5, 22'050), 22'050));
        source->set_pitch(pitch);
        pass(1.5 / pitch - 0.05);
        EXPECT_TRUE(source->playing());
        pass(0.15);
        EXPECT_FALSE(source->playing());
        EXPECT_EQ(Mixer::busy_voices(), 0);
        EXPECT_NEAR(ear.seconds(), 1.5 / pitch, 0.002);
        EXPECT_NEAR(ear.hertz(), 440 * pitch, 2);
    }
}

TEST_P(EitherClip, InMonoIsAsLoudOnBothSidesAsItsSamples) {
    playing(clip_of(tone(400, 1)));
    listen();
    EXPECT_NEAR(Ear::peak(ear.left), 0.5, 0.005);
    EXPECT_NEAR(Ear::peak(ear.right), 0.5, 0.005);
}

TEST_P(EitherClip, KeepsItsPlaceWhilePaused) {
    AudioSource* const source = playing(clip_of(tone(440, 2)));
    pass(0.5);
    source->pause();
    // The frames that listen() drops take the tail of the sound, so what is left must be exactly
    // silent.
    listen();
    EXPECT_EQ(ear.peak(), 0);
    EXPECT_FALSE(source->playing());
    EXPECT_NEAR(source->time(), 0.5, 0.001);

    source->unpause();
    // Of the 2 s tone 1.5 s remain. The silence of the pause is in the ear too, but seconds()
    // starts at the first sound.
    pass(2);
    EXPECT_NEAR(ear.seconds(), 1.5, 0.002);
    // A sound that has ended is not paused, so this must not start it again.
    source->unpause();
    EXPECT_FALSE(source->playing());

    ear.forget();
    // A place set while stopped is where play() begins: 2 - 1.75 leaves 0.25 s.
    source->set_time(1.75);
    source->play();
    pass(1);
    EXPECT_NEAR(ear.seconds(), 0.25, 0.002);
}

TEST_P(EitherClip, LoopsWithoutAGapAlsoThroughLongFrames) {
    // 400 Hz for 0.7 s is 280 whole waves, so the end meets the start smoothly and any roughness
    // comes from the looping. The 3 s frame alone spans more than four rounds.
    AudioSource* const source = playing(clip_of(tone(400, 0.7)), true);
    for (const double seconds : {0.01, 0.2, 0.01, 0.6, 0.2, 3.0, 0.01}) frame(seconds);
    EXPECT_NEAR(ear.seconds(), 4.03, 0.002);
    EXPECT_LT(ear.roughness(400), 0.001);

    // After 4.03 s the sixth round is under way, and it ends at 6 * 0.7 = 4.2 s.
    source->set_loop(false);
    pass(1);
    EXPECT_NEAR(ear.seconds(), 6 * 0.7, kFrameTime) << "it ends with the round";
}

TEST_F(Audio, HalfTheVolumeIsHalfTheAmplitudeAndSidesStayApart) {
    AudioSource* const source =
        playing(made(interleaved(tone(400, 1), std::vector<float>(Mixer::kRate)), 2));
    listen();
    EXPECT_NEAR(Ear::peak(ear.left), 0.5, 0.001);
    EXPECT_EQ(Ear::peak(ear.right), 0);
    source->set_volume(0.5f);
    listen();
    EXPECT_NEAR(Ear::peak(ear.left), 0.25, 0.001);
}

TEST_F(Audio, PlacedSoundsFadeEvenlyAndComeFromTheirSide) {
    auto* const first = SceneObject::create()->add_component<AudioListener>();
    Transform& head = SceneObject::create()->add_component<AudioListener>()->transform();
    head.set_position({100, 0, 100});
    // With the first listener off, the second one, far from the origin, is what distances and
    // sides are measured from.
    first->set_enabled(false);

    for (AudioClip* clip : {made(tone(400, 1)), made(interleaved(tone(400, 1), tone(400, 1)), 2)}) {
        AudioSource* const source = playing(clip, true);
        source->set_spatial_blend(1);
        source->set_min_distance(2);
        source->set_max_distance(10);
        // Places the source relative to the head and leaves the ear filled, so that the sides can
        // be compared after the call.
        const auto peak_at = [&](Vector3 offset) {
            source->transform().set_position(head.position() + offset);
            listen();
            return ear.peak();
        };
        head.set_euler_angles({0, 0, 0});
        const float full = peak_at({0, 0, 1});
        EXPECT_GT(full, 0.2);
        EXPECT_NEAR(peak_at({0, 0, 2}), full, 0.001);
        // Loudness falls in a straight line between the two distances: (10 - 6) / (10 - 2) is one
        // half.
        EXPECT_NEAR(peak_at({0, 0, 6}), full / 2, 0.001);
        EXPECT_EQ(peak_at({0, 0, 10.5f}), 0);
        peak_at({2, 0, 0});
        EXPECT_GT(Ear::peak(ear.right), 2 * Ear::peak(ear.left));
        // The head now faces along x, which puts a source on the z axis to its left.
        head.set_euler_angles({0, 90, 0});
        peak_at({0, 0, 2});
        EXPECT_GT(Ear::peak(ear.left), 2 * Ear::peak(ear.right));

        source->set_max_distance(1);
        EXPECT_EQ(peak_at({0, 0, 3}), 0) << "also when the distances are the wrong way round";
        // Otherwise this looping sound would be mixed into the measurements of the next clip.
        source->stop();
    }
}

TEST_F(Audio, AShortFileLoadsOnAWorkerAndALongOneIsStreamed) {
    const Ref<AudioClip> brief = stored("brief.ogg", ogg_file(tone(440, 0.5, 44'100)));
    EXPECT_EQ(brief->load_state(), State::kLoading);
    // Playing may begin while the clip still loads. The source counts as playing meanwhile, and
    // the wait does not lengthen what the ear measures.
    AudioSource* const source = playing(brief.get());
    EXPECT_TRUE(source->playing());
    frames_until([&] { return !source->playing(); });
    EXPECT_NEAR(ear.seconds(), 0.5, 0.002);
    EXPECT_NEAR(ear.hertz(), 440, 3);

    brief->unload_data();
    EXPECT_EQ(brief->load_state(), State::kUnloaded);
    brief->load_data();
    // Half a second at 44,100 samples a second is 22,050.
    EXPECT_EQ(brief->samples().size(), 22'050u) << "reading waits";
    EXPECT_TRUE(brief->loaded());

    ear.forget();
    AudioClip* const music = stored("music.ogg", ogg_file(tone(200, 10.5, 8'000), 1, 8'000));
    EXPECT_TRUE(music->streamed() && music->loaded());
    playing(music);
    // 55 frames of 0.2 s make 11 s, enough for the whole 10.5 s.
    frames(55, 0.2);
    EXPECT_NEAR(ear.seconds(), 10.5, 0.01);
    EXPECT_LT(ear.roughness(200), 0.02);
}

TEST_F(Audio, ADamagedClipFailsWithOneErrorLine) {
    const std::string ogg = ogg_file(tone(440, 3, 44'100));
    std::string holed =
        ogg_file(tools::play_notes({{.seconds = 40, .overtones = {1, 1}}}, 40, 8'000), 1, 8'000);
    // Overwrites 100 bytes in the middle and keeps the length, so the start still plays and the
    // damage is met only on the way.
    holed.replace(holed.size() / 2, 100, 100, 'x');
    const std::pair<std::string, std::string> files[]{
        {"empty.wav", ""},
        {"text.ogg", "OggS and nothing of the kind"},
        {"cut.ogg", ogg.substr(0, ogg.size() - 300)},
        {"headless.wav", wav_file(tone(440, 1)).substr(0, 44)},
        {"surround.wav", wav_file(tone(440, 1), 4)},
        {"holed_stream.ogg", holed}};
    for (const auto& [file, content] : files) {
        SCOPED_TRACE(file);
        forget_log();
        const Ref<AudioClip> clip = stored(file, content);
        // Two sources share the clip, so the single error line below also shows that the second
        // one does not report it again.
        AudioSource *one = playing(clip.get()), *other = playing(clip.get());
        // A stream finds its damage only when it gets there, so up to 41 s are played in steps of
        // one second.
        if (clip->streamed()) frames(41, 1);
        frames_until([&] { return !one->playing() && !other->playing(); });
        one->play();
        EXPECT_FALSE(one->playing());
        EXPECT_EQ(clip->load_state(), State::kFailed);
        EXPECT_THAT(errors(), testing::ElementsAre(testing::HasSubstr(clip->name())));
    }
}

TEST_F(Audio, WhatSilencesASound) {
    // Disabling, destroying the object, destroying the clip and closing the mixer must each end
    // both sounds for good: enabling the source again does not resume them.
    const std::function<void(AudioSource&)> ways[]{
        [](AudioSource& source) { source.set_enabled(false), source.set_enabled(true); },
        [](AudioSource& source) { destroy_now(&source.object()); },
        [](AudioSource& source) { destroy_now(source.clip()); },
        [](AudioSource&) { Mixer::close(), Mixer::device(); }};
    for (const auto& silence : ways) {
        AudioSource* const source = playing(made(tone(400, 1)), true);
        // The one-shot takes a second voice beside the source's own, hence the two below. After
        // the silencing the source may be gone, so nothing touches it any more.
        source->play_once(source->clip());
        frame();
        EXPECT_EQ(Mixer::busy_voices(), 2);
        silence(*source);
        listen();
        EXPECT_EQ(ear.peak(), 0);
        EXPECT_EQ(Mixer::busy_voices(), 0);
    }
}

TEST_F(Audio, TheApplicationsPauseHoldsEverySound) {
    AudioSource* const source = playing(made(tone(400, 1)));
    pass(0.25);
    // The 2 s spent paused do not count: 0.25 s before and 0.25 s after bring the source to 0.5 s.
    Application::pause(true);
    ear.forget();
    pass(2);
    EXPECT_EQ(ear.peak(), 0);
    Application::pause(false);
    pass(0.25);
    EXPECT_NEAR(source->time(), 0.5, 0.001);
}

TEST_F(Audio, WhenVoicesRunOutTheMoreImportantSoundGetsOne) {
    AudioClip* const clip = made(tone(400, 1));
    for (int i = 0; i < Mixer::kVoices; ++i) ASSERT_TRUE(playing(clip)->playing());
    AudioSource* const late = playing(clip);
    // Equal priority takes no voice from a sound that has one. With 50 it outranks the others, and
    // the count stays full because one of them has to give way.
    EXPECT_FALSE(late->playing());
    late->priority = 50;
    late->play();
    frame();
    EXPECT_TRUE(late->playing());
    EXPECT_EQ(Mixer::busy_voices(), Mixer::kVoices);
}

TEST_F(Audio, OnADeviceAStreamGoesOnWithoutFrames) {
    ASSERT_TRUE(Mixer::open_device());  // the one that plays to nobody, in real time
    AudioSource* const source =
        playing(stored("long.wav", wav_file(tone(200, 30, 8'000), 1, 8'000)), true);
    // At three times the speed, 2 s of the clip pass in about 0.7 s of real time.
    source->set_pitch(3);
    // The step is empty, so only the device and the stream's own work can move the time on.
    run_frames_until([] {}, [&] { return source->time() > 2; });
    Application::pause(true);
    const double paused_at = source->time();
    std::this_thread::sleep_for(std::chrono::milliseconds(60));
    EXPECT_EQ(source->time(), paused_at);
    Application::pause(false);
    run_frames_until([] {}, [&] { return source->time() != paused_at; });
}

using SteadySound = client::ClientTest;
TEST_F(SteadySound, AllocatesNothing) {
    if (!allocations_are_counted()) GTEST_SKIP();
    const std::string file = wav_file(tone(400, 11, 8'000), 1, 8'000);
    SceneObject* const object = SceneObject::create();
    // An 11 s file and a clip of 800 samples, 0.1 s long. Both loop, so they sound through every
    // measured frame.
    for (AudioClip* clip : {make<AudioClip>(read_sound_file({file.begin(), file.end()})),
                            make<AudioClip>(SoundFormat{1, 8'000, 800})}) {
        auto* const source = object->add_component<AudioSource>();
        source->set_clip(clip);
        source->set_loop(true);
        source->set_spatial_blend(1);
        source->play();
    }
    const auto move = [&] {
        // Moving the object each frame changes the distance, so the placing is worked out anew
        // each time.
        for (int i = 0; i < 128; ++i) object->transform().translate(kUp), frame();
    };
    // A first round not counted, so that what is allocated once does not show.
    move();
    const long sounding = allocations_of(move);
    // The same moves in silence give the cost of the frames themselves, and the difference is what
    // the sound adds.
    AudioSource::stop_all();
    // OpenAL itself takes a list item for each piece of a stream, four a second or some more to
    // catch up: still far from one a frame.
    EXPECT_LT(sounding - allocations_of(move), 128 / 4);
}

}  // namespace
}  // namespace engine
