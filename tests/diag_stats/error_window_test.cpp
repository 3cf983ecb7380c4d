/*
 * Logs Lua errors and checks the window that shows them one at a time, with a button that moves to
 * the next. Errors wait in a queue; the window is built when the first one needs it and hidden
 * when none is left. The tests touch the screen as a player would, and also take away the root or
 * single parts of the window to see it recover.
 */
#include "diag/stats/error_window.h"

#include "core/log/vlog.h"
#include "core/settings/client_info.h"
#include "diag/stats/stat_helper.h"
#include "engine/scene/scene.h"
#include "tests/support/player.h"
#include "ui/toolkit/input/ui_event_listener.h"
#include "ui/toolkit/text/ui_label.h"

namespace client {
namespace {

class ErrorWindows : public PlayerTest {
public:
    ErrorWindows() {
        install_sample();
        // Without this switch the errors would not bring up a window.
        StatHelper::Instance().SetNeedShowErrorWindow(true);
    }

    static void fail(std::string_view text) { VLog::LuaLog(kError, text); }

    // Until it has popped up.
    void settle() { frames(12, 0.1); }

    static UIPanel* panel() {
        // Looked up afresh on each call, because the window is built late and some tests destroy
        // it; a pointer kept from before could dangle.
        SceneObject* const window = engine::Scene::find("ErrorPanel");
        return window ? window->component<UIPanel>() : nullptr;
    }
    // What it shows; empty while it is hidden.
    static std::string shown() {
        // A hidden window still exists with alpha 0, so an empty result does not mean that it is
        // gone; panel() tells the two apart.
        if (!panel() || panel()->alpha() == 0) return "";
        return panel()
            ->transform()
            .find("Scroll")
            ->object()
            .component_in_children<UILabel>()
            ->text();
    }

    // In screen units this is (480, -324). The tests that tap it first choose the landscape
    // layout.
    const Vector2 confirm = Vector2(400, -270) * 1.2f;  // its final size
};

TEST_F(ErrorWindows, ShowOneErrorAfterTheOther) {
    ClientInfo::IsHorizontal = true;
    frame();
    EXPECT_FALSE(panel()) << "it is built when it is needed";
    // The first is shown and the other two wait. The colour code in the second must come through
    // as plain text.
    fail("first"), fail("[ff0000]second"), fail("third");
    settle();
    EXPECT_EQ(shown(), "first");
    press(confirm);
    EXPECT_EQ(shown(), "[ff0000]second") << "as the button goes down";
    // The press has already moved on by one, so the release must not skip another error.
    lift(confirm);
    EXPECT_EQ(shown(), "[ff0000]second");
    tap(confirm);
    EXPECT_EQ(shown(), "third");
    tap(confirm);
    EXPECT_EQ(shown(), "");

    fail("once more");
    fail("never seen");
    settle();
    EXPECT_EQ(shown(), "once more");
    // Switching off drops the error still waiting but leaves the shown one until it is confirmed.
    StatHelper::Instance().SetNeedShowErrorWindow(false);
    frame();
    EXPECT_EQ(shown(), "once more");
    tap(confirm);
    EXPECT_EQ(shown(), "");
}

TEST_F(ErrorWindows, TakeTouchesOnlyWhileTheyShow) {
    ClientInfo::IsHorizontal = true;
    int touches = 0;
    // Lies under the window and counts the taps that get through: one before the error, none while
    // it shows, and one more after it is confirmed.
    auto* const below = add_target<UIWidget>({0, 100});
    below->SetDimensions(200, 100);
    UIEventListener::Get(&below->object())->onClick = [&](SceneObject*) { ++touches; };
    tap({0, 100});
    EXPECT_EQ(touches, 1);
    fail("oh");
    settle();
    tap({0, 100});
    EXPECT_EQ(touches, 1);
    tap(confirm);
    frame();
    tap({0, 100});
    EXPECT_EQ(touches, 2);
}

TEST_F(ErrorWindows, ScrollLongErrors) {
    ClientInfo::IsHorizontal = true;
    std::string text = "deep";
    // Sixty extra lines make the text long enough to scroll.
    for (int i = 0; i < 60; ++i) text += "\n\tgame/deep.lua:" + std::to_string(i);
    fail(text), fail("next");
    settle();
    const Transform& scroll = *panel()->transform().find("Scroll");
    const float top = scroll.local_position().y;
    drag({0, -100}, {0, 100});
    frames(20, 0.1);
    const float dragged = scroll.local_position().y;
    EXPECT_GT(dragged, top + 100);
    tap(Vector2(471, -200) * 1.2f);  // far down on the bar
    frames(20, 0.1);
    EXPECT_GT(scroll.local_position().y, dragged + 100);
    // The next error must start from the top again, whatever position the last one was left at.
    tap(confirm);
    frames(20, 0.1);
    EXPECT_NEAR(scroll.local_position().y, top, 1);
}

TEST_F(ErrorWindows, OutliveTheirRoot) {
    fail("first");
    settle();
    // The window goes down with the root. The second error is kept meanwhile and shows once a new
    // root exists.
    engine::destroy_now(&root->object());
    fail("second");
    settle();
    EXPECT_TRUE(StatHelper::NeedShowErrorWindow()) << "errors wait for a root";
    root = WDGTTools::CreateUI(false);
    settle();
    EXPECT_EQ(shown(), "second");
}

// Scripts find its objects by name, like any other.
TEST_F(ErrorWindows, OutliveTheirParts) {
    ClientInfo::IsHorizontal = true;
    fail("first");
    settle();
    lua("Engine.SceneObject.Destroy(Engine.SceneObject.Find('Scroll'))");
    frame();
    // The scroll part was destroyed, yet the next error must be shown in full, so the window has
    // to replace what it lost.
    fail("second");
    settle();
    EXPECT_EQ(shown(), "second");
    lua("Engine.SceneObject.Destroy(Engine.SceneObject.Find('ErrorWindow'))");
    frame();
    // With this part gone, confirming leaves no panel behind. The flag is then set from Lua, and
    // the third error gets a window again.
    tap(confirm);
    EXPECT_FALSE(panel()) << "nobody would hide it";
    lua("StatHelper.mErrorPrint = true");
    fail("third");
    settle();
    EXPECT_EQ(shown(), "third");
}

TEST_F(ErrorWindows, LookLikeThis) {
    const std::string long_text =
        "game/hero.lua:212: attempt to index field 'target' (a nil value) 找不到目标\n"
        "stack traceback:\n\tgame/hero.lua:212: in function 'strike'\n"
        "\tgame/fight.lua:40: in function 'update'";
    struct {
        bool landscape;
        int width, height;
        const char* picture;
    } const cases[]{{true, 1280, 720, "error_landscape"}, {false, 720, 1280, "error_portrait"}};
    for (const auto& [landscape, width, height, picture] : cases) {
        ClientInfo::IsHorizontal = landscape;
        draw(width, height);
        std::string text = long_text;
        if (!landscape) {
            // Only the portrait case gets the long text, so that the two pictures cover both a
            // short and an overlong error.
            for (int i = 0; i < 40; ++i) text += "\n\tgame/deep.lua:" + std::to_string(i);
        }
        fail(text);
        settle();
        EXPECT_TRUE(shows(picture, "diag_stats/pictures"));
        // Removes the window so that the next case builds its own in the other orientation.
        engine::destroy_now(&panel()->object());
        frame();
    }
}

}  // namespace
}  // namespace client
