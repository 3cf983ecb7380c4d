// Sound and video on a device that really plays: it goes on whatever the frames do, and may go.
#include <thread>

#include "engine/audio/audio_source.h"
#include "engine/audio/sound_device.h"
#include "engine/audio/sound_file.h"
#include "tests/media/video_fixture.h"
#include "tests/media_device/sound_server.h"

namespace client {
namespace {

using engine::AudioClip, engine::AudioSource, engine::Mixer;

class OnADevice : public VideoTest {
protected:
    OnADevice() { EXPECT_TRUE(Mixer::open_device()); }
    ~OnADevice() override { Mixer::close(); }  // before its server ends

    static AudioSource* playing(bool streamed) {
        const std::string file = tools::wav_file(engine::tone(200, 300, 8'000), 1, 8'000);
        auto* const source = SceneObject::create()->add_component<AudioSource>();
        source->set_clip(
            engine::make<AudioClip>(engine::read_sound_file({file.begin(), file.end()}), streamed));
        source->play();
        return source;
    }

    // Its initializer runs before the constructor's body, so the server is up when the device is
    // opened. It is optional so that a test can end it and start another in the same folder.
    std::optional<SoundServer> server{folder};
};

TEST_F(OnADevice, AVideoPlaysOnceHoweverLongItsFramesAre) {
    make_file(package + kStored, counting(10));
    load();
    lua("ends = 0 player.onEnd = function() ends = ends + 1 end");
    // As scripts do, between the sounds' step and the video's.
    const int scripts = engine::Frame::events.add(
        [] { std::this_thread::sleep_for(std::chrono::milliseconds(6)); });
    for (int round = 1; round <= 10; ++round) {
        lua("player:Play() last = 0");
        frames_until([&] {
            // Compares with the time of the frame before, and only then is last moved on. Were the
            // video to start over, its time would fall below last.
            EXPECT_EQ(lua("player.time < last"), "false") << "it began again";
            return lua("last = player.time return player.playing") == "false";
        });
        // The count runs on through the rounds, so after round 3 it must be 3: one end for each
        // Play, neither missed nor doubled.
        EXPECT_EQ(lua("ends"), std::to_string(round));
    }
    engine::Frame::events.remove(scripts);
}

TEST_F(OnADevice, SoundsAreHeardOnOneThatComesLaterThanTheGame) {
    Mixer::close();
    server.reset();
    EXPECT_FALSE(Mixer::open_device());
    playing(true);
    server.emplace(folder);
    // Nobody calls open_device again: running frames must be enough to find the server that has
    // come meanwhile.
    frames_until([] { return Mixer::device()->heard(); });
}

TEST_F(OnADevice, SoundsGoOnWithoutItAndAreHeardOnTheNext) {
    load();
    lua("player.loop = true player:Play()");
    AudioSource *const music = playing(true), *const hum = playing(false),
                       *const paused = playing(true);
    // Waits until both sources are the given time further on. The upper bound catches a jump: with
    // music at 2 and 0.5 asked for, it has to stop between 2.5 and 7.5.
    const auto heard_for = [&](double seconds) {
        const double music_before = music->time(), hum_before = hum->time();
        frames_until([&] {
            return music->time() > music_before + seconds && hum->time() > hum_before + seconds;
        });
        EXPECT_LT(music->time(), music_before + seconds + 5) << "it goes on where it was";
    };
    heard_for(0.5);
    paused->pause();
    const double paused_at = paused->time();

    // The second round shows that a device which was itself a replacement can be lost and replaced
    // too.
    for (int round = 0; round < 2; ++round) {
        server.reset();
        frames_until([] { return !Mixer::device()->heard(); });
        heard_for(0.5);
        server.emplace(folder);
        frames_until([] { return Mixer::device()->heard(); });
        heard_for(0.5);
    }
    EXPECT_EQ(lua("player.playing"), "true");
    // The paused source has been through both losses, and neither the loss nor the new device may
    // set it going.
    EXPECT_NEAR(paused->time(), paused_at, 0.1);
    paused->unpause();
    frames_until([&] { return paused->time() > paused_at + 0.5; });
}

}  // namespace
}  // namespace client
