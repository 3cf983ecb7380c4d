/*
 * Plays the counting video from scripts and reads the picture's number and colours back from the
 * screen, so that clock, decoder and display are checked together. Tests that look at the picture
 * call show() first, then move time with frame() and ask number_on_screen(). The later ones deal
 * with the files: how the video is copied out, replaced, recovered when damaged, or given up. The
 * last one plays a movie over the whole screen.
 */
#include <gmock/gmock.h>

#include "engine/application/application.h"
#include "engine/application/time.h"
#include "engine/scene/scene.h"
#include "tests/media/video_fixture.h"
#include "tests/support/pixels.h"
#include "ui/toolkit/sprites/ui_texture.h"

namespace client {
namespace {

using engine::Mixer;

class Videos : public VideoTest {
protected:
    // The screen and the widget get the video's own size, so one pixel of the video is one on the
    // screen. The load must come first, as it sets the widget and the player.
    void show() {
        draw(kWidth, kHeight);
        load();
        lua("widget:SetSize(player.width, player.height)");
        frame(0);
    }

    // Lets the decoder catch up with the clock, and reads the screen.
    int number_on_screen() {
        // The picture is ready when its number fits the player's time. The 0.001 keeps a product
        // just below a whole number from being cut to the picture before, and 74 is the last
        // picture.
        wait([this] {
            return lua("math.min(math.floor(player.time * 25 + 0.001), 74) == player.frame") ==
                   "true";
        });
        int number = 0;
        // The origin is the middle of the screen, so the first bar spans -64 to -48 with its
        // centre at -56. Halfway between black and white leaves room for what compression changes.
        for (int bit = 0; bit < 8; ++bit) number |= (pixel(bit * 16 - 56, 0).g > 128) << bit;
        return number;
    }

    static bool is_about(Color32 a, Color32 b) { return difference(a, b) <= 4; }

