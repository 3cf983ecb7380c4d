/*
 * Builds a scroll view over a grid of items and drives it with fingers, wheel, bars and scripts,
 * then compares its place with worked distances. A press on an item reaches the view through the
 * item's UIDragScrollView; after the lift, momentum and springs carry on over further frames, so
 * tests settle before they check where it rests. Moving on through the items takes the view to
 * negative x or positive y.
 */
#include "tests/support/player.h"
#include "ui/toolkit/controls/bars/ui_scroll_bar.h"
#include "ui/toolkit/controls/layout/ui_grid.h"
#include "ui/toolkit/controls/motion/spring_panel.h"
#include "ui/toolkit/controls/scrolling/ui_center_on_child.h"
#include "ui/toolkit/controls/scrolling/ui_drag_scroll_view.h"
#include "ui/toolkit/controls/scrolling/ui_scroll_view.h"
#include "ui/toolkit/controls/scrolling/ui_wrap_content.h"
#include "ui/toolkit/input/ui_camera.h"

namespace client {
namespace {

using namespace testing;
using Movement = UIScrollView::Movement;

class ScrollViews : public PlayerTest {
public:
    // A window of 300 x 300 onto items of 100 x 100, the first of which is in its middle.
    void build(Movement movement, int count = 10) {
        if (view) engine::destroy_now(&view->object());
        view = add<UIScrollView>();
        view->movement = movement;
        view->panel()->set_clipping(UIPanel::Clipping::SoftClip);
        view->panel()->SetRect(0, 0, 300, 300);
        content = add<UIGrid>(view.get());
        content->cellWidth = content->cellHeight = 100;
        if (movement == Movement::Vertical) content->arrangement = UIGrid::Arrangement::Vertical;
        items.clear();
        for (int i = 0; i < count; ++i) {
            items.push_back(&add<UIWidget>(content)->object());
            WDGTTools::AddWidgetCollider(items.back());
            items.back()->add_component<UIDragScrollView>();
        }
        frames(2);
    }

    // Presses in the middle and moves by so much, after the way that makes it a drag.
    void pull(Vector2 way, int steps = 1) {
        // The first 50 units only start the drag, so what follows counts from there: pull({80, 0})
        // presses at 0, moves to 50 and ends at 130.
        const Vector2 start = glm::normalize(way) * 50.0f;
        press({0, 0});
        move(start);
        for (int i = 1; i <= steps; ++i) move(held = start + way * (float(i) / float(steps)));
    }
    void let_go() { frames(2, 1), lift(held); }  // without a fling
    void settle() { frames(12, 0.25); }

    AssertionResult at(Vector2 expected, float within = 0.1f) {
        const Vector2 place = view->transform().local_position();
        // The view scrolls by moving its transform while the clip offset runs the other way, so
        // their sum, the window, has to stay at zero.
        const Vector2 window = place + view->panel()->clipOffset();
        if (glm::distance(place, expected) <= within && glm::length(window) < 0.02f) {
            return AssertionSuccess();
        }
        return AssertionFailure() << place.x << ", " << place.y << "; window at " << window.x
                                  << ", " << window.y;
    }

    UIScrollBar* add_bar() {
        auto* const bar = add<UIScrollBar>(nullptr, {300, 0});
        bar->set_fillDirection(UIScrollBar::FillDirection::TopToBottom);
        bar->set_value(0);
        bar->set_foregroundWidget(add<UIWidget>(bar));
        WDGTTools::AddWidgetCollider(&bar->foregroundWidget()->object());
        frame();
        view->verticalScrollBar = bar;
        // Turning the view off and on makes it take up a bar that was assigned after its start.
        view->set_enabled(false);
        view->set_enabled(true);
        view->ResetPosition();
        return bar;
    }

