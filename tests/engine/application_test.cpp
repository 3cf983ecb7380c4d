/*
 * Checks events, time, input and preferences by what a game sees of them from frame to frame.
 * Touches, keys and wheel turns are queued and show up at the next step, while time follows a
 * clock that the test moves by hand. Clock and preferences folder are global, so the tests that
 * replace them put them back at their end.
 */
#include "engine/application/application.h"

#include <filesystem>
#include <fstream>

#include "engine/application/awake_time.h"
#include "engine/application/input.h"
#include "engine/application/preferences.h"
#include "tests/engine/scene_fixture.h"

using namespace engine;

namespace {

TEST(Event, ListenersMayComeAndGoWhileItIsRaised) {
    Event<int> event;
    std::string heard;
    int first = 0;
    // Captured by reference, because the listener's number is known only once add has returned.
    first = event.add([&](int) {
        heard += "a";
        event.remove(first);
        event.add([&](int) { heard += "c"; });
    });
    event.add([&](int number) { heard += std::to_string(number); });
    event(1);
    // The raising under way still reaches the second listener after the first has removed itself,
    // but not the one just added, which is heard from the next raising on.
    EXPECT_EQ(heard, "a1");
    event(2);
    EXPECT_EQ(heard, "a12c");
}

// By whom time goes: the frames' steps, and the clock beside them.
using BackgroundTest = SceneTest;
TEST_F(BackgroundTest, HasNoPartInTheGamesTime) {
    const double game = Time::now(), real = Time::unscaled_now();
    double clock = real;
    // The clock reads a local variable, so it must be replaced before this test returns.
    Time::set_clock([&] { return clock; });
    const auto run = [&](double seconds) {
        clock += seconds;
        Frame::run();
        return Time::delta();
    };
    EXPECT_EQ(run(0.5), 0.5);

    clock += 0.25;  // between two frames, as when a phone sleeps
    Application::pause(true);
    clock += 600;
    Application::pause(false);
    // Awake time on both sides of the pause counts, 0.25 + 0.25, but not the 600 seconds within
    // it. The unscaled delta has them all.
    EXPECT_EQ(run(0.25), 0.5);
    EXPECT_EQ(Time::unscaled_delta(), 600.5);

    Application::pause(true);  // with frames meanwhile, as on a desktop
    EXPECT_EQ(run(60), 0.0001f) << "scripts divide by it";
    clock += 60;
    Application::pause(false);
    EXPECT_EQ(run(0.5), 0.5);

    // Game time is 0.5 + 0.5 + 0.5 and the 0.0001 of the paused frame, hence the tolerance. Awake
    // time lacks that tiny step and is exact.
    EXPECT_NEAR(Time::now() - game, 1.5, 0.001);
    EXPECT_EQ(AwakeTime::now() - game, 1.5);
    EXPECT_EQ(Time::unscaled_now() - real, 721.5);
    Time::set_clock({});
}

using InputTest = SceneTest;

// One frame shows a finger in one phase. The two moves merge into the end, which tells 10 in all,
// and the second touch of finger 1 waits for the third frame, where it comes after finger 2.
TEST_F(InputTest, ShowsEachFingerBeginAndEnd) {
    Input::touch(1, TouchPhase::kBegan, {10, 10});
    Input::touch(1, TouchPhase::kMoved, {15, 10});
    Input::touch(1, TouchPhase::kMoved, {20, 10});
    Input::touch(1, TouchPhase::kEnded, {20, 10});
    Input::touch(1, TouchPhase::kBegan, {50, 50});
    Input::touch(2, TouchPhase::kBegan, {5, 5});
    std::string seen;
    for (int i = 0; i < 4; ++i) {
        step();
        for (const Touch& touch : Input::touches()) {
            // The letters must stand in the order of the TouchPhase enumerators.
            seen += std::to_string(touch.finger) + "BMSEC"[static_cast<int>(touch.phase)] +
                    std::to_string(static_cast<int>(touch.moved.x)) + " ";
        }
        seen += "| ";
    }
    EXPECT_EQ(seen, "1B0 2B0 | 1E10 2S0 | 2S0 1B0 | 2S0 1S0 | ");
    Input::touch(3, TouchPhase::kBegan, {5, 5});
    // Fingers 1 and 2 are canceled at the next step. Finger 3, not shown yet, gets its beginning
    // first and stays one frame longer.
    Input::let_go();
    step();
    EXPECT_EQ(Input::touches()[0].phase, TouchPhase::kCanceled);
    step();
    EXPECT_EQ(Input::touches().at(0).finger, 3);
    step();
    EXPECT_TRUE(Input::touches().empty());
}

TEST_F(InputTest, KeysGoDownOnceAndWheelsTurnOnce) {
    const auto state = [] {
        return std::string(Input::key(Key::kReturn) ? "held " : "") +
               (Input::key_down(Key::kReturn) ? "down " : "") +
               (Input::key_up(Key::kReturn) ? "up " : "") +
               std::to_string(static_cast<int>(Input::axis("wheel")));
    };
    Input::press(Key::kReturn, true);
    Input::turn_wheel("wheel", 2);
    Input::turn_wheel("wheel", 1);
    step();
    EXPECT_EQ(state(), "held down 3");
    // A repeated press of a held key is no new down, and the wheel's 2 + 1 lasted one frame only.
    Input::press(Key::kReturn, true);
    step();
    EXPECT_EQ(state(), "held 0");
    // The key goes up, down and up within one frame: both changes are told, and it ends not held.
    Input::press(Key::kReturn, false);
    Input::press(Key::kReturn, true);
    Input::press(Key::kReturn, false);
    step();
    EXPECT_EQ(state(), "down up 0");
}

TEST(Preferences, StayWhenSaved) {
    const std::string folder = testing::TempDir() + "preferences_test";
    std::filesystem::create_directories(folder);
    const std::string before = std::exchange(Application::folders.persistent, folder);
    Preferences::reload();
    Preferences::set_text("name", "\"Ü\"");
    Preferences::set_number("volume", 0.1);
    EXPECT_TRUE(Preferences::save());
    // Not saved, so reloading brings back 0.1.
    Preferences::set_number("volume", 0.9);
    Preferences::reload();
    EXPECT_EQ(Preferences::text("name"), "\"Ü\"");
    EXPECT_EQ(Preferences::number("volume"), 0.1);
    // A text is no number, so the fallback is given.
    EXPECT_EQ(Preferences::number("name", 3), 3);

    // The temporary stream closes at the end of this statement, so the reload finds the broken
    // text. It then holds no preferences, not even those from before.
    std::ofstream(folder + "/preferences.json") << "{\"volume\": ";
    Preferences::reload();
    EXPECT_FALSE(Preferences::has("volume"));
    Application::folders.persistent = folder + "/none";
    EXPECT_FALSE(Preferences::save());
    std::filesystem::remove_all(folder);
    // The folder must be back before the last reload, or later tests would see this one's
    // preferences.
    Application::folders.persistent = before;
    Preferences::reload();
}

}  // namespace
