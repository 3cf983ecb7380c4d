/*
 * Drives the lists that the fixture's `content()` makes, by orders in Lua and by touches, and
 * checks where they come to rest and what they tell their script. A test makes a list, lets frames
 * run so that it fills, gives an order or moves a finger, lets frames run again and compares
 * `scrolled()` with a worked-out distance. `heard()` empties what it returns, so a call or a
 * `settle()` before the order keeps the noise of opening out of the check.
 */
#include "tests/ui_lists/list_fixture.h"

namespace client {
namespace {

using ListInPanel = ListTest;
using testing::HasSubstr, testing::Not;

TEST_F(ListInPanel, NeedsAnActiveParent) {
    window->object().set_active(false);
    EXPECT_EQ(
        lua("UIScrollViewContent.CreateScrollView(window, Vector2(9, 9), Vector2(9, 9), 1, 1, "
            "template, nil, '', false, false)"),
        "nil");
    EXPECT_EQ(logged("parent is null or parent.active = false, while create ScrollView"), 1);
}

// `of_cell` hands the list's second argument on first, so `number` is what the list passes in
// place of the index, and the index follows as an extra. Cell 0 goes with copy 0; cell 1 becomes
// cell 0 but stays on copy 1, hence "1 0".
TEST_F(ListInPanel, NumbersItsCopiesWhenAsked) {
    lua("list = content(2) list.useCreateIndex = true "
        "function on_fill(number, copy, index) last = number .. ' ' .. index end");
    frame();
    lua("list:DeleteCell(0)");
    frame();
    EXPECT_EQ(lua("last"), "1 0");
}

TEST_F(ListInPanel, MovesEndOnCells) {
    // Twenty cells are 1000 long, so the end is at 1000 - 300 = 700, yet `MoveTo(19, false)` goes
    // on to 950. The steps count from the nearest cell: 120 is nearest to cell 2, so next is 150,
    // while 130 is nearest to cell 3 and goes to 200. Six cells just fill the view and can still
    // be sent to 100; five leave room and stay at 0.
    const struct {
        int count;
        double from;
        const char* move;
        double to;
    } cases[] = {
        {20, 0, "MoveTo(4, true)", 200},   {20, 0, "MoveTo(19, false)", 950},
        {20, 0, "MoveToMax()", 700},       {20, 130, "MoveToMin()", 0},
        {20, 100, "ScrollNext()", 150},    {20, 120, "ScrollNext()", 150},
        {20, 130, "ScrollNext()", 200},    {20, 700, "ScrollNext()", 700},
        {20, 100, "ScrollPrevious()", 50}, {20, 130, "ScrollPrevious()", 100},
        {20, 20, "ScrollPrevious()", 20},  {6, 0, "MoveTo(2, true)", 100},
        {6, 0, "ScrollNext()", 0},         {5, 0, "MoveTo(2, true)", 0},
        {5, 30, "MoveToMax(true)", 0},
    };
    for (const std::string way : {"vertical", "horizontal"}) {
        for (const auto& [count, from, move, to] : cases) {
            expose("template", &add<UIWidget>()->object());
            lua("list = content(" + std::to_string(count) + ", " + way + ")");
            // Forward is up for a vertical list and left for a horizontal one, hence the minus on
            // x alone.
            lua("list.object:GetComponent(UIScrollView):MoveRelative(" + way + " == vertical and " +
                "Vector3(0, " + std::to_string(from) + ", 0) or Vector3(-" + std::to_string(from) +
                ", 0, 0))");
            frame(), heard();
            lua(std::string("list:") + move);
            frames(10, 0.25);
            EXPECT_EQ(scrolled(way), to) << way << " " << move << " from " << from;
            // "stop" is due just when the list has moved, so an order that leaves it in place must
            // stay silent.
            EXPECT_EQ(heard().find("stop") != std::string::npos, to != from) << move;
            lua("Engine.SceneObject.DestroyNow(list.object)");
        }
    }
}

TEST_F(ListInPanel, JumpsUnlessItIsToSlideAndStopsUnderAFinger) {
    lua("list = content(100)");
    settle();
    lua("list:MoveTo(10, false)");
    frame();
    EXPECT_EQ(scrolled(), 500);
    settle();
    lua("list:MoveTo(12, true)");
    // Two frames leave the slide from 500 to 600 under way, so the press catches it between the
    // two.
    frames(2);
    press({0, 0});
    const double held = scrolled();
    frames(50);
    EXPECT_TRUE(held > 500 && held < 600) << held;
    EXPECT_EQ(scrolled(), held);
    EXPECT_THAT(heard(), Not(HasSubstr("stop")));
}

TEST_F(ListInPanel, DocksWhenTheFingerIsLifted) {
    lua("list = content(10) list.autoDock = true");
    settle();
    // The first half of each way only makes the press a drag.
    for (const auto& [way, rest, first] :
         {std::tuple(120, 50, "1"), {160, 150, "3"}, {280, 200, "4"}}) {
        drag_slowly({0, -140}, {0, way - 140});
        settle();
        EXPECT_EQ(scrolled(), rest);
        EXPECT_EQ(lua("list:GetFirstCellIndex()"), first);
    }
}

TEST_F(ListInPanel, DocksWhereASwipeOfOneFrameHasTakenIt) {
    lua("list = content(10) list.autoDock = true");
    settle();
    // No move comes between press and lift. The finger has gone 120, nearest to cell 2 at 100;
    // half of it, 60, would have docked at 50.
    press({0, -140}), lift({0, -20}), settle();
    EXPECT_EQ(scrolled(), 100);
}

TEST_F(ListInPanel, StaysWhereItIsWhenDockingIsSwitchedOnLate) {
    for (const char* dock : {"autoDock", "mAutoDock"}) {
        lua("list = content(100) list:MoveTo(50, false)");
        settle();
        lua(std::string("list.") + dock + " = true");
        frame();
        // The tap lifts a finger without dragging, which must not send the list off to dock
        // elsewhere.
        tap({0, 0});
        settle();
        EXPECT_EQ(lua("list:GetFirstCellIndex()"), "50") << dock;
        lua("Engine.SceneObject.DestroyNow(list.object)");
        expose("template", &add<UIWidget>()->object());
    }
}

TEST_F(ListInPanel, BeginsAnewAtAnOffset) {
    lua("list = content(100) list:MoveTo(50, false)");
    settle();
    // A new offset throws the scroll of 50 cells away. It ends up in the view's own position, with
    // the clip offset back at zero.
    lua("list:SetOffset(-30)");
    frames(2);
    EXPECT_EQ(lua("list:GetFirstCellIndex()"), "0");
    const Transform& view = *window->transform().find("UIScrollView");
    EXPECT_EQ(view.local_position(), Vector3(0, -30, 0));
    EXPECT_EQ(view.object().component<UIPanel>()->clipOffset(), Vector2(0));
}

TEST_F(ListInPanel, SpringsBackToItsCellsAndKeepsItsOffset) {
    lua("list = content(100)");
    settle();
    // The finger goes down from the first cell, which pulls the list past its start.
    drag_slowly({0, 100}, {0, -100});
    frames(200);
    EXPECT_EQ(scrolled(), 0);
    EXPECT_THAT(heard(), HasSubstr("stop"));

    lua("list:SetOffset(30) list:MoveTo(2, false)");
    frames(2);
    // The offset adds to the way of the cells: 30 + 2 * 50 = 130. The start moves with it, so the
    // second pull springs back to 30 and not to 0.
    EXPECT_EQ(scrolled(), 130);
    EXPECT_EQ(lua("list:GetFirstCellIndex()"), "2");

    lua("list:MoveToMin(true)");
    frames(2);
    drag_slowly({0, 100}, {0, -100});
    frames(200);
    EXPECT_EQ(scrolled(), 30);
}

}  // namespace
}  // namespace client
