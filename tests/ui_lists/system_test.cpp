/*
 * Checks the lists that `UIScrollViewSystem` makes: a camera of their own films a stage into a
 * texture, and the window shows that picture. Tests make a list in Lua, run frames, then give
 * orders, touch it or change the window, camera or screen. They compare the scroll, the words from
 * `heard()`, the state of the filming camera and pixels of the result. What matters beyond
 * scrolling is that touches land on the cell seen in the picture, and that the camera rests when
 * nothing changes. The last test runs the whole game, without the fixture's stepper.
 */
#include "core/util/util.h"
#include "engine/graphics/meshes/renderer.h"
#include "engine/graphics/textures/render_texture.h"
#include "engine/graphics/textures/texture_2d.h"
#include "resources/update/ui_load_panel.h"
#include "script/lua_script_mgr.h"
#include "tests/support/allocations.h"
#include "tests/ui_lists/list_fixture.h"
#include "ui/framework/panels/ui_depth_helper.h"
#include "ui/toolkit/sprites/ui_texture.h"
#include "ui/toolkit/text/ui_label.h"
#include "ui/toolkit/ui_root.h"

namespace client {
namespace {

using testing::EndsWith, testing::HasSubstr, testing::IsEmpty, testing::StartsWith;

class FilmedList : public ListTest {
public:
    // The text is pasted into the call of `system`, so it may name the axis and the lookups too.
    // The first fills are thrown away by `settle()`.
    void open(const std::string& arguments = "100") {
        lua("list = system(" + arguments + ")");
        settle();
    }
    // Needs a list that has already built its stage, as a missing part is not caught here.
    bool filming() { return part("clipWidget/renderUICamera")->component<Camera>()->enabled(); }
    UITexture& picture() { return *part("renderTexture")->component<UITexture>(); }

