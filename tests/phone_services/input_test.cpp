// Gamepads, keys, the power saver and the way out.
#include "engine/application/input.h"

#include <SDL2/SDL.h>

#include "app/desktop/sdl_gamepads.h"
#include "app/desktop/sdl_input.h"
#include "engine/application/application.h"
#include "platform/activity_helper.h"
#include "platform/input/input_ctrl.h"
#include "tests/phone_services/services_fixture.h"

namespace client {
namespace {

using engine::Application, engine::Input, engine::Key;

// Plugs a virtual SDL controller into the game; what scripts hear of its buttons goes to the news,
// and the latest stick values stay in the Lua global `sticks`.
class Gamepads : public ServicesTest {
protected:
    Gamepads() {
        // Without this SDL drops joystick events while none of its windows has the focus.
        SDL_SetHint(SDL_HINT_JOYSTICK_ALLOW_BACKGROUND_EVENTS, "1");
        lua(R"(JoystickInput.SetJoystickEventCallback(listen('button'), function(...)
                   sticks = string.format('%.2f %.2f %.2f %.2f', ...)
               end)
               Engine.SceneObject.New('pad'):AddComponent(JoystickInput))");
    }

    void plug_in() {
        SDL_VirtualJoystickDesc kind{};
        kind.version = SDL_VIRTUAL_JOYSTICK_DESC_VERSION;
        kind.type = SDL_JOYSTICK_TYPE_GAMECONTROLLER;
        kind.naxes = SDL_CONTROLLER_AXIS_MAX;
        kind.nbuttons = SDL_CONTROLLER_BUTTON_MAX;
        kind.userdata = &shakes;
        // Only a rumble with some low-frequency strength counts, so stopping the motor with 0
        // would not.
        kind.Rumble = [](void* count, Uint16 low, Uint16) {
            *static_cast<int*>(count) += low > 0;
            return 0;
        };
        device = SDL_JoystickAttachVirtualEx(&kind);
        // `gamepads` has to see the event for the new device first: SDL finds a joystick by its
        // instance id only once it has been opened.
        play();
        pad = SDL_JoystickFromInstanceID(SDL_JoystickGetDeviceInstanceID(device));
        ASSERT_TRUE(pad);
    }
    // Hands all waiting SDL events to `gamepads`, runs one frame so that scripts are called, and
    // returns what they heard.
    std::string play() {
        for (SDL_Event event; SDL_PollEvent(&event);) gamepads.tell(event);
        frame();
        return news();
    }

    int shakes = 0, device = 0;
    SdlGamepads gamepads;
    SDL_Joystick* pad = nullptr;
};

TEST_F(Gamepads, ReachScriptsFromPluggingInToPullingOut) {
    plug_in();
    // Pairs SDL's buttons with the index that scripts get. Index 9 is left out because it belongs
    // to the left trigger, which is an axis. The second number a script hears is 0 for down and 1
    // for up.
    const std::pair<int, std::string> buttons[] = {{SDL_CONTROLLER_BUTTON_DPAD_UP, "0"},
                                                   {SDL_CONTROLLER_BUTTON_DPAD_DOWN, "1"},
                                                   {SDL_CONTROLLER_BUTTON_DPAD_LEFT, "2"},
                                                   {SDL_CONTROLLER_BUTTON_DPAD_RIGHT, "3"},
                                                   {SDL_CONTROLLER_BUTTON_Y, "4"},
                                                   {SDL_CONTROLLER_BUTTON_A, "5"},
                                                   {SDL_CONTROLLER_BUTTON_X, "6"},
                                                   {SDL_CONTROLLER_BUTTON_B, "7"},
                                                   {SDL_CONTROLLER_BUTTON_LEFTSHOULDER, "8"},
                                                   {SDL_CONTROLLER_BUTTON_RIGHTSHOULDER, "10"}};
    for (const auto& [button, index] : buttons) {
        for (const bool down : {true, false}) {
            SDL_JoystickSetVirtualButton(pad, button, down);
            EXPECT_EQ(play(), "button " + index + (down ? " 0" : " 1"));
        }
    }
    // Left x and y, right x and y, then the left trigger. SDL counts y downwards and scripts
    // upwards, so -32768 becomes 1.00. The small 4000 reads as rest, and 18841, which is 0.575 of
    // the full range, reads as 0.50: the scale starts at the edge of the rest zone, not at zero.
    const Sint16 axes[] = {32767, -32768, 4000, 18841, 32767};
    for (int axis = 0; axis < std::ssize(axes); ++axis)
        SDL_JoystickSetVirtualAxis(pad, axis, axes[axis]);
    EXPECT_EQ(play(), "button 9 0");
    EXPECT_EQ(lua("sticks"), "1.00 1.00 0.00 -0.50");

    // A pad that is pulled out sends no releases of its own, yet the held trigger must come up and
    // the sticks return to zero.
    SDL_JoystickDetachVirtual(device);
    EXPECT_EQ(play(), "button 9 1");
    EXPECT_EQ(lua("sticks"), "0.00 0.00 0.00 0.00");
}

TEST_F(Gamepads, ButtonsOfOneFrameComeByIndexAndOnlyWithBothFunctions) {
    // Presses and releases within one frame, so both edges have to be kept until scripts are
    // called.
    const auto tap = [](int button) {
        for (const bool down : {true, false}) Input::press(Key(int(Key::kGamepad0) + button), down);
    };
    // Scripts see these keys four lower: 8 arrives as 4 and 12 as 8.
    tap(8), tap(12);
    EXPECT_EQ(play(), "button 4 0, button 4 1, button 8 0, button 8 1");
    // The function replaces itself while it runs and then collects garbage, so it must be kept
    // alive until it returns. The release in the same frame already goes to 'second'; from the
    // next frame on nothing is called, because the function for the sticks is nil.
    lua(R"(JoystickInput.SetJoystickEventCallback(function(...)
               JoystickInput.SetJoystickEventCallback(listen('second'), nil)
               collectgarbage()
               listen('first')(...)
           end, function() end))");
    tap(4);
    EXPECT_EQ(play(), "first 0 0, second 0 1");
    tap(4);
    EXPECT_EQ(play(), "");
}

