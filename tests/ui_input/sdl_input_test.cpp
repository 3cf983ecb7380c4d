/*
 * Feeds hand-built SDL events to SdlInput and reads what scripts would see through Input: keys,
 * axes, text composition, touches and pausing. An event is told first and a frame then makes it
 * visible, so the tests alternate the two. A last test checks that preferences reach storage when
 * the game pauses or quits.
 */
#include "app/desktop/sdl_input.h"

#include <SDL2/SDL.h>

#include "engine/application/application.h"
#include "engine/application/preferences.h"
#include "tests/support/client_fixture.h"

using namespace client;
using engine::Input, engine::Key;

namespace {

class SdlEvents : public ClientTest {
protected:
    void tell(SDL_Event event) { input.tell(event, {800, 600}); }
    void key(SDL_Keycode code) {
        // Braces set the union's first member, the event type, and leave the other fields to be
        // filled in.
        SDL_Event event{SDL_KEYDOWN};
        event.key.keysym.sym = code;
        tell(event);
    }
    // The fingers of the next frame, each as number/taps.
    std::string finger(Uint32 type, SDL_FingerID id, float x, Uint32 milliseconds) {
        SDL_Event event{type};
        event.tfinger.fingerId = id;
        event.tfinger.x = x;
        event.tfinger.timestamp = milliseconds;
        tell(event);
        // Runs a frame so that the event just told shows up in the touches; a lifted finger is
        // gone from the list by the next call.
        frame();
        std::string all;
        for (const engine::Touch& touch : Input::touches()) {
            all += std::to_string(touch.finger) + "/" + std::to_string(touch.taps) + " ";
        }
        return all;
    }

    SdlInput input;
};

TEST_F(SdlEvents, BringEveryKeyThatScriptsKnow) {
    const std::pair<SDL_Keycode, Key> keys[] = {{SDLK_KP_0, Key::kKeypad0},
                                                {SDLK_KP_9, Key(265)},
                                                {SDLK_KP_ENTER, Key::kKeypadEnter},
                                                {SDLK_NUMLOCKCLEAR, Key::kNumLock},
                                                {SDLK_SCROLLLOCK, Key::kScrollLock},
                                                {SDLK_PAUSE, Key::kPause},
                                                {SDLK_F15, Key(296)}};
    for (const auto& [code, expected] : keys) {
        key(code);
        frame();
        EXPECT_TRUE(Input::key_down(expected)) << code;
    }
    // No key-up was sent, so this is a held key: it does not count as newly down but still yields
    // a stroke.
    key(SDLK_PAUSE);  // repeats
    frame();
    EXPECT_FALSE(Input::any_key_down());
    EXPECT_EQ(Input::strokes().at(0).key, Key::kPause);
}

TEST_F(SdlEvents, SteerTheAxesWithTheArrowKeys) {
    const auto stick = [this] {
        frame();
        return engine::Vector2(Input::axis("Horizontal"), Input::axis("Vertical"));
    };
    // Opposite ends of two axes: left gives -1 and up gives +1. Lifting one key must leave the
    // other axis alone.
    key(SDLK_LEFT), key(SDLK_UP);
    EXPECT_EQ(stick(), engine::Vector2(-1, 1));
    SDL_Event lifted{SDL_KEYUP};
    lifted.key.keysym.sym = SDLK_UP;
    tell(lifted);
    EXPECT_EQ(stick(), engine::Vector2(-1, 0));
    SDL_Event away{SDL_WINDOWEVENT};
    // Left is still held and its key-up may go to another window, so losing the focus has to
    // release it.
    away.window.event = SDL_WINDOWEVENT_FOCUS_LOST;
    tell(away);
    EXPECT_EQ(stick(), engine::Vector2(0, 0));
}

TEST_F(SdlEvents, BringALongCompositionWholeAndEndItWithTheText) {
    // Fifteen characters of three bytes each, 45 in all, which is more than the 32 byte text of
    // SDL's plain editing event can hold.
    const std::string composed = "中华人民共和国中央人民政府今天";
    SDL_Event editing{SDL_TEXTEDITING_EXT};
    // By SDL's convention the receiver of this event frees the text with SDL_free, so it must come
    // from SDL's allocator.
    editing.editExt.text = SDL_strdup(composed.c_str());
    tell(editing);
    // Unlike typed text, a composition must last beyond one frame, until text arrives and ends it.
    frames(2);
    EXPECT_EQ(Input::composition(), composed);

    SDL_Event text{SDL_TEXTINPUT};
    SDL_strlcpy(text.text.text, "中华", sizeof text.text.text);
    tell(text);
    frame();
    EXPECT_EQ(Input::typed(), "中华");
    EXPECT_EQ(Input::composition(), "");
}

TEST_F(SdlEvents, NumberFingersFromZeroAndCountTheirTaps) {
    EXPECT_EQ(finger(SDL_FINGERDOWN, 70, 0.1f, 0), "0/1 ");
    EXPECT_EQ(finger(SDL_FINGERDOWN, 71, 0.9f, 10), "0/1 1/1 ");
    finger(SDL_FINGERUP, 70, 0.1f, 50);
    // Finger 72 takes over the free number 0. It lands 150 ms after the lift and 0.01 of the width
    // away, so it counts as a second tap.
    EXPECT_EQ(finger(SDL_FINGERDOWN, 72, 0.11f, 200), "1/1 0/2 ");
    finger(SDL_FINGERUP, 72, 0.11f, 250);
    // Soon enough but too far from the last tap, so the count starts again; below, the place is
    // right but 650 ms have passed.
    EXPECT_EQ(finger(SDL_FINGERDOWN, 73, 0.5f, 300), "1/1 0/1 ");
    finger(SDL_FINGERUP, 73, 0.5f, 350);
    EXPECT_EQ(finger(SDL_FINGERDOWN, 74, 0.5f, 1000), "1/1 0/1 ");
}

TEST_F(SdlEvents, TellOfAMinimisedWindowAsOfAGameInTheBackground) {
    std::string told;
    const int listener =
        engine::Application::paused.add([&](bool paused) { told += paused ? "away " : "back "; });
    // Just the changes are told: the first maximise finds the game in front already, and the
    // restore after the second one has nothing left to report.
    for (const auto& change :
         {SDL_WINDOWEVENT_MAXIMIZED, SDL_WINDOWEVENT_MINIMIZED, SDL_WINDOWEVENT_MAXIMIZED,
          SDL_WINDOWEVENT_RESTORED, SDL_WINDOWEVENT_MINIMIZED, SDL_WINDOWEVENT_RESTORED}) {
        SDL_Event event{SDL_WINDOWEVENT};
        event.window.event = change;
        tell(event);
    }
    // The listener refers to a local string, so it must go before the test ends.
    engine::Application::paused.remove(listener);
    EXPECT_EQ(told, "away back away back ");
}

using Preferences = ClientTest;
TEST_F(Preferences, AreSavedOnPauseAndQuit) {
    for (const auto& leave :
         {+[] { engine::Application::pause(true); }, engine::Application::quit}) {
        const double visits = engine::Preferences::number("visits") + 1;
        engine::Preferences::set_number("visits", visits);
        leave();
        // Drops the values in memory, so the number can come just from what leaving has saved.
        engine::Preferences::reload();
        EXPECT_EQ(engine::Preferences::number("visits"), visits);
    }
}

}  // namespace