    // A template that draws: a bar with a number on it.
    void make_ranking_row() {
        install_sample();
        auto* const row = add<UIWidget>();
        auto* const bar = add<UITexture>(row);
        // "Bar" and "Rank" are the names that the lookups 'Bar|UITexture:Rank|UILabel' search for;
        // the list hands what it finds to `on_fill` after the copy.
        bar->set_name("Bar");
        bar->set_mainTexture(texture(2, [](int, int) { return 1.0f; }));
        bar->SetDimensions(190, 44);
        UILabel* const label = UILabel::Create(&row->object());
        label->set_name("Rank");
        label->set_depth(1);
        expose("template", &row->object());
        // Even cells have a blue of 0.8, which is 204 of 255, the value that the pixel checks
        // expect. Odd ones have 0.2 and are half clear.
        lua(R"(function on_fill(index, copy, bar, rank)
                   bar.color = index % 2 == 0 and Color(0.2, 0.5, 0.8, 1) or Color(1, 0.6, 0.2, 0.5)
                   rank.text = tostring(index + 1)
               end)");
    }
    template <typename Alpha>
    static Texture* texture(int side, Alpha alpha) {
        auto* const made = engine::make<engine::Texture2D>(side, side);
        // One count for both axes: with a side of 64, i = 130 is column 2 of row 2.
        for (int i = 0; i < side * side; ++i) {
            made->set_pixel(i % side, i / side, Color{1, 1, 1, alpha(i % side, i / side)});
        }
        made->set_wrap(engine::WrapMode::kClamp);
        made->apply();
        return made;
    }
};

TEST_F(FilmedList, MovesEndOnCells) {
    // `from` counts cells here, and `to` is a distance. Unlike the list in a panel, this one holds
    // `MoveTo(19)` at the end, 700. A deletion sends it to an end: from cell 3 to the start, from
    // cell 9 to 19 * 50 - 300 = 650. A step during a move does not add to it, and a stop right
    // after the order leaves the list where it was.
    const struct {
        int count, from;
        const char* move;
        double to;
    } cases[] = {
        {20, 0, "MoveTo(4)", 200},
        {20, 0, "MoveTo(19)", 700},
        {20, 3, "MoveToMin()", 0},
        {20, 3, "MoveToMax()", 700},
        {20, 3, "ScrollNext()", 200},
        {20, 14, "ScrollNext()", 700},
        {20, 3, "ScrollPrevious()", 100},
        {20, 0, "ScrollPrevious()", 0},
        {6, 0, "MoveTo(2)", 0},
        {6, 0, "MoveToMax()", 0},
        {20, 3, "DeleteCell(5)", 0},
        {20, 9, "DeleteCell(5)", 650},
        {20, 0, "MoveTo(4) list:ScrollNext()", 200},
        {20, 0, "MoveTo(4) list:ForceToStop(false)", 0},
    };
    for (const std::string way : {"vertical", "horizontal"}) {
        for (const auto& [count, from, move, to] : cases) {
            expose("template", &add<UIWidget>()->object());
            lua("list = system(" + std::to_string(count) + ", " + way + ") list:MoveTo(" +
                std::to_string(from) + ") list.justFrameCount = 0");
            frame();
            ASSERT_EQ(scrolled(way), 50 * from) << "a view that has just opened jumps";
            heard();
            lua(std::string("list:") + move);
            // Three quarters of a second, enough for a slide to end.
            frames(6, 0.125);
            EXPECT_EQ(scrolled(way), to) << way << " " << move << " from " << from;
            const std::string told = heard();
            // If neither word was told, both searches give `npos`, which is not less than itself,
            // as is right for a list that stayed.
            EXPECT_EQ(told.find("scroll") < told.rfind("stop"), to != 50 * from) << move << told;
            lua("Engine.SceneObject.DestroyNow(list.object)");
        }
    }
}

TEST_F(FilmedList, RenumbersAfterADeletionAndAppendsNothing) {
    open("3");
    lua("list:DeleteCell(1)");
    frame();
    // Cell 1 leaves its copy at once. The frame then fills the other two again: cell 0 on copy 0,
    // and the former cell 2 on copy 2, now as cell 1.
    EXPECT_THAT(heard(), StartsWith("-1@1 scroll +0@0 +1@2 wrap"));
    EXPECT_EQ(lua("list.CellCount"), "2");
    // A new count is taken up in the next frame; until then the old one is read back.
    EXPECT_EQ(lua("list.CellCount = 4 return list.CellCount"), "2");
    frame();
    EXPECT_EQ(lua("list.CellCount"), "4");
}

TEST_F(FilmedList, FollowsTheFingerThenDocksOrSnapsBack) {
    add_target<UIWidget>()->set_depth(-1);  // the window's own background
    open();
    // The whole way counts from the press, -100 to 30, and the step sideways does not.
    press({0, -100}), move({10, 0}), move({0, 30});
    EXPECT_EQ(scrolled(), 130);
    frames(100), heard();
    lift({0, 30});
    // 130 is nearest to cell 3. The callback gets the place of the stage, which is negative for a
    // vertical list.
    EXPECT_THAT(heard(), HasSubstr("release:-150"));
    settle();
    EXPECT_EQ(scrolled(), 150);

    // 240 back from 150 pulls the list well past its start.
    drag_slowly({0, 120}, {0, -120});
    EXPECT_LT(scrolled(), -50);
    frames(40);
    EXPECT_EQ(scrolled(), 0);
    EXPECT_THAT(heard(), EndsWith("stop wrap"));

    lua("list:StopScrollView()");
    press({0, -100}), move({0, 100});
    EXPECT_EQ(scrolled(), 0);
    lift({0, 100}), settle();
    lua("list.movementType = UIScrollViewSystem.MovemenType.Clamped");
    press({0, 100}), move({0, -100});
    EXPECT_EQ(scrolled(), 0);
    // Counted from where the finger turned, -100 to -30, and not from the press. Otherwise the 200
    // lost against the start would have to be made up first.
    move({0, -30});
    EXPECT_EQ(scrolled(), 70);
}

TEST_F(FilmedList, FlingsAsFarAsItForetellsEvenInAFrameOfNoTime) {
    open("1000, horizontal");
    lua("list:SetOnReleaseCallBack(function(to) foretold = to end)");
    // In the second round the last frames last no time at all, so a speed cannot be had by
    // dividing by their length.
    for (const double last_frame : {kFrameTime, 0.0}) {
        const double before = scrolled("horizontal");
        press({140, 0});
        // Five moves of 50, down to -110. The finger covers 250, so most of the 800 or more comes
        // from the fling.
        for (int x = 90; x > -150; x -= 50) move({x, 0});
        frame(last_frame);
        // Ends the touch by hand, so that the test can choose the length of the frame that sees
        // it.
        Input::touch(0, Phase::kEnded, on_screen({-110, 0}));
        frame(last_frame);
        frames(200);
        const double after = scrolled("horizontal");
        // A horizontal stage has positive places, so the foretold one compares with the scroll
        // directly.
        EXPECT_EQ(after, std::stod(lua("foretold")));
        EXPECT_EQ(std::fmod(after, 50), 0);
        EXPECT_TRUE(after - before > 800 && after - before < 1400) << after - before;
    }
}

TEST_F(FilmedList, IsTouchedWhereItIsSeen) {
    window->transform().set_local_position({200, 100, 0});
    lua("function on_fill(index, copy) "
        "UIEventListener.Get(copy).on_click = function() clicked = index end end "
        "function OverallOnClickCall(view) pressed = view.name end "
        "UIScrollViewSystem.GlobalOpenReaponseClose = true "
        "template:GetComponent(UIWidget).height = 50");
    open("10000");
    lua("list:MoveTo(9000, true)");
    const auto clicked = [&](Vector2 at) {
        // Settles first, so that a window just moved is taken in, and then forgets the last click,
        // so "nil" means that this tap hit no cell.
        settle(), lua("clicked = nil"), tap(at);
        return lua("clicked");
    };
    // With the window at 100 the view reaches from 250 down to -50. 240 is 10 below its top and
    // hits cell 9000; -45 is 295 below and hits the sixth, 9005; -55 is outside.
    EXPECT_EQ(clicked({200, 240}), "9000");
    EXPECT_EQ(lua("pressed"), "UIScrollView");
    EXPECT_EQ(clicked({200, -45}), "9005");
    EXPECT_EQ(clicked({200, -55}), "nil");
    window->transform().set_local_position({-300, -100, 0});
    // The view's top is now at 50, so -10 is 60 below it, on the second cell.
    EXPECT_EQ(clicked({-300, -10}), "9001");
    EXPECT_EQ(clicked({200, 240}), "nil");
}

TEST_F(FilmedList, IsSharpAndTouchedInAWindowThatPopsUp) {
    lua("function on_fill(index, copy) "
        "UIEventListener.Get(copy).on_click = function() clicked = index end end "
        "template:GetComponent(UIWidget).height = 50");
    // Opens once at no size at all and once at a tenth.
    for (const float first : {0.0f, 0.1f}) {
        window->transform().set_local_scale(Vector3(first));
        open();
        for (float scale = first; scale < 1; scale += 0.2f) {
            window->transform().set_local_scale(Vector3(scale));
            frame();
        }
        window->transform().set_local_scale(Vector3(1));
        settle();
        // As high as the view at full scale; a picture still sized for the small window would be
        // blurred.
        EXPECT_EQ(picture().mainTexture()->height(), 300);
        // The top is at 150, so 25 is 125 below it, in the middle of cell 2.
        tap({0, 25});
        EXPECT_EQ(lua("clicked"), "2");
        drag_slowly({0, -140}, {0, 60});
        // The finger goes 200, which is also the edge of a cell, so docking changes nothing.
        EXPECT_EQ(scrolled(), 200) << "under the finger";
        lua("Engine.SceneObject.DestroyNow(list.object)");
        expose("template", &add<UIWidget>()->object());
    }
}

TEST_F(FilmedList, ComesWithTheCameraThatShowsIt) {
    // The list is made and runs 100 frames with the camera's object off. Once that is back, it
    // must still build its stage and fill its first cell.
    camera->object().set_active(false);
    open();
    camera->object().set_active(true);
    settle();
    ASSERT_TRUE(part("clipWidget"));
    EXPECT_TRUE(part("0"));
}

TEST_F(FilmedList, BeginsWhereItWasSentBeforeItShowed) {
    install_sample();
    // The orders arrive while the window has no size. The first fill must already be of the right
    // cell, not of cell 0 with a jump after it. In the last case the end follows the later count:
    // 30 * 50 - 300 = 1200, which is cell 24.
    const struct {
        const char *orders, *heard;
        double at;
    } cases[] = {
        {"", "+0@", 0},
        {"list:MoveTo(4)", "stop +4@", 200},
        {"list:MoveTo(9) list:MoveToMin()", "stop +0@", 0},
        {"list:MoveToMax() list:ResetCellNum(30)", "stop +24@", 1200},
    };
    for (const auto& [orders, first_heard, at] : cases) {
        window->transform().set_local_scale(Vector3(0));
        expose("template", &add<UIWidget>()->object());
        lua(std::string("list = system(20) list:ResetCellNum(20) "
                        "list:OpenBorderTransparent(0.1, 0, 0, 0) ") +
            orders);
        frame();
        window->transform().set_local_scale(Vector3(1));
        frame();
        EXPECT_THAT(heard(), StartsWith(first_heard)) << orders;
        EXPECT_EQ(scrolled(), at) << orders;
        // The soft border was also ordered before the picture showed, and must not be lost.
        EXPECT_EQ(picture().shader()->name(), "Unlit/CameraRenderAlphaBlend");
        lua("Engine.SceneObject.DestroyNow(list.object)");
    }
}

TEST_F(FilmedList, StaysAsItIsWhileTheUisCameraIsOff) {
    open();
    // A `Ref` turns false when its object is destroyed, so this tells whether the same stage has
    // survived.
    const Ref<SceneObject> stage = part("clipWidget");
    camera->set_enabled(false);
    settle();
    EXPECT_TRUE(stage);
    EXPECT_EQ(heard(), "");
}

TEST_F(FilmedList, IsSeenAndTouchedUnderASecondRoot) {
    draw(320, 320);
    make_ranking_row();
    UIPanel* const second = WDGTTools::CreateUI(false, 9);
    second->transform().set_local_position({500, 0, 0});
    // Keeps the window's local place, so it goes along to the second root, 500 to the side.
    window->transform().set_parent(&second->transform(), false);
    for (const char* object : {"window", "template"}) {
        lua(std::string("WDGTTools.SetLayer(") + object + ", 9)");
    }
    // Keeps the earlier function in a local before replacing the global, so rows are still
    // coloured; through the global it would call itself.
    lua("template:GetComponent(UIWidget).height = 50 "
        "local fill = on_fill function on_fill(index, copy, ...) fill(index, copy, ...) "
        "UIEventListener.Get(copy).on_click = function() clicked = index end end");
    open("100, vertical, 'Bar|UITexture:Rank|UILabel'");
    // Cell 0 reaches from 150 down to 100, so 125 is its middle, and -80 is on the bar but beside
    // the number.
    EXPECT_EQ(pixel(-80, 125).b, 204);
    tap({0, 75});
    EXPECT_EQ(lua("clicked"), "1");
}

TEST_F(FilmedList, OpensInTheFrameThatItsRootWasMadeIn) {
    // Root, camera and list are made before a frame has run, so the list cannot count on the root
    // having been updated.
    lua(R"(
        local top, eye = Engine.SceneObject.New("top"), Engine.SceneObject.New("eye")
        top:AddComponent(UIRoot)
        eye.transform:SetParent(top.transform, false)
        eye:AddComponent(Engine.Camera).orthographic = true
        eye:GetComponent(Engine.Camera).orthographicSize = 1
        eye:AddComponent(UICamera)
        window.transform:SetParent(top.transform, false))");
    open();
    ASSERT_TRUE(part("0"));
    EXPECT_EQ(picture().mainTexture()->height(), 300);
}

TEST_F(FilmedList, SizesItsPictureForTheScreen) {
    open();
    const Texture* shown = picture().mainTexture();
    EXPECT_EQ(Vector2(shown->width(), shown->height()), Vector2(300, 300));
    EXPECT_EQ(shown->filter(), engine::FilterMode::kPoint);
    // The view is 200 wide in a square picture of 300, so it shows the middle: 50 / 300 is left
    // out on each side and 200 / 300 is used.
    EXPECT_NEAR(picture().uvRect().x, 1 / 6.0, 1e-4);
    EXPECT_NEAR(picture().uvRect().width, 2 / 3.0, 1e-4);
    EXPECT_EQ(lua("list.transform.localPosition.z"), "-5800");

    lua("list:MoveTo(40, true) UICamera.onScreenResize = function() resized = true end");
    frame();
    // 2160 pixels for 720 units make three to a unit, but the picture only doubles, to 600. It is
    // therefore stretched, and needs the smoother filter.
    root->root()->maximumHeight = 720;
    engine::Screen::set_size(3840, 2160);
    frames(3);
    // Fetched again, as the picture may have a new texture after the change.
    shown = picture().mainTexture();
    EXPECT_EQ(Vector2(shown->width(), shown->height()), Vector2(600, 600));
    EXPECT_EQ(shown->filter(), engine::FilterMode::kBilinear);
    // The script's own handler for a new size must still be called, beside the list's.
    EXPECT_EQ(lua("list:GetFirstCellIndex(), list.transform.localPosition.z, resized"),
              "40, -5800, true");
    EXPECT_EQ(logged("AdaptAllScrollView due to screen size changed."), 1);
}

TEST_F(FilmedList, KeepsItsFirstCellWhenItChangesItsAxis) {
    open();
    lua("list:MoveTo(40, true)");
    settle();
    lua("list.movement = horizontal");
    settle();
    EXPECT_EQ(lua("list:GetFirstCellIndex()"), "40");
}

TEST_F(FilmedList, AdaptsWhenItIsShownAgain) {
    open();
    window->object().set_active(false);
    // The size changes while the window is hidden, so the list has to find out when it is shown
    // again.
    engine::Screen::set_size(1000, 600);
    frame();
    window->object().set_active(true);
    settle();
    // A drag of 200 must scroll by 200; a scale left over from the old screen would give another
    // distance.
    drag_slowly({0, -140}, {0, 60});
    EXPECT_EQ(scrolled(), 200);
}

TEST_F(FilmedList, DrawsNoneOfItsCellsAtRest) {
    draw(320, 320);
    make_ranking_row();
    lua("list = system(100, vertical, 'Bar|UITexture:Rank|UILabel') list.justFrameCount = 0");
    frames(2), lua("list:UpdateAll()"), frames(4);
    int drawn = 0;
    for (auto* bar : window->object().components_in_children<UITexture>()) {
        // Counts at the bars themselves, so drawing the finished picture in the window does not
        // count.
        if (bar->name() == "Bar") bar->set_onRender([&](Material*) { ++drawn; });
    }
    // Returns whether a cell was drawn in the five frames after the script, then checks that two
    // more frames draw none. An empty script asks whether the list is at rest.
    const auto cells_drawn_by = [&](const std::string& script) {
        lua(script), frames(5);
        const bool any = std::exchange(drawn, 0) > 0;
        frames(2);
        EXPECT_EQ(drawn, 0) << "after " << script;
        return any;
    };
    // Lets the fresh callbacks and the opening run out; its answer is not used.
    cells_drawn_by("");
    EXPECT_FALSE(cells_drawn_by(""));
    EXPECT_EQ(pixel(-80, 125).b, 204);
    EXPECT_TRUE(cells_drawn_by("list:MoveTo(1, true)"));
    // Cell 1 is now on top, whose blue is low and half clear.
    EXPECT_LT(pixel(-80, 125).b, 100);
    // Changes a copy behind the list's back, which must be filmed as well.
    EXPECT_TRUE(cells_drawn_by("list.transform:Find('1/Bar').object:SetActive(false)"));
    EXPECT_FALSE(filming());

    // The size is the one it had, and still the camera has to film again.
    Util::SetScreenResolution(320, 320);
    frames(5);
    EXPECT_TRUE(filming());
}

TEST_F(FilmedList, FadesOnceWithItsWindowAndIsThereWhenThatShows) {
    draw(320, 320);
    make_ranking_row();
    window->set_panelAlpha(0);
    open("3, vertical, 'Bar|UITexture:Rank|UILabel'");
    // The frame runs before the pixel is read.
    const auto blue = [this] { return frame(), int(pixel(-80, 125).b); };
    const int without = blue();
    window->set_panelAlpha(1);
    const int full = blue();
    EXPECT_EQ(full, 204);
    window->set_alpha(0.5f);
    // The window's alpha must count once. Over black, half of 204 is 102; taken both on the stage
    // and in the picture it would be 51.
    EXPECT_NEAR(blue(), (full + without) / 2, 2);
}

TEST_F(FilmedList, KeepsFilmingWhileACellHoldsMoreThanWidgets) {
    make_ranking_row();
    open("100, vertical, 'Bar|UITexture:Rank|UILabel'");
    ASSERT_FALSE(filming());
    SceneObject* const effect = WDGTTools::AddChild(part("1/Bar"));
    // A mesh is no widget, so while it is active the camera has to stay on, even with nothing else
    // going on.
    effect->add_component<engine::MeshRenderer>()->set_shared_material(new_material());
    UIDepthHelper::Begin(*effect, false);
    frames(10);
    EXPECT_TRUE(filming());
    effect->set_active(false);
    frames(10);
    EXPECT_FALSE(filming());
}

TEST_F(FilmedList, AllocatesNothingAtRest) {
    // Without a counter the check would prove nothing.
    if (!allocations_are_counted()) GTEST_SKIP();
    make_ranking_row();
    open("100, vertical, 'Bar|UITexture:Rank|UILabel'");
    EXPECT_EQ(allocations_of([&] { frames(5); }), 0);
}

TEST_F(FilmedList, ShowsARankingOnItsLastRow) {
    draw(240, 320);
    make_ranking_row();
    // The view is 280 high, so the end is at 500000 - 280 = 499720, or 9994.4 cells: the top row
    // is cut to 30 of its 50, and the last one is whole. The function in between swaps the
    // arguments, as the list passes the copy first.
    lua("list = UIScrollViewSystem.Create(window, Vector2(200, 280), Vector2(200, 50), 10000, "
        "vertical, template, function(copy, index, ...) on_fill(index, copy, ...) end, "
        "'Bar|UITexture:Rank|UILabel', 1, true) list:MoveToMax()");
    frames(6);
    EXPECT_FALSE(filming());
    EXPECT_TRUE(shows("ranking", "ui_lists/pictures"));

    // A square with round corners of radius 18. `beyond` is the way out of a box that reaches 14
    // from the centre: at the middle of an edge it is 17.5, which gives an alpha of 0.5; in a
    // corner it is about 24.7, which gives 0.
    const Ref<Texture> mask = texture(64, [](int x, int y) {
        const Vector2 beyond = glm::max(glm::abs(Vector2(x, y) - 31.5f) - 14.0f, 0.0f);
        return std::clamp(18 - glm::length(beyond), 0.0f, 1.0f);
    });
    expose("mask", mask.get());
    lua("list:SetMaskTexture(mask) list:OpenBorderTransparent(0.4, 0, 0, 0)");
    frames(6);
    EXPECT_TRUE(shows("ranking_masked", "ui_lists/pictures"));

    draw(300, 400);
    frames(6);
    EXPECT_TRUE(shows("ranking_resized", "ui_lists/pictures"));

    lua("Engine.SceneObject.Destroy(list.object)");
    frames(2);
    // The list owns the mask it was given and destroys it along with itself, so a mask must not be
    // shared with anything that outlives the list.
    EXPECT_FALSE(mask);
    EXPECT_THAT(errors(), IsEmpty());
}

using ListInTheGame = ClientTest;

// Built on `ClientTest`, so no `ListStepper` is there and the game itself must step the list.
TEST_F(ListInTheGame, IsSteppedAndSeenWithoutHelp) {
    draw_off_screen(320, 180);
    start_game();
    frames_until([] { return !UILoadPanel::is_open(); });
    lua("Veilcast.Instance:cleanup()");  // the way in from the loading screen covers everything
    expose("white", FilmedList::texture(2, [](int, int) { return 1.0f; }));
    lua(R"(
        local root = UIRoot.ActiveMainRoot.object
        local row = UITexture.Create(root)
        row.mainTexture = white
        local bar = UITexture.Create(row.object)
        bar.mainTexture, bar.depth = white, 1
        list = UIScrollViewSystem.Create(root, Vector2(400, 300), Vector2(400, 100), 10000, 1,
            row.object, function(copy, index, bar) bar.color = Color(index % 2, 1, 0, 1) end,
            "Sprite|UITexture", 1, false)
        list.object:GetComponent(UIPanel).depth = 700000 -- above the opening's covers
    )");
    // Three rows of 100 fill the view, so 9997 is the last place it can go to. 9996 then checks a
    // step back by one.
    for (const int first : {0, 9997, 9996}) {
        lua("list:MoveTo(" + std::to_string(first) + ")");
        frames(6);
        const Color32 middle = UiTest::pixel(0, 0);
        // The middle of the screen shows the second row in view, `first + 1`. For 9997 that is
        // cell 9998, which is even and has no red; for 0 and 9996 it is odd and has full red.
        EXPECT_EQ(Vector3(middle.r, middle.g, middle.b), Vector3((first + 1) % 2 * 255, 255, 0));
    }
}

}  // namespace
}  // namespace client
