/*
 * Follows input that the interface leaves over into the game's scripts. Lua handlers write down
 * what `InputEventManager` tells them, and each test makes touches, wheel turns or key presses,
 * lets frames pass and compares the record. Further tests cast rays from screen points to
 * colliders, and check who gets a key: the script, a text field that is being typed in, or the
 * host with its exit dialog.
 */
#include "app/desktop/phone/desktop_activity.h"
#include "core/settings/common_const.h"
#include "engine/graphics/cameras/camera.h"
#include "engine/physics/collider.h"
#include "tests/support/game_fixture.h"
#include "tests/support/player.h"
#include "ui/framework/input_event_manager.h"
#include "ui/toolkit/ui_widget.h"

namespace client {
namespace {

// The handlers record the event, its x and, for drags, the step in x. Screen x is 640 in the
// middle, so a tap at 60 is told as 700.
class WorldTouches : public PlayerTest {
public:
    WorldTouches() {
        lua(R"(
            input, told = InputEventManager.GetInstance(), {}
            for _, event in ipairs { "Click", "Press", "Release", "DragStart", "Drag", "DragEnd" } do
                input["on" .. event] = function(at, step)
                    told[#told + 1] = event .. " " .. at.x .. (step and "+" .. step.x or "")
                end
            end
            input.onScroll = function(by) told[#told + 1] = "Scroll " .. by end)");
        forget_log();
        frame();
    }
    // Reading empties the list, so each expectation covers only what happened since the one
    // before.
    std::string told() { return lua("local all = table.concat(told, ', ') told = {} return all"); }
};

TEST_F(WorldTouches, AreThoseThatNoWidgetTakes) {
    add_target<UIWidget>({-300, 0});
    tap({-300, 0});
    EXPECT_EQ(told(), "");
    tap({60, 0});
    EXPECT_EQ(told(), "Press 700, Release 700, Click 700");
    drag({60, 0}, {260, 0}, 2);
    // Two steps of 100 lead from 700 to 900. The drag starts where the finger is first seen moved,
    // at 800, and a drag is not followed by a click.
    EXPECT_EQ(told(),
              "Press 700, DragStart 800, Drag 800+100, Drag 900+100, DragEnd 900, Release 900");
    point({10, 10});
    wheel(2);
    EXPECT_EQ(told(), "Scroll 2");

    // A dispatcher that was destroyed is made anew, and a handler may take itself away.
    engine::destroy_now(&root->transform().find("SceneEventDispatcher")->object());
    // The handler removes itself and collects garbage while it is still running, so it has to be
    // kept alive until it returns. It also replaces the recording one, hence no "Press" in the
    // list below.
    lua("InputEventManager.GetInstance().onPress = function() input.onPress = nil collectgarbage() "
        "end");
    frames(40);
    tap({60, 0});
    EXPECT_EQ(told(), "Release 700, Click 700");
    EXPECT_THAT(errors(), testing::IsEmpty());

    EXPECT_EQ(lua("InputEventManager.GetInstance(0) == input"), "true");
    InputEventManager::PrintObjectLog();
    EXPECT_EQ(logged("objectsTypeCount InputEventManager : 1"), 1);
}

TEST_F(WorldTouches, FindTheTerrainAndWhatStandsOnIt) {
    lua("middle = Vector2(640, 360)");
    EXPECT_EQ(lua("#input:GetHitSceneObjectByScreenPos(middle, {})"), "0");  // no camera
    auto* const camera = SceneObject::create()->add_component<Camera>();
    camera->object().set_tag("MainCamera");
    // Makes a box on the given layer straight ahead of the camera, and returns its id in the form
    // in which Lua prints it.
    const auto box = [](float z, int layer) {
        SceneObject& object = SceneObject::create()->add_component<engine::BoxCollider>()->object();
        object.transform().set_position({0, 0, z});
        object.set_layer(layer);
        return std::to_string(object.id());
    };
    // The assignment sets the terrain's layer for the code under test and passes the same 13 on to
    // the box.
    const std::string ground = box(10.5f, CommonConst::TerrainLayer = 13), crate = box(5, 0);
    // The ground's front face is half a unit before its centre, at 10. The crate at 5 stands in
    // between but is not on the terrain's layer, so it doesn't stop the ray.
    EXPECT_EQ(lua("math.floor(input:GetHitTerrianPos(middle).z + 0.5), input:IsCanReach()"),
              "10, true");
    camera->set_enabled(false);
    // `IsCanReach` answers for the query just before it: a miss, whether for want of a camera or
    // of ground at that point, gives 0 and false.
    EXPECT_EQ(lua("input:GetHitTerrianPos(middle).z, input:IsCanReach()"), "0, false");
    camera->set_enabled(true);
    EXPECT_EQ(lua("input:GetHitTerrianPos(Vector2(0, 0)).z, input:IsCanReach()"), "0, false");
    // The hits come nearest first, the crate before the ground. The list in the next call names
    // layers to leave out, and layer 0 is the crate's.
    EXPECT_EQ(lua("unpack(input:GetHitSceneObjectByScreenPos(middle, {}))"), crate + ", " + ground);
    EXPECT_EQ(lua("unpack(input:GetHitSceneObjectByScreenPos(middle, { 0 }))"), ground);
}

using TouchesInTheGame = GameTest;

TEST_F(TouchesInTheGame, ReachTheWorldUpToTheScreensRimWhateverItsSize) {
    engine::Screen::set_size(480, 270);
    start_game_with("");
    lua("InputEventManager.GetInstance().onPress = function(at) pressed = at.x end");
    for (const glm::ivec2 size : {glm::ivec2(480, 270), glm::ivec2(2400, 1080)}) {
        engine::Screen::set_size(size.x, size.y);
        frames(40);
        // Two pixels from either side, so for the first size 2 and 478. The script must get the
        // same pixel back at both sizes.
        for (const int x : {2, size.x - 2}) {
            // The touch is also ended, or the next one would not count as a new press.
            for (const auto phase : {engine::TouchPhase::kBegan, engine::TouchPhase::kEnded}) {
                engine::Input::touch(0, phase, Vector2(x, size.y - 2), 1, 1);
                frame();
            }
            EXPECT_EQ(lua("pressed"), std::to_string(x));
        }
    }
}

// Counts the requests for the exit dialog and answers them with an empty result, so that no dialog
// opens; all other requests go on to the real host.
struct CountingHost : DesktopActivity {
    int dialogs = 0;
    Answer CallPlatformFunc(const std::string& key, const std::string& data,
                            const std::string& callback) override {
        if (key != "ExitDialog") return DesktopActivity::CallPlatformFunc(key, data, callback);
        ++dialogs;
        return {};
    }
};

using BackKey = GameTest;

TEST_F(BackKey, AsksForTheExitDialogOnceWhenItIsLetGoUnlessAScriptHasDealtWithIt) {
    start_game_with(R"(
        function start()
            local input, escape = InputEventManager.GetInstance(), Engine.Input.Key.Escape
            input:RegisterKeyDownBind(escape, tell 'down')
            input:RegisterKeyPressBind(escape, tell 'held')
            input:RegisterKeyUpBind(escape, function() hear 'up' return is_done end)
        end)");
    // `install` takes ownership. The plain pointer is kept only to read the count.
    auto* const host = new CountingHost;
    HostActivity::install(std::unique_ptr<HostActivity>(host));
    // The first round asks for the dialog. In the second `is_done` is true, the script's handler
    // returns it on release, and the count stays at 1.
    for (const int dialogs : {1, 1}) {
        engine::Input::press(engine::Key::kEscape, true);
        frames(2);
        // The press is told once, in the first of the two frames, and the holding in both.
        EXPECT_EQ(news(), "down, held, held");
        engine::Input::press(engine::Key::kEscape, false);
        frames(3);
        EXPECT_EQ(news(), "up");
        EXPECT_EQ(host->dialogs, dialogs);
        lua("is_done = true");
    }
}

TEST_F(BackKey, AndReturnAreTheScriptsAlsoWhileSomebodyTypes) {
    start_game_with(R"(
        function start()
            local input = InputEventManager.GetInstance()
            local Key = Engine.Input.Key
            for name, key in pairs { m = 109, pad = 330, back = Key.Escape, enter = Key.Return } do
                input:RegisterKeyDownBind(key, tell(name .. " down"))
                input:RegisterKeyUpBind(key, function() hear(name .. " up") return true end)
            end
            field = WDGTTools.AddWidget(GameUIManager.instance.uiRoot).object:AddComponent(UIInput)
        end)");
    // Returns only what the scripts heard because of this one change.
    const auto key = [this](int code, bool down) {
        engine::Input::press(engine::Key(code), down);
        frames(2);
        return news();
    };
    const int pad = int(engine::Key::kGamepad0), back = int(engine::Key::kEscape),
              enter = int(engine::Key::kReturn);
    const auto type = [&](bool on) {
        lua(std::string("field.isSelected = ") + (on ? "true" : "false"));
        frame();
    };
    EXPECT_EQ(key('m', true), "m down");
    type(true);
    // The press came before the typing, so its release is still told; otherwise the script would
    // believe the key is held.
    EXPECT_EQ(key('m', false), "m up") << "a walk ends";
    // A letter pressed while the field is selected belongs to the field, and so does its release,
    // even after the field has lost the selection.
    EXPECT_EQ(key('m', true), "");
    EXPECT_EQ(key(pad, true) + " " + key(pad, false), "pad down pad up");
    EXPECT_EQ(key(enter, true) + " " + key(enter, false), "enter down enter up") << "to send";
    EXPECT_EQ(key(back, true) + " " + key(back, false), "back down back up");
    type(false);
    EXPECT_EQ(key('m', false), "") << "it was the field's";
    EXPECT_EQ(key('m', true) + " " + key('m', false), "m down m up");
}

}  // namespace
}  // namespace client