    // Turns false once the view is destroyed, which tests rely on; content and items below are
    // plain pointers that hold until the next build.
    Ref<UIScrollView> view;
    UIGrid* content = nullptr;
    std::vector<SceneObject*> items;
    Vector2 held{0};
};

TEST_F(ScrollViews, FollowTheFingerAlongTheirAxes) {
    const std::pair<Movement, Vector2> cases[]{{Movement::Horizontal, {-120, 0}},
                                               {Movement::Vertical, {0, 60}},
                                               {Movement::Unrestricted, {-120, 60}},
                                               {Movement::Custom, {-60, 0}}};
    for (const auto& [movement, expected] : cases) {
        build(movement);
        view->customMovement = {0.5f, 0};
        // With the emulation a drag beyond the end moves at half speed, and the starting place is
        // already beyond it, so the full distances need it off.
        view->iOSDragEmulation = false;
        pull({-120, 60}, 30);
        EXPECT_TRUE(view->isDragging());
        EXPECT_TRUE(at(expected));
        let_go();
    }
}

TEST_F(ScrollViews, ComeBackFromBeyondTheirEnd) {
    build(Movement::Horizontal);  // 100 beyond it already
    pull({80, 0});
    EXPECT_TRUE(at({40, 0}));
    let_go();
    frame(0.125);
    // After the halved pull of 80 the view is at 40, 140 away from its end at -100. The spring
    // keeps 99.2% of the way each millisecond, leaving about 51 after 125.
    EXPECT_TRUE(at({-100 + 140 * std::pow(0.992f, 125), 0}, 0.5f));
    settle();
    EXPECT_TRUE(at({-100, 0}, 0));

    view->dragEffect = DragEffect::None;
    pull({80, 0});
    lift(held);
    EXPECT_TRUE(at({-100, 0}));
    EXPECT_EQ(view->currentMomentum(), Vector3(0));
}

TEST_F(ScrollViews, CoastAndTellScriptsOfIt) {
    build(Movement::Horizontal, 30);
    expose("view", view.get());
    // Each callback in the loop adds its mark unless that was the last one, so repeated calls
    // shrink to one mark. The expected string reads: press, drag, start, drag, finish, release,
    // momentum, stop.
    lua(R"(told = ''
        for name, mark in pairs{onDragStarted = '(', onDragFinished = ')', onDragCallback = 'd',
                                onMomentumMove = 'm', onStoppedMoving = '.'} do
            view[name] = function() if told:sub(-1) ~= mark then told = told .. mark end end
        end
        view.onPressCallback = function(down) told = told .. (down and 'v' or '^') end
        view:ResetPosition())");
    EXPECT_TRUE(at({-100, 0}));
    pull({-100, 0});
    lift(held);
    settle();
    EXPECT_EQ(lua("told"), "vd(d)^m.");
    // The push, damped for the one frame that it was still held, and then to its end.
    const float coasted = 100 * 0.35f * 0.67f * std::pow(0.991f, 16) * 0.06f / -std::log(0.991f);
    // Dividing by the negative logarithm sums the shrinking steps, about 111 times the first: 100
    // * 0.35 * 0.67 * 0.865 * 0.06 * 111 gives about 135, so the view ends near -335.
    EXPECT_TRUE(at({-200 - coasted, 0}, 1));
}

TEST_F(ScrollViews, GoAboutAsFarAsASwipeOfOneFrame) {
    for (const bool ends_later : {false, true}) {
        build(Movement::Vertical, 50);
        view->iOSDragEmulation = false;
        // One pass lifts without a move before it, so the lift alone has to carry the way. Either
        // pass must get past 100, where the list begins, without running on beyond 200.
        press({0, 0});
        if (ends_later) move({0, 100});
        lift({0, 100}), settle();
        EXPECT_THAT(view->transform().local_position().y, AllOf(Gt(100), Lt(200))) << ends_later;
    }
}

TEST_F(ScrollViews, ComeBackWhenTheFingerHoldsNothingOfThem) {
    // Four ways to take the finger's hold away: item hidden, view disabled, view hidden, item
    // destroyed. After each the drag has to be over and the view back within its bounds.
    const std::function<void()> ends[]{
        [&] { items[0]->set_active(false), lift(held); },
        [&] { view->set_enabled(false), lift(held), view->set_enabled(true); },
        [&] { view->object().set_active(false), lift(held), view->object().set_active(true); },
        [&] { engine::destroy_now(items[0]); }};
    for (const auto& end : ends) {
        build(Movement::Vertical, 50);
        pull({0, -60});
        view->object().set_active(false), view->object().set_active(true);  // only a refresh
        EXPECT_TRUE(view->isDragging());
        end(), settle();
        EXPECT_FALSE(view->isDragging());
        EXPECT_FALSE(view->RestrictWithinBounds(true));
    }
}

TEST_F(ScrollViews, AreHeldByAScriptUntilItLetsGoOrAFingerTakesOver) {
    build(Movement::Vertical, 50);
    std::vector<bool> told;
    view->onPressCallback = [&](bool down) { told.push_back(down); };
    UICamera::onClick = [&](SceneObject*) { view->Press(!view->isPressed()); };
    const auto holds = [&](bool on) { return [&, on] { view->Press(on); }; };
    const auto clicks = [&] { tap({600, 0}); };
    const auto hides = [&] {
        view->object().set_active(false), view->Press(false), view->object().set_active(true);
    };
    const std::pair<std::function<void()>, std::function<void()>> presses[]{
        {holds(true), holds(false)}, {clicks, clicks}, {holds(true), hides}};
    for (const auto& [begin, end] : presses) {
        told.clear();
        begin(), settle();
        EXPECT_TRUE(view->isPressed());
        end(), settle();
        EXPECT_THAT(told, ElementsAre(true, false));
    }

    view->Press(true), frame();
    // Once a finger is down the press belongs to it, so the script's release does nothing and the
    // lift ends it.
    press({0, 0}), view->Press(false), frame();
    EXPECT_TRUE(view->isPressed());
    move({0, 60}), lift({0, 60}), settle();
    EXPECT_FALSE(view->isPressed());
    told.clear(), view->Press(false), settle();
    EXPECT_THAT(told, IsEmpty());
}

TEST_F(ScrollViews, LeaveContentThatFits) {
    build(Movement::Horizontal, 2);
    view->disableDragIfFits = true;
    pull({-80, 0});
    EXPECT_TRUE(at({0, 0}));
    let_go();

    build(Movement::Horizontal, 3);  // until it comes to fit under the finger
    view->disableDragIfFits = true;
    pull({-10, 0});
    // Two items fit the window, so the view would refuse a new drag now; the one under way must
    // still end with the lift.
    items[2]->set_active(false);
    let_go();
    EXPECT_FALSE(view->isDragging());
}

TEST_F(ScrollViews, TurnWithTheWheelAndStop) {
    build(Movement::Vertical, 30);
    view->SetDragAmount(0, 0.5f, false);
    // Thirty items are 3000 long and 300 show, so half of the 2700 left is 1350, counted from the
    // start at 100.
    EXPECT_TRUE(at({0, 1450}));
    int stops = 0;
    view->onStoppedMoving = [&] { ++stops; };
    frame();
    point({0, 10});
    view->Scroll(5);
    wheel(-0.1f);
    frames(100);
    EXPECT_THAT(view->transform().local_position().y, AllOf(Gt(1455), Lt(1480)));
    EXPECT_EQ(stops, 1);
}

TEST_F(ScrollViews, KeepInStepWithTheirBar) {
    build(Movement::Vertical);
    UIScrollBar* const bar = add_bar();
    EXPECT_TRUE(at({0, 100}));
    EXPECT_FLOAT_EQ(bar->value(), 0);
    EXPECT_FLOAT_EQ(bar->barSize(), 0.3f);
    view->MoveRelative({0, 175, 0});
    EXPECT_FLOAT_EQ(bar->value(), 0.25f);

    frame();
    press({300, 10});
    move({300, -300});
    EXPECT_TRUE(at({0, 800}));
    view->panel()->SetRect(0, 0, 300, 500);
    // A window of 500 ends 100 earlier than one of 300, so the place moves from 800 to 700 at
    // once, without a frame between.
    EXPECT_TRUE(at({0, 700}));
    EXPECT_FLOAT_EQ(bar->barSize(), 0.5f);
}

TEST_F(ScrollViews, ShowTheirBarWhileDragged) {
    build(Movement::Vertical);
    UIScrollBar* const bar = add_bar();
    view->showScrollBars = UIScrollView::ShowCondition::WhenDragging;
    frame(0.25);
    // The bar fades out at 3 per second, 1 - 3 * 0.25, and below comes back at 6 per second over
    // two frames of the drag.
    EXPECT_FLOAT_EQ(bar->alpha(), 0.25f);
    frame(0.25);
    pull({0, 20});
    EXPECT_FLOAT_EQ(bar->alpha(), 2 * 6 * kFrameTime);
}

TEST_F(ScrollViews, TakeTheirBoundsFromAListAndJump) {
    build(Movement::Horizontal, 1);
    view->simpleBounds = [](Vector3& min, Vector3& max) { min = {-900, 0, 0}, max = {100, 0, 0}; };
    EXPECT_TRUE(view->RestrictWithinBounds(true));
    // The bounds come from the callback instead of the item: their right edge, 100, meets the
    // window's edge at 150 when the view is at 50.
    EXPECT_TRUE(at({50, 0}));

    SpringPanel* const spring = view->object().add_component<SpringPanel>();
    spring->offset = {5, 0, 0};
    bool told = false;
    spring->onFinished = [&] { told = SpringPanel::current.get() == spring; };
    SpringPanel::Begin(&view->object(), {400, 0, 0}, 10000);
    frame();
    EXPECT_TRUE(told && !spring->enabled());
    EXPECT_TRUE(at({405, 0}, 0));

    // So far out that the last steps are too small for a float.
    SpringPanel::Begin(&view->object(), {3e6f, 0, 0}, 8);
    // Near three million a float moves in steps of 0.25, so the spring has to notice the end even
    // when its place no longer changes.
    frames(300);
    EXPECT_FALSE(spring->enabled());
}

TEST_F(ScrollViews, SurviveCallbacksThatDestroyThem) {
    scripts();
    forget_log();
    for (const char* name : {"view.onDragStarted", "view.onDragFinished", "view.onDragCallback",
                             "view.onPressCallback", "view.onMomentumMove", "view.onStoppedMoving",
                             "panel.onClipMove", "center.onCenter", "center.onFinished"}) {
        build(Movement::Horizontal);
        expose("view", view.get());
        expose("panel", view->panel());
        expose("center", content->object().add_component<UICenterOnChild>());
        expose("doomed", &view->object());
        frame();
        // Each pass puts the destroying function in one callback, so the view vanishes in the
        // middle of its own work. That view turns false also proves that the callback ran.
        lua(name + std::string(" = function() WDGTTools.DestroyImmediate(doomed) end"));
        drag({0, 0}, {-200, 0});
        settle();
        EXPECT_FALSE(view) << name;
    }
    EXPECT_THAT(errors(), IsEmpty());
}

TEST_F(ScrollViews, CenterOnTheNearestOrTheNextPage) {
    build(Movement::Horizontal, 3);
    content->cellWidth = 400;
    content->Reposition();
    auto* const center = content->object().add_component<UICenterOnChild>();
    center->nextPageThreshold = 100;
    frame();
    // Pages lie 400 apart and 100 is enough to turn one. A pull of 30 goes back to the same page,
    // one back from the first stays there, and 800 skips to the page nearest to where it ends.
    const std::pair<float, int> drags[]{{100, 0}, {-30, 0}, {-100, 1},
                                        {30, 1},  {100, 0}, {-800, 2}};
    for (const auto& [way, item] : drags) {
        pull({way, 0}, 8);
        let_go();
        settle();
        EXPECT_EQ(center->centeredObject(), items[item]) << way;
        EXPECT_TRUE(at({-400 * item, 0}));
    }

    center->nextPageThreshold = 0;
    // Without a threshold the page is chosen by where the momentum would lead; backwards from the
    // third page, that is the second. Momentum is kept in world space, so the local vector is
    // converted.
    view->set_currentMomentum(view->transform().vector_to_world({150, 0, 0}));
    center->Recenter();
    EXPECT_EQ(center->centeredObject(), items[1]);

    add<UICenterOnChild>();
    frame();
    EXPECT_EQ(logged("UICenterOnChild requires UIScrollView on a parent object"), 1);
}

TEST_F(ScrollViews, TurnAPageWithEachQuickSwipe) {
    build(Movement::Horizontal, 6);
    content->cellWidth = 400;
    content->Reposition();
    for (SceneObject* const item : items) {
        item->component<UIWidget>()->SetDimensions(400, 100);
        WDGTTools::AddWidgetCollider(item);
    }
    auto* const center = content->object().add_component<UICenterOnChild>();
    center->nextPageThreshold = 30;
    frame();
    for (const int page : {1, 2, 3, 4}) {
        // No settling between swipes: each later one starts while the view is still on its way,
        // and counts from the page last chosen, not from the nearest.
        pull({-40, 0}, 4), lift(held);
        EXPECT_EQ(center->centeredObject(), items[page]);
    }
    settle();
    for (const int page : {3, 2, 1}) {
        pull({40, 0}, 4), lift(held);
        EXPECT_EQ(center->centeredObject(), items[page]);
    }
    settle();
    view->object().set_active(false), view->object().set_active(true);
    EXPECT_EQ(center->centeredObject(), items[1]);
}

TEST_F(ScrollViews, TurnPagesUpAndDownAndArriveAfterATap) {
    build(Movement::Vertical, 3);
    content->cellHeight = 400;
    content->Reposition();
    auto* const center = content->object().add_component<UICenterOnChild>();
    center->nextPageThreshold = 30;
    frame();
    const std::pair<float, int> swipes[]{{-40, 0}, {40, 1}, {40, 2}, {40, 2}, {-40, 1}};
    for (const auto& [way, page] : swipes) {
        pull({0, way}, 4), lift(held), settle();
        EXPECT_EQ(center->centeredObject(), items[page]) << way;
        EXPECT_TRUE(at({0, 400 * page}));
    }

    center->CenterOn(&items[2]->transform());
    frames(3), tap({0, 0}), settle();
    // Either page may win after a tap on the way, but the view has to stand exactly on the one
    // that is named.
    EXPECT_TRUE(at({0, 400 * (center->centeredObject() == items[2] ? 2 : 1)}));

    press({600, 0}), move({600, 100});  // opens the window that it is in
    UICamera::onDragEnd = [this](SceneObject*) {
        view->object().set_active(false), view->object().set_active(true);
    };
    SceneObject* const page = center->centeredObject();
    lift({600, 100});
    EXPECT_EQ(center->centeredObject(), page);
}

TEST_F(ScrollViews, GoOnToTheirPageWhenTheyShow) {
    build(Movement::Horizontal, 6);
    content->cellWidth = 400;
    content->Reposition();
    auto* const center = content->object().add_component<UICenterOnChild>();
    const auto choose = [&](int page) { center->CenterOn(&items[page]->transform()); };
    const auto show = [&](bool on) { view->object().set_active(on); };
    choose(2), settle();
    EXPECT_TRUE(at({-800, 0}));
    choose(5), frames(3), show(false), frame(), show(true), settle();
    EXPECT_TRUE(at({-2000, 0}));
    pull({100, 0}, 4), show(false), lift(held), choose(1), show(true), settle();
    EXPECT_TRUE(at({-400, 0}));
    // The chosen page is gone when the view returns, so it settles on page 1, which it had barely
    // left.
    choose(4), frame(), show(false), items[4]->set_active(false), show(true), settle();
    EXPECT_TRUE(at({-400, 0}));
    view->panel()->set_baseClipRegion({0, 0, 600, 400});  // the first page lies out of bounds
    choose(0), settle();
    // A press without a drag must bring the view back to its page, not to its bounds.
    press({0, 0}), lift({0, 0}), settle();
    EXPECT_TRUE(at({0, 0}));
    press({0, 0}), show(false), lift({0, 0}), show(true), settle();
    EXPECT_TRUE(at({0, 0}));
    press({0, 0}), show(false), lift({0, 0}), choose(2), show(true), settle();
    EXPECT_TRUE(at({-800, 0}));
}

TEST_F(ScrollViews, OpenAtTheirPageThoughLayoutAndBarWereAddedLater) {
    for (const bool endless : {false, true}) {
        build(Movement::Horizontal, 0);
        SceneObject* const pages = WDGTTools::AddChild(&view->object());
        auto* const center = pages->add_component<UICenterOnChild>();
        for (int i = 0; i < 6; ++i) items.push_back(WDGTTools::AddChild(pages));
        if (endless) {
            pages->add_component<UIWrapContent>()->itemSize = 400;
        } else {
            pages->add_component<UIGrid>()->cellWidth = 400;
        }
        view->horizontalScrollBar = add<UIScrollBar>();
        view->set_enabled(false), view->set_enabled(true);
        int arrivals = 0;
        center->onFinished = [&] { ++arrivals; };
        // Asked for before a frame has passed since the pages were added; the view has to end
        // where the layout puts the third page, at -2 * 400, and arrive once.
        center->CenterOn(&items[2]->transform()), settle();
        EXPECT_TRUE(at({-800, 0})) << endless;
        EXPECT_EQ(arrivals, 1);
    }
}

TEST_F(ScrollViews, StopAtAPageAlsoWhereNothingEndsThem) {
    const std::pair<bool, float> cases[]{{true, 0}, {true, 100}, {false, 0}};
    for (const auto& [endless, threshold] : cases) {
        build(Movement::Horizontal, 5);
        content->cellWidth = 400;
        content->Reposition();
        if (endless) content->object().add_component<UIWrapContent>()->itemSize = 400;
        auto* const center = content->object().add_component<UICenterOnChild>();
        center->nextPageThreshold = threshold;
        center->springStrength = 30;  // it arrives before the fling has ended
        frame();
        std::vector<SceneObject*> told;
        center->onCenter = [&](SceneObject* page) { told.push_back(page); };
        pull({-250, 0}, 4), lift(held), settle();
        // Recycling can move a page elsewhere, so its current place, not its index, says where the
        // view should be.
        const Vector2 page = center->centeredObject()->transform().local_position();
        EXPECT_TRUE(at(-page)) << endless << ", " << threshold;
        EXPECT_EQ(std::ranges::adjacent_find(told), told.end());  // of each once
    }
}

TEST_F(ScrollViews, StayOnTheLastPageOfThoseThatAreRecycled) {
    build(Movement::Horizontal, 3);
    auto* const wrap = content->object().add_component<UIWrapContent>();
    wrap->itemSize = 400;
    wrap->maxIndex = 2;
    auto* const center = content->object().add_component<UICenterOnChild>();
    center->nextPageThreshold = 100;
    frame();
    // maxIndex stops the recycling after the third page, so further swipes stay at -800 instead of
    // bringing the first page round again.
    for (const int page : {1, 2, 2, 2}) {
        pull({-150, 0}, 8), let_go(), settle();
        EXPECT_TRUE(at({-400 * page, 0}));
    }
    pull({150, 0}, 8), let_go(), settle();
    EXPECT_TRUE(at({-400, 0}));
}

TEST_F(ScrollViews, CenterWhatIsClicked) {
    build(Movement::Horizontal);
    items[1]->add_component<UICenterOnClick>();
    tap({100, 20});
    settle();
    EXPECT_TRUE(at({-100, 0}));
}

TEST_F(ScrollViews, RecycleItemsWithinTheirRange) {
    build(Movement::Vertical, 5);
    auto* const wrap = content->object().add_component<UIWrapContent>();
    expose("wrap", wrap);
    // Items further down have lower indices, so the range is opened with a negative minimum. The
    // callback calls wrapping and sorting again from within, which must not recurse without end;
    // place + 1 fits Lua's tables, which count from 1.
    lua(R"(shown = {} wrap.minIndex = -10
        wrap.onInitializeItem = function(_, place, index)
            shown[place + 1] = index
            wrap:WrapContent()
            wrap:SortAlphabetically()
        end)");
    frame();
    EXPECT_EQ(lua("unpack(shown)"), "0, -1, -2, -3, -4");
    EXPECT_FALSE(items[3]->active());
    for (int i = 0; i < 12; ++i) view->MoveRelative({0, 50, 0});
    // After 600 units index -6 is in the middle and the five items cover -4 to -8: item 0 went
    // down by five places, item 4 stayed.
    EXPECT_EQ(lua("unpack(shown)"), "-5, -6, -7, -8, -4");
    EXPECT_FALSE(view->restrictWithinPanel);

    view->set_currentMomentum(view->transform().vector_to_world({0, 100, 0}));
    frames(200);
    EXPECT_EQ(lua("unpack(shown)"), "-10, -6, -7, -8, -9");
    // The fling ends where the lower edge of index -10, at -1050, meets the window's at -150.
    EXPECT_TRUE(at({0, 900}));

    // With a size of 0 there is no index to divide out; each item gets 0.
    lua("wrap.itemSize = 0 wrap.minIndex = 0 wrap:SortAlphabetically() wrap:WrapContent()");
    EXPECT_EQ(lua("unpack(shown)"), "0, 0, 0, 0, 0");
}

}  // namespace
}  // namespace client
