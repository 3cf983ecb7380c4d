/*
 * Plays sounds and music through the Lua sound player and judges them by ear: the mixer's output
 * is measured for pitch, loudness and length. Each test sound is a pure tone of one second whose
 * pitch tells which file is playing. `call` runs a command and waits until enough voices are busy,
 * and `hear` then drops what came before and listens for a while. Loudness is compared with a peak
 * taken earlier in the same test.
 */
#include "engine/audio/sound_file.h"
#include "tests/media/ear.h"
#include "tests/phone_services/services_fixture.h"

namespace client {
namespace {

using engine::Ear;

class HostSounds : public ServicesTest {
protected:
    HostSounds() {
        write(package, "low", 400, 1);
        write(package, "ui/high", 100, 1);
        // The same name at another pitch, so that 1000 Hz proves the writable copy goes before the
        // one in the package.
        write(writable, "ui/high", 1000, 1);
        lua("player = SoundPlayer.GetInstance()");
    }

    static void write(const std::string& root, const std::string& name, int hertz, double seconds) {
        make_file(root + "/assetbundle/android/sound/" + name + ".smf",
                  as_text(write_sound_file(engine::SoundFileKind::kWav, 1, engine::Mixer::kRate,
                                           engine::tone(hertz, seconds))));
    }

    // The clock stands still until that many sounds have begun.
    void call(const std::string& method, int voices = 0) {
        lua("player:" + method);
        wait([=] { return engine::Mixer::busy_voices() >= voices; });
    }
    // After a moment for the change to settle.
    const Ear& hear(double seconds = 0.125) {
        // This frame lets the last command take effect; its sound is then forgotten so that it
        // can't blur the measurement.
        frame();
        ear.forget();
        frames(int(seconds / kFrameTime));
        return ear;
    }
    bool silent() { return hear().peak() < 0.001; }

    Ear ear;
};

TEST_F(HostSounds, EachChannelPlaysOneSound) {
    call("LoadSound('ui/high')");
    call("PlaySound('low', 2, 1, true)", 1);
    const float full = hear().peak();
    call("PlaySound('ui/high', 2, 0.5, true)", 1);
    EXPECT_NEAR(hear(1.5).hertz(), 1000, 5);  // the writable copy
    EXPECT_NEAR(ear.peak(), full / 2, 0.01);

    call("PauseChannel(2)");
    // The volume is changed while the channel is paused, and must neither wake it nor be lost:
    // after resuming, left has a quarter and right all of it.
    call("SetChannelVolume(2, 0.25, 1)");
    EXPECT_TRUE(silent());
    call("ResumeChannel(2)");
    EXPECT_NEAR(hear(1.5).hertz(), 1000, 5);
    EXPECT_NEAR(Ear::peak(ear.left), full / 4, 0.01);
    EXPECT_NEAR(Ear::peak(ear.right), full, 0.01);

    call("PlaySound('low', 3, 1, true)", 2);
    // Channel 2 falls silent and channel 3 plays on, so a clean 400 Hz is left.
    call("StopSoundByPath('ui/high')");
    EXPECT_NEAR(hear(0.5).hertz(), 400, 5);
    for (const char* stop : {"StopChannel(3)", "StopSound(3)", "StopAllSound()"}) {
        call("PlaySound('low', 3, 1, true)", 1);
        call(stop);
        EXPECT_TRUE(silent()) << stop;
    }
    call("PlaySound('low', 3, 1, false)", 1);
    EXPECT_NEAR(hear(2).seconds(), 1, 0.03);

    call("PlaySound('none', 3, 1, false)");
    EXPECT_EQ(logged("no sound assetbundle/android/sound/none.smf"), 1);
    EXPECT_THAT(errors(), testing::IsEmpty());
}

TEST_F(HostSounds, MusicPausesSeeksAndRepeatsAfterItsGap) {
    call("BGMSetLoop(true)");
    call("BGMPlay('low', 1)", 1);
    const float full = hear().peak();
    // The one-second sound repeats twice here; a pause between the rounds would pull the measured
    // pitch down.
    EXPECT_NEAR(hear(2).hertz(), 400, 1);  // no gap
    // This stops the channels but not the music, which is still heard below.
    call("StopAllSound()");
    call("BGMSetVolume(0.5)");
    EXPECT_NEAR(hear().peak(), full / 2, 0.01);

    call("BGMPause()");
    call("BGMSetLoopGap(500)");
    // Seeking to 750 ms leaves 0.25 s of the sound, followed by the gap of 0.5 s. The first window
    // holds the rest of the sound and 0.375 s of the gap. The next begins with the remaining 0.125
    // s, so about 0.4 s of sound follows.
    call("BGMSeekTo(750)");
    EXPECT_LT(hear(1).peak(), 0.001);
    call("BGMResume()");
    EXPECT_NEAR(hear(0.625).seconds(), 0.25, 0.03);
    EXPECT_NEAR(hear(0.5).seconds(), 0.4, 0.04);
}

TEST_F(HostSounds, MusicFollowsOrFadesOver) {
    call("BGMSetLoop(true)");
    call("BGMPlayNext('low', 1)", 1);  // there is nothing to wait for
    // The queued music waits for the end of the current round, even though looping is on.
    call("BGMPlayNext('ui/high', 1)");
    EXPECT_NEAR(hear(0.75).hertz(), 400, 5);
    const float full = ear.peak();
    frames(32);
    call("BGMResume()", 1);
    EXPECT_NEAR(hear(0.5).hertz(), 1000, 5);

    call("BGMSetFadeDuration(1000)");
    // The new music has volume 0, so only the old one's fading is heard: half as loud after half a
    // second, and its voice is free once the second is over.
    call("BGMPlay('low', 0)", 2);
    frames(30);
    EXPECT_NEAR(hear(kFrameTime).peak(), full / 2, full / 20);
    frames(34);
    EXPECT_EQ(engine::Mixer::busy_voices(), 1);
    call("BGMPlay('ui/high', 1)", 2);
    // Now the new one is heard alone as it fades in, at a quarter of its loudness after about a
    // quarter of the second.
    frames(14);
    EXPECT_NEAR(hear(kFrameTime).peak(), full / 4, full / 20);
}

}  // namespace
}  // namespace client
