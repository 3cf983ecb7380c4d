/*
 * Boards, components whose overlay step is a function the test hands over, draw labels, buttons,
 * lines and triangles. One test compares the result with a kept picture. Others send fingers to
 * places on the screen and count how often a button returned true, or list which boards were
 * drawn. A button is there by being drawn, so a frame has to pass before the first touch.
 */
#include "engine/graphics/overlay/overlay.h"

#include "engine/graphics/cameras/camera.h"
#include "engine/graphics/graphics.h"
#include "engine/object/describe.h"
#include "tests/support/allocations.h"
#include "tests/support/player.h"
#include "ui/toolkit/input/ui_event_listener.h"
#include "ui/toolkit/sprites/ui_texture.h"

namespace client {
namespace {

using engine::Overlay;

class Board : public engine::Component, public engine::OverlayStep {
public:
    Board() : OverlayStep(this) {}
    void draw_overlay() override {
        if (draw) draw();
    }
    std::function<void()> draw;
    static void describe(engine::Describe<Board>& c) { c.base<Component>(); }
};

class Overlays : public PlayerTest {
public:
    Overlays() { install_sample(); }

    static Board* board(std::function<void()> draw) {
        auto* const made = SceneObject::create("board")->add_component<Board>();
        made->draw = std::move(draw);
        return made;
    }
};

TEST_F(Overlays, StandInFrontOfEverything) {
    draw(480, 320);
    auto* const eye = SceneObject::create("eye")->add_component<Camera>();
    eye->object().set_tag("MainCamera");
    eye->set_depth(-1);
    auto* const behind = add<UITexture>(nullptr, {100, 0});
    behind->set_mainTexture(WDGTTools::SpriteTexture());
    behind->SetDimensions(120, 200);
    board([] {
        Overlay::label({8, 8, 400, 24}, "FPS:  59.94\n特效系统总数: 12", {20, {1, 1, 1, 1}});
        Overlay::label({8, 60, 400, 24}, "------------------", {20, {1, 0, 0, 1}});
        Overlay::button({8, 90, 200, 60}, "显示debug信息");
        engine::OverlayColumn column{{8, 160}};
        Overlay::text_field(column.take(220, 25), "update总时间:0.25");
        Overlay::text_field(column.take(220, 25), "another one");
        Overlay::line({0.1f, 0.1f}, {0.9f, 0.25f}, {1, 1, 0, 1});
        Overlay::line_in_world({-1, -1, 4}, {1, 1, 4}, {0, 1, 0, 1});
        Overlay::line_in_world({1, -1, -4}, {1, -1, 40}, {0, 1, 1, 1});  // from behind the eye
        Overlay::triangle_in_world({1, 0, 4}, {2, 0, 4}, {1.5f, 1, 4}, {1, 0.5f, 0, 0.6f});
        // One corner lies behind the eye, at z = -4, so the picture also fixes how a triangle is
        // cut there.
        Overlay::triangle_in_world({1, 0, -4}, {2, 0, 4}, {1.5f, 1, 4}, {1, 0, 0, 1});
    });
    frames(2);
    EXPECT_TRUE(shows("overlay", "diag_stats/pictures"));
}

// From the screen's middle, as the player sees it, while the board counts from the top left.
TEST_F(Overlays, ButtonsAnswerOnceForEachClick) {
    int below = 0;
    auto* const game = add_target<UIWidget>();
    game->SetDimensions(1280, 720);
    WDGTTools::UpdateWidgetCollider(&game->object());
    UIEventListener::Get(&game->object())->onPress = [&](SceneObject*, bool on) { below += on; };
    int upper = 0, lower = 0;
    Board* const shown = board([&] {
        // True once for a click and not for each frame drawn, so the sum is the number of clicks.
        upper += Overlay::button({0, 0, 200, 60}, "upper");
        lower += Overlay::button({0, 40, 200, 60}, "lower");
    });
    frame();
    const Vector2 corner(-640, 360);
    // Both buttons are 200 wide; upper reaches from 0 to 60 down and lower from 40 to 100. So 20
    // down is upper alone, 50 is both, 80 is lower alone, and 300 across misses both.
    const Vector2 on_upper = corner + Vector2(50, -20), on_both = corner + Vector2(50, -50),
                  on_lower = corner + Vector2(50, -80), beside = corner + Vector2(300, -20);
    tap(on_upper);
    frames(3);
    EXPECT_EQ(std::pair(upper, lower), std::pair(1, 0));
    click(on_lower);
    frame();
    EXPECT_EQ(std::pair(upper, lower), std::pair(1, 1));
    // Where two buttons of one board overlap, the one drawn first takes the click.
    tap(on_both);
    EXPECT_EQ(std::pair(upper, lower), std::pair(2, 1));
    EXPECT_EQ(below, 0) << "the game sees none of it";
    // Two fingers at once: the first clicks upper while the second presses the game beside it. A
    // press adds 1 to below and a lift adds 0, so this and the next click make 2.
    press(on_upper), press(beside, 1), lift(on_upper), lift(beside, 1);
    click(beside);
    EXPECT_EQ(below, 2) << "but everything else";
    EXPECT_EQ(std::exchange(upper, 2), 3);

    // None of these is a click: lifted elsewhere, pressed elsewhere, canceled, and a press still
    // held while another finger comes and goes. The held one counts when its own finger lifts.
    press(on_upper), lift(beside);
    press(beside), lift(on_upper);
    press(on_upper), finger(Phase::kCanceled, on_upper);
    press(on_upper), press(beside, 1), lift(beside, 1);
    EXPECT_EQ(std::pair(upper, lower), std::pair(2, 1));
    lift(on_upper);
    EXPECT_EQ(std::pair(upper, lower), std::pair(3, 1));

    // Switching the board off drops the press it held, so neither the lift nor the board's return
    // completes a click.
    press(on_upper);
    shown->set_enabled(false);
    lift(on_upper);
    shown->set_enabled(true);
    frame();
    EXPECT_EQ(std::pair(upper, lower), std::pair(3, 1));
}

TEST_F(Overlays, AComponentMovesAsideForEarlierOnes) {
    int first = 0, second = 0;
    Board* const earlier = board([&] { first += Overlay::button({0, 0, 200, 60}, "first"); });
    board([&] {
        Overlay::label({10, 10, 250, 30}, "Another aid");
        second += Overlay::button({10, 45, 180, 30}, "second");
    });
    frames(2);
    const Vector2 corner(-640, 360), on_both = corner + Vector2(50, -50);
    click(on_both);
    EXPECT_EQ(std::pair(first, second), std::pair(1, 0));
    // The second button was asked for from 10 to 190 across, yet it answers at 250: it has been
    // moved right, out of the first board's way.
    click(on_both + Vector2(200, 0));
    EXPECT_EQ(std::pair(first, second), std::pair(1, 1));
    earlier->set_enabled(false);
    frames(2);
    click(on_both);
    EXPECT_EQ(std::pair(first, second), std::pair(1, 2)) << "then it has its own place again";
}

TEST_F(Overlays, StepsMayChangeWhoIsThere) {
    Lines heard;
    Board *first = nullptr, *second = nullptr;
    // All this happens inside the first step. The second board is gone before its turn, the new
    // one waits for the next frame, and from then on the first one throws. That error is logged
    // under the step's name, and the boards after it are still drawn.
    first = board([&] {
        heard.push_back("first");
        engine::destroy_now(second);
        engine::Objects::end_frame();
        board([&] { heard.push_back("new"); });
        first->draw = [] { throw std::runtime_error("oh"); };
    });
    second = board([&] { heard.push_back("second"); });
    board([&] { heard.push_back("third"); });
    frame();
    EXPECT_EQ(heard, (Lines{"first", "third"}));
    frame();
    EXPECT_EQ(heard, (Lines{"first", "third", "third", "new"}));
    EXPECT_EQ(errors(), Lines{"Board.draw_overlay: oh"});
}

TEST_F(Overlays, NeedNoNewMemoryInASteadyFrame) {
    if (!allocations_are_counted()) GTEST_SKIP() << "needs a sanitizer";
    engine::Graphics::set_device(nullptr);
    board([] {
        Overlay::label({8, 8, 400, 24}, "steady");
        Overlay::button({8, 90, 200, 60}, "Close");
        Overlay::line({0.1f, 0.1f}, {0.9f, 0.25f}, {1, 1, 0, 1});
    });
    // Storage kept from frame to frame can reach its size here, before the counting.
    frames(3);
    EXPECT_EQ(allocations_of([] { engine::draw_overlays(); }), 0);
}

}  // namespace
}  // namespace client