TEST_F(Gamepads, Vibrate) {
    // Three calls without a pad leave only one line in the log.
    lua("for i = 1, 3 do ZDevice.GetInstance():Vibrate() end");
    EXPECT_EQ(logged("nothing that can vibrate"), 1);
    plug_in();
    lua("ZDevice.GetInstance():Vibrate()");
    EXPECT_EQ(shakes, 1);
}

TEST_F(ServicesTest, AccelerationIsInGravities) {
    const std::string read =
        "local a = InputEventManager.GetInstance():GetAcceleration() return a.z";
    EXPECT_EQ(lua(read), "0");
    SDL_Event event{SDL_SENSORUPDATE};
    event.sensor = {};
    // Clearing `sensor` also wiped the type, since all members of the union begin with it.
    event.type = SDL_SENSORUPDATE;
    // SDL gives metres per second squared, so this is one gravity; scripts read it with the sign
    // turned, as -1.
    event.sensor.data[2] = SDL_STANDARD_GRAVITY;
    SdlInput().tell(event, {800, 600});
    frames(2);
    EXPECT_EQ(lua(read), "-1");
}

TEST_F(ServicesTest, TheFreeCamerasKeysGoByEdges) {
    Input::press(Key('w'), true);
    frame();
    const InputCtrl& keys = *InputCtrl::GetInstance();
    Input::press(Key('q'), true);
    Input::press_mouse(1, true);
    frames(2);
    // W went down in an earlier frame and is still held, but only a press seen as it happens sets
    // the flag.
    EXPECT_FALSE(keys.KeyPress_W);
    EXPECT_TRUE(keys.KeyPress_Q && keys.mouse_button_down1);
    // Release and press fall into the same frame, and the later one decides.
    for (const bool down : {false, true}) Input::press(Key('q'), down);
    frame();
    EXPECT_TRUE(keys.KeyPress_Q);
    Input::press(Key('q'), false);
    frame();
    EXPECT_FALSE(keys.KeyPress_Q);
}

TEST_F(ServicesTest, AnIdleScreenDimsUntilItIsTouched) {
    open_window();
    lua("sleep = CSSleepManager.GetInstance() sleep:RegisterLuaFun(listen('wake'), "
        "listen('sleep'))");
    frames(10, 0.1);
    // 35, 60 and 10 return below as a light of 0.35, the frame rate awake and the frame rate
    // asleep. Sleep comes in frame 16, at the end of the fourth check of four frames.
    lua("sleep:StartSleepManager(35, 60, 10, 3)");
    frames(15);  // a check takes four
    EXPECT_EQ(news(), "");
    frame();
    EXPECT_EQ(news(), "sleep");
    EXPECT_EQ(std::pair(player.light, Application::target_frame_rate), std::pair(0.35f, 10));

    // One press that is held for all 40 frames keeps the screen awake; it needs no new edges.
    Input::press_mouse(0, true);
    frames(40);
    EXPECT_EQ(news(), "wake");
    EXPECT_EQ(std::pair(player.light, Application::target_frame_rate), std::pair(1.0f, 60));

    Input::press_mouse(0, false);
    frames(20);
    lua("sleep:ResetLight()");  // it counts again only after a touch
    frames(40);
    EXPECT_EQ(news(), "sleep, wake");
    Input::touch(0, engine::TouchPhase::kBegan, {1, 1});
    frames(4);
    Input::let_go();
    frames(24);
    EXPECT_EQ(news(), "wake, sleep");

    // Stopping leaves the light as it is: even a press afterwards doesn't bring it back from 0.35.
    lua("sleep:StopSleepManager()");
    Input::press_mouse(0, true);
    frames(8);
    EXPECT_EQ(player.light, 0.35f);
}

TEST_F(ServicesTest, EscapeQuitsOnceThePlayerAgrees) {
    open_window();
    // The refusal goes first, because after a yes the application is already ending.
    for (const bool yes : {false, true}) {
        player.says_yes = yes;
        for (const bool down : {true, false}) Input::press(Key::kEscape, down);
        frames(2);
        EXPECT_EQ(Application::ending(), yes);
    }
}

TEST_F(ServicesTest, ANewerApplicationIsOfferedAndOpenedInTheBrowser) {
    const std::string url = "https://studio.example/app";
    const auto offer = [&] { ActivityHelper::popUpdateAlertView("", "It's new", "", "", url); };
    install_program("xdg-open");
    // Without a window nobody can be asked, so the offer only leaves a line in the log and no
    // browser starts.
    offer();
    EXPECT_EQ(logged("no window tells of the newer application"), 1);
    open_window();
    for (const bool yes : {false, true}) {
        player.says_yes = yes;
        offer();
        EXPECT_EQ(words_of("xdg-open"), yes ? "[" + url + "]" : "");
    }
}

}  // namespace
}  // namespace client
