#include "script/lua_script_mgr.h"
#include "tests/ui_lists/list_fixture.h"

namespace client {
namespace {

using testing::HasSubstr, testing::IsEmpty;

class BothLists : public ListTest, public testing::WithParamInterface<std::string> {
public:
    BothLists() { lua("make = " + GetParam()); }
};

TEST_P(BothLists, HandScriptsWhatTheLookupStringNames) {
    auto* const original = window->transform().parent()->children().back();
    auto* const icon = add<UIWidget>(add<UIPanel>(original));
    icon->set_name("Icon");
    icon->object().set_active(false);
    lua(R"(
        function on_fill(index, copy, ...)
            local icon, none, panel = ...
            got = { select("#", ...), copy.name, icon.name, icon.width, tostring(none), panel.name,
                    tostring(icon.transform:IsChildOf(copy.transform)) }
        end
        list = make(1, vertical, "Icon|UIWidget::Gone|UIWidget:Icon:Icon|UILabel:Panel|UIPanel|x"))");
    frame();
    EXPECT_EQ(lua("unpack(got)"), "3, 0, Icon, 100, nil, Panel, true");
}

TEST_P(BothLists, StayEmptyWithoutATemplateOrAView) {
    lua(GetParam() == "content"
            ? "function new(size, from) return UIScrollViewContent.CreateScrollView(window, size, "
              "Vector2(9, 9), 5, 1, from, function() filled = true end, '', false, false) end"
            : "function new(size, from) return UIScrollViewSystem.Create(window, size, "
              "Vector2(9, 9), 5, 1, from, function() filled = true end, '', 1, false) end");
    for (const char* arguments :
         {"Vector2(90, 90), nil", "Vector2(90, 90), Engine.SceneObject.New('bare')",
          "Vector2(90, 90), window", "Vector2(90, 0), template", "Vector2(0/0, 90), template"}) {
        forget_log();
        lua(std::string("list = new(") + arguments + ") list:MoveToMax() list:ScrollNext()");
        frames(2);
        EXPECT_EQ(errors().size(), 1u) << arguments;
        EXPECT_EQ(lua("filled"), "nil") << arguments;
    }
}

TEST_P(BothLists, FollowTheFirstOfSeveralFingers) {
    lua("list = make(100)");
    settle();
    press({0, -100}), move({0, 0});
    const double before = scrolled();
    press({0, 100}, 1), move({0, 0}, 1), move({0, 30});
    EXPECT_NEAR(scrolled(), before + 30, 0.1);
    lift({0, 0}, 1), move({0, 60});
    EXPECT_NEAR(scrolled(), before + 60, 0.1);
    press({0, 100}, 1), lift({0, 60}), settle();
    const double after = scrolled();
    move({0, 0}, 1);
    EXPECT_EQ(scrolled(), after);
}

// By 0 and the old count: the finger on a row is to find it there.
TEST_P(BothLists, KeepEachRowOnItsCopyWhenTheyAreRefreshed) {
    lua(R"(
        rows = {}
        function on_fill(index, copy)
            if rows[index] and rows[index] ~= copy then moved = index end
            rows[index] = copy
        end
        list = make(100) list:MoveTo(20, true))");
    settle();
    lua("rows = {} list:UpdateAll()"), frame();
    lua("list:ResetCellNum(0) list:ResetCellNum(100)"), frames(2);
    EXPECT_EQ(lua("moved, next(rows) ~= nil"), "nil, true");
}

TEST_P(BothLists, SellNothingElseThanWhatWasTapped) {
    lua(R"(
        function on_fill(index, copy)
            local item = items[index + 1]
            local button = copy:GetComponent(UIButton) or copy:AddComponent(UIButton)
            button:BindClickEvent(function() sold = item end)
            UIEventListener.Get(copy).on_click = function() sold = item end
        end
        function stock(count)
            items = {}
            for i = 1, count do items[i] = i end
        end
        stock(20)
        list = make(20))");
    // The third row is at the middle.
    const std::pair<const char*, const char*> cases[]{
        {"list:UpdateAll()", "3"},
        {"table.remove(items, 4) list:DeleteCell(3)", "3"},
        {"table.remove(items, 3) list:DeleteCell(2)", "nil"},
        {"stock(1) list:ResetCellNum(1)", "nil"},
        {"list:ResetCellNum(0)", "nil"},
        {"table.remove(items, 1) list:ResetCellNum(0) list:ResetCellNum(19)", "nil"},
    };
    for (const auto& [change, sold] : cases) {
        lua("stock(20) list:ResetCellNum(20) list:UpdateAll() sold = nil"), settle();
        press({0, 25}), lua(change), lift({0, 25}), settle();
        EXPECT_EQ(lua("sold"), sold) << change;
    }
}

TEST_P(BothLists, KeepWithinBounds) {
    lua("list = make(3)");
    settle();
    lua("list:ResetCellNum(-1) list:DeleteCell(-1) list:DeleteCell(3) list:SetCellHeight(3, 9) "
        "list:UpdateCellIndex(-1) list:MoveTo(3, true) list:ResetCellNum(2^31 - 1)");
    frame();
    EXPECT_EQ(heard(), "");
    EXPECT_EQ(errors().size(), 1u);
}

TEST_P(BothLists, ReturnToTheirCellsWhenTheyGetShorter) {
    const struct {
        const char* change;
        double to;
    } cases[] = {
        {"list:ResetCellNum(20)", 700},
        {"list:ResetCellNum(3)", 0},
        {"for i = 0, 99 do list:SetCellHeight(i, 10) end", 700},
        {"for i = 1, 50 do list:DeleteCell(50) end", 2200},
        {"list:ResetCellNum(0) list:ResetCellNum(100)", 3000},  // a list that is filled anew
        {"list:ResetCellNum(90)", 3000},
    };
    for (const auto& [change, to] : cases) {
        expose("template", &add<UIWidget>()->object());
        lua("list = make(100)");
        frames(31);
        lua("list:MoveTo(60, true)");
        settle();
        lua(change);
        frames(100);
        EXPECT_EQ(scrolled(), to) << change;
        EXPECT_TRUE(part(lua("list:GetFirstCellIndex()"))) << change;
        lua("Engine.SceneObject.DestroyNow(list.object)");
    }
}

TEST_P(BothLists, GoBackToTheirBeginningWhenAllCellsFit) {
    for (const std::string way : {"vertical", "horizontal"}) {
        for (const float pull : {90.0f, -90.0f}) {
            expose("template", &add<UIWidget>()->object());
            lua("list = make(3, " + way + ")"), settle();
            drag({0, 0}, way == "vertical" ? Vector2(0, pull) : Vector2(pull, 0));
            frames(200);
            EXPECT_NEAR(scrolled(way), 0, 0.5) << way << " " << pull;
            lua("Engine.SceneObject.DestroyNow(list.object)");
        }
    }
}

TEST_P(BothLists, EndOnTheLastOfRowsThatGetTheirSizesAsTheyAreFilled) {
    lua("function on_fill(index) list:SetCellHeight(index, 20 + index % 3) end list = make(100)");
    frames(31);
    lua("list:MoveToMax()");
    frames(200);
    ASSERT_TRUE(part("99"));
    const double lower_edge = part("99")->transform().local_position().y - 10;
    EXPECT_NEAR(lower_edge, -scrolled() - 150, 0.1);
}

TEST_P(BothLists, ShareATemplate) {
    lua("list = make(100)");
    for (int round = 0; round < 2; ++round) {
        lua("pop_up, next = make(9), make(9) Engine.SceneObject.DestroyNow(pop_up.object)");
        settle();
        lua("Engine.SceneObject.DestroyNow(next.object)");
        EXPECT_EQ(lua("template.transform.parent == list.transform"), "true");
    }
    lua("list:MoveTo(50, false)");
    settle();
    EXPECT_TRUE(part("50"));
}

TEST_P(BothLists, AreMadeAgainAndAgainWithOneTemplate) {
    lua("list = make(100)");
    for (int round = 0; round < 3; ++round) {
        lua("local before = list list = make(100) Engine.SceneObject.Destroy(before.object)");
        settle();
        EXPECT_TRUE(part("0")) << round;
    }
}

TEST_P(BothLists, LetFillsSizeTheirOwnCells) {
    lua("function on_fill(index) list:SetCellHeight(index, 20) end list = make(100)");
    frames(3);
    for (int index = 0; index < 15; ++index) {
        const SceneObject* const copy = part(std::to_string(index));
        ASSERT_TRUE(copy) << index;
        EXPECT_EQ(copy->transform().local_position().y, float(140 - 20 * index));
        EXPECT_EQ(copy->component<UIWidget>()->height(), 20);
    }
    settle(), frame();
    EXPECT_EQ(heard(), "");
}

TEST_P(BothLists, SurviveWhatCallbacksDo) {
    for (const char* when : {"on_fill", "on_leave", "on_wrap"}) {
        for (const char* deed :
             {"list:ResetCellNum(0)", "list:ResetCellNum(7)", "list:DeleteCell(index or 0)",
              "list:ScrollNext() UIScrollViewSystem.UpdateAllScrollView()",
              "Engine.SceneObject.DestroyNow(copy or list)",
              "Engine.SceneObject.DestroyNow(list.object)"}) {
            SCOPED_TRACE(std::string(when) + ": " + deed);
            expose("template", &add<UIWidget>()->object());
            lua("list = make(200) view = list.object");
            frames(31);
            lua("list:MoveTo(20, true) list:UpdateAll()");
            frames(20);
            lua(std::string("left = 3 function ") + when +
                "(index, copy) left = left - 1 if left >= 0 then pcall(function() " + deed +
                " end) end end list:MoveToMax(true)");
            frames(3);
            lua(std::string(when) + " = nil");

            // Whatever is left of the list still works.
            if (lua("(pcall(function() list:ResetCellNum(9) list:MoveToMin(true) list:UpdateAll() "
                    "end))") == "true") {
                frames(3);
                for (int index = 0; index < 6; ++index) EXPECT_TRUE(part(std::to_string(index)));
                EXPECT_FALSE(part("9"));
            }
            lua("pcall(Engine.SceneObject.DestroyNow, view)");
            EXPECT_THAT(errors(), IsEmpty());
        }
    }
}

TEST_P(BothLists, LeaveNothingBehind) {
    const auto open_and_close = [&] {
        expose("template", &add<UIWidget>()->object());
        lua("list = make(50) held = setmetatable({}, {__mode = 'v'}) "
            "local kept = {} held[1] = kept list:SetMoveStopCallBack(function() return kept end)");
        frames(2);
        lua("Engine.SceneObject.Destroy(list.object)");
        frame();
        return engine::Objects::alive();
    };
    const std::size_t first = open_and_close();
    for (int i = 0; i < 40; ++i) ASSERT_EQ(open_and_close(), first);
    scripts().Update();
    EXPECT_EQ(lua("collectgarbage() return held[1]"), "nil");
}

TEST_P(BothLists, TakeTheirCellsAlongWhenTheyEndWithoutTheirObject) {
    lua("list = make(50)");
    settle();
    lua("view = list.transform list:MoveToMax(true) Engine.SceneObject.Destroy(list)");
    frame();
    EXPECT_EQ(lua("view.childCount, view:Child(0) == template.transform"), "1, true");
}

TEST_P(BothLists, SlideToTheFarEndOfTenThousandRows) {
    lua("list = make(10000) for i = 0, 9999 do list:SetCellHeight(i, 100) end");
    settle();
    lua("list:MoveToMax()");
    frames(200);
    EXPECT_EQ(scrolled(), 999700);
    EXPECT_THAT(heard(), HasSubstr("stop"));
    EXPECT_EQ(lua("list:GetFirstCellIndex()"), "9997");
    EXPECT_TRUE(part("9997") && part("9999"));
}

INSTANTIATE_TEST_SUITE_P(Lists, BothLists, testing::Values("content", "system"),
                         [](const auto& info) { return info.param; });

}  // namespace
}  // namespace client