    engine::Ear ear;
};

TEST_F(Videos, ShowTheRightPictureUprightAndInTrueColours) {
    show();
    EXPECT_EQ(lua("player.width, player.height, player.length, player.frameRate, player.playing"),
              "128, 64, 3, 25, false");
    EXPECT_TRUE(is_about(pixel(0, 24), kTop));
    EXPECT_TRUE(is_about(pixel(0, -24), kBottom));
    EXPECT_TRUE(is_about(pixel(0, 0), {0, 0, 0, 255}));

    lua("ends = 0 player.onEnd = function() ends = ends + 1 end player:Play()");
    // Half a second is 12.5 pictures, so number 12 is still showing.
    frame(0.5);
    EXPECT_EQ(number_on_screen(), 12);
    lua("player:Pause()");
    frame(1);
    EXPECT_EQ(number_on_screen(), 12);
    lua("player.time = 2.1");
    EXPECT_EQ(number_on_screen(), 52);
    // 0.3 + 2.25 = 2.55 seconds, or 63.75 pictures, gives 63.
    lua("player.time = 0.3 player:Play()");
    frame(2.25);
    EXPECT_EQ(number_on_screen(), 63);
    // One more second runs past the end at 3: the last picture stays and onEnd is called once.
    // Play then starts from the beginning.
    frames(4, 0.25);
    EXPECT_EQ(number_on_screen(), 74);
    EXPECT_EQ(lua("ends, player.playing"), "1, false");
    EXPECT_EQ(Mixer::busy_voices(), 0);

    lua("player:Play()");
    frame(0.1);
    EXPECT_EQ(number_on_screen(), 2);
}

TEST_F(Videos, GoOnWhenTheirHiddenWindowIsShownAgain) {
    show();
    lua("ends = 0 player.onEnd = function() ends = ends + 1 end player:Play()");
    frame(1);
    lua("parent:SetActive(false)");
    EXPECT_EQ(lua("player.playing"), "false");
    // The five hidden seconds don't count: after one second played, the video resumes at picture
    // 25, and 0.52 seconds later shows 38.
    frame(5);
    lua("parent:SetActive(true)");
    frame(0.52);
    EXPECT_EQ(number_on_screen(), 25) << "it stood still, and begins with this frame";
    frame(0.52);
    EXPECT_EQ(number_on_screen(), 38);
    frames(4, 0.5);
    EXPECT_EQ(lua("ends, player.playing"), "1, false");
}

TEST_F(Videos, GoOnWhileTheirSoundIsFadedOut) {
    show();
    lua("player:Play() TweenVolume.Begin(widget.object, 0.1, 0)");
    // The second that passes here still counts for the video although its source is off. With the
    // half second after it, that makes 1.5.
    frames(50, 0.02);
    EXPECT_EQ(lua("player.audioSource.playing"), "false");
    lua("TweenVolume.Begin(widget.object, 0.1, 1)");
    frames(25, 0.02);
    EXPECT_EQ(lua("player.audioSource.playing"), "true");
    EXPECT_NEAR(std::stod(lua("player.time")), 1.5, 0.05) << "it went back to where it fell silent";
}

TEST_F(Videos, KeepToTheirSoundRoundAfterRound) {
    show();
    // The sound runs faster than the frames' clock, as a device's may.
    lua(R"(ends = 0 player.onEnd = function() ends = ends + 1 end
           player.loop = true player.audioSource.pitch = 1.25 player.time = 0.5 player:Play())");
    std::vector<int> at_beeps;
    // `quiet` counts the frames since the last beep. A beep lasts several frames, and only its
    // first one, after more than five quiet ones, is noted. Starting at 9 lets the very first beep
    // count.
    for (int i = 0, quiet = 9; i < 250; ++i, ++quiet) {
        ear.forget();
        frame(0.02);
        if (ear.peak() < 0.05) continue;
        if (std::exchange(quiet, 0) > 5) at_beeps.push_back(number_on_screen());
    }
    // 250 frames of 0.02 seconds at pitch 1.25 cover 6.25 seconds of video, from 0.5 to 6.75. The
    // beeps at 1 to 6 seconds fall on the pictures 25, 50 and 0 in two rounds, with two ends.
    EXPECT_THAT(at_beeps, testing::ElementsAre(25, 50, 0, 25, 50, 0));
    EXPECT_EQ(lua("ends"), "2");
}

TEST_F(Videos, WithoutSoundGoByTheFramesWhateverTheTimeScale) {
    make_file(package + kStored, counting(kFrames, false));
    show();
    engine::Time::set_scale(0);
    lua("player.loop = true player:Play()");
    // 3.5 seconds in a loop of 3 leave 0.5, which is picture 12. If the paused second counted too,
    // it would be 37.
    frames(7, 0.5);
    engine::Application::pause(true);
    frame(1);
    engine::Application::pause(false);
    EXPECT_EQ(number_on_screen(), 12);
}

TEST_F(Videos, AreCopiedOutOnceAndReplacedByADownload) {
    load();
    EXPECT_EQ(content(exported()), content(package + kStored));
    load();
    EXPECT_EQ(logged("第一次加载视频，需要解压  -> " + exported()), 1);
    EXPECT_EQ(logged("视频准备完毕[count]"), 2);

    download("videos/count", counting(25));
    // The download has 25 pictures, so a length of 1 shows that it took the place of the older
    // copy. The downloaded file itself is gone afterwards.
    load();
    EXPECT_EQ(lua("player.length"), "1");
    EXPECT_FALSE(std::filesystem::exists(writable + kStored));
    EXPECT_THAT(lua_failure("load('../../../save')"), testing::HasSubstr(".."));
}

TEST_F(Videos, ThatAreDamagedOnTheDiskGiveWayToAnotherCopy) {
    const auto damage_and_load = [this] {
        load();
        // The first load has left a copy that later loads use. Spoiling it forces the second load
        // to fall back on another source, still without a failure.
        make_file(exported(), "x");
        load();
        EXPECT_EQ(lua("prepared, failed"), "1, 0");
        return lua("player.length");
    };
    EXPECT_EQ(damage_and_load(), "3");

    // The downloaded copy lasts one second, the package's three. The download is used up by the
    // first load, so once its copy is spoiled only the package's is left, and the recorded version
    // drops from 2 to 1.
    make_file(writable + kStored, counting(25));
    ResService& store = ResService::Instance();
    store.UpdateRes(kStored, 2, CommonProxy::Md5file(writable + kStored));
    EXPECT_EQ(damage_and_load(), "3") << "the package's";
    EXPECT_EQ(store.GetLocalResVersion(kStored), 1) << "so the next update fetches it again";
}

TEST_F(Videos, ThatCantBePlayedFailOnce) {
    const std::string whole = counting();
    // The files are absent, empty, cut short at two places, sound without pictures, or a text that
    // lists another file to play.
    const std::pair<const char*, std::string> files[]{
        {"missing", whole},
        {"count", ""},
        {"count", whole.substr(0, 200)},
        {"count", whole.substr(0, whole.size() * 3 / 4)},
        {"count", tools::wav_file(engine::tone(440, 1))},
        {"count", "ffconcat version 1.0\nfile count.kessab\n"}};
    for (const auto& [name, file] : files) {
        // A copy left by an earlier row could be played instead of the file under test.
        std::filesystem::remove(exported());
        make_file(package + kStored, file);
        forget_log();
        load(name);
        // The extra frames give a second failure the time to show itself.
        frames(5);
        EXPECT_EQ(lua("prepared, failed"), "0, 1") << file.size();
        EXPECT_EQ(logged(format("播放视频[{0}]出错:", name)), 1);
        EXPECT_TRUE(engine::Scene::components<UITexture>().empty()) << "a black square is left";
        if (file.empty()) EXPECT_FALSE(std::filesystem::exists(exported()));
    }
    EXPECT_EQ(video_threads(), 0);
}

TEST_F(Videos, AMovieCoversTheScreenAsItIsToldAndEnds) {
    constexpr Color32 kGreen{0, 255, 0, 255};
    draw(256, 256);
    make_file(package + "/movies/count.mp4", counting());
    const auto play = [this](int control, int scaling) {
        lua(format("ZDevice.Instance:PlayMovie('movies/count.mp4', Color.New(0, 1, 0), {0}, {1})",
                   control, scaling));
        wait([] { return engine::Scene::components<engine::VideoPlayer>()[0]->prepared(); });
    };
    const auto playing = [] { return engine::Scene::find("Movie") != nullptr; };
    // The video is 128 by 64 on a screen of 256 by 256. In its own size its top edge is at 32,
    // fitted to the width at 64, and in the last two ways it reaches the screen's edge at 128,
    // where no background is left to check.
    for (const auto& [scaling, top] : {std::pair{0, 32}, {1, 64}, {2, 128}, {3, 128}}) {
        play(3, scaling);
        EXPECT_TRUE(is_about(pixel(0, top - 4), kTop)) << scaling;
        EXPECT_TRUE(top == 128 || is_about(pixel(0, top + 2), kGreen)) << scaling;
    }
    press({0, 0});
    EXPECT_TRUE(playing());
    EXPECT_TRUE(Input::touches().empty()) << "nothing behind it is pressed";
    lift({0, 0});
    // The press didn't end this movie, so it ends by itself: 3.5 seconds are more than its 3. With
    // control 2, below, a tap is enough.
    frames(7, 0.5);
    EXPECT_FALSE(playing());

    play(2, 1);
    tap({0, 0});
    EXPECT_FALSE(playing());

    lua("ZDevice.Instance:PlayMovie('none.mp4', Color.New(0, 0, 0), 3, 1)");
    wait([&] { return !playing(); });
    EXPECT_EQ(logged("none.mp4 can't be played"), 1);
}

}  // namespace
}  // namespace client
