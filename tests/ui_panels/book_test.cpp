/*
 * Drives a book of five pages by touch and mouse, and checks which spread it lands on, what it
 * draws and which page takes presses. The fixture fills the page templates and counts the calls of
 * `pageNumChanged`; the tests let two frames pass before they touch anything. The side of the
 * spine, x = 0, on which the finger is let go decides whether the page falls back or goes over.
 * `CurrentLPageNum` is the left page of the spread, so it moves in steps of two.
 */
#include "engine/physics/collider.h"
#include "tests/ui_panels/plain_pictures_fixture.h"
#include "ui/framework/panels/ui_book.h"
#include "ui/toolkit/controls/relays/ui_event_trigger.h"

namespace client {
namespace {

using testing::IsEmpty;

// Five pages of 120 x 150, with the foot of the spine at (0, -90).
class Book : public PlainPicturesTest {
public:
    Book() {
        draw(320, 260);
        book = add<UIBook>(nullptr, {0, -40});
        book->pageWidth = -120;
        book->pageHeight = 150;
        book->defaultBackGround = plain({0.95f, 0.9f, 0.78f, 1});
        const Color inks[] = {{.8f, .2f, .2f, 1},
                              {.2f, .6f, .3f, 1},
                              {.2f, .4f, .8f, 1},
                              {.9f, .6f, .1f, 1},
                              {.5f, .2f, .6f, 1}};
        for (const Color& ink : inks) {
            auto* const page = add<UIPanel>();
            page->set_name("Leaf");
            add_patch(page, {0, 45}, {90, 24}, ink);
            for (int y = 15; y > -70; y -= 20) add_patch(page, {0, y}, {90, 5}, ink);
            // At x = 500 the collider lies far off its page, out of the way of the drags;
            // `takes_presses` reads only whether it is enabled.
            WDGTTools::AddWidgetCollider(&add<UIWidget>(page, {500, 0})->object());
            page->object().set_active(false);
            book->pagesTemplate.push_back({page, {}});
        }
        book->pagesTemplate[2].customBG = plain({0.8f, 0.86f, 0.95f, 1});
        book->pageNumChanged = [this] { ++changes; };
    }
    UIBook* book;
    int changes = 0;

    void turn(float from, float to) {
        drag({from, -60}, {to, -60});
        frames(30);
    }
    bool takes_presses(int page) const {
        return book->GetPagePanel(page)
            ->object()
            .component_in_children<engine::Collider>()
            ->enabled();
    }
};

TEST_F(Book, FoldsBetweenTheCornerAndTheFinger) {
    frames(2);
    press({110, -80});
    move({-10, -20});
    frames(12);
    EXPECT_TRUE(shows("book_turning"));
    EXPECT_FALSE(takes_presses(0));

    // No frame of the landing shows anything but the new spread.
    lift({-10, -20});
    while (book->autoTurning()) frame();
    // `frame()` runs after the checks, so the first round looks at the very frame in which the
    // turn ended.
    for (int i = 0; i < 4; ++i, frame()) {
        EXPECT_EQ(pixel(-60, 30), (Color32{51, 102, 204, 255})) << i;
        EXPECT_EQ(pixel(60, 30).g, 153) << i;
        // Between the ink's edge at -105 and the page's at -120. 0.95 * 255 gives 242, the blue of
        // page 2's own background; the default's 0.78 would give 199.
        EXPECT_EQ(pixel(-112, 30).b, 242) << i;
    }
    EXPECT_EQ(book->CurrentLPageNum, 2);
    EXPECT_TRUE(takes_presses(2));
    EXPECT_THAT(errors(), IsEmpty());
}

TEST_F(Book, TurnsOnlyWhenLetGoOnTheOtherSideAndNeverBeyondItsEnds) {
    book->startPageNum = 3;
    frames(2);
    // Five pages leave the last spread without a right side, which an empty page fills.
    EXPECT_EQ(book->GetPagePanel(5)->name(), "EmptyPage_pageNum5");
    EXPECT_EQ(book->GetCurrentPagePanel(std::string_view("RIGHT"))->name(), "Leaf_pageNum3");
    const struct {
        float from, to;
        // The count is 1 although the first row's page falls back, so the opening has been
        // counted. The repeated rows push beyond the last and the first spread, where neither
        // number may change.
        int page, changes;
    } turns[] = {{100, 20, 2, 1},  {100, -20, 4, 2}, {100, -20, 4, 2},
                 {-100, 20, 2, 3}, {-100, 20, 0, 4}, {-100, 20, 0, 4}};
    for (const auto& step : turns) {
        turn(step.from, step.to);
        EXPECT_EQ(std::pair(book->CurrentLPageNum, changes), std::pair(step.page, step.changes));
        EXPECT_TRUE(takes_presses(step.page));
    }
    EXPECT_FALSE(book->GetPagePanel(6));
    EXPECT_FALSE(book->GetCurrentPagePanel(std::string_view("up")));
    EXPECT_EQ(errors().size(), 2);
}

TEST_F(Book, FollowsTheMouseAndBearsACornerHeldInItsOwnPlace) {
    book->defaultBackGround = nullptr;
    frames(2);
    // 20 beyond the page's edge and level with its foot. A fold worked out from no distance at all
    // would divide by zero, hence the check for a finite position.
    point({140, -90});
    mouse(true);
    frames(3);
    ASSERT_TRUE(book->manualTurning());
    EXPECT_TRUE(std::isfinite(book->GetPagePanel(2)->transform().position().x));
    point({-50, -60});
    mouse(false);
    frames(30);
    EXPECT_EQ(book->CurrentLPageNum, 2);  // although one of its backgrounds is never drawn
}

TEST_F(Book, ShowsOneSpreadAfterItWasHiddenInMidTurnAndLeavesOthersAlone) {
    auto* const other = add<UIBook>(nullptr, {0, 400});
    other->pagesTemplate = book->pagesTemplate;
    frames(2);
    // The first round hides the book while the finger still holds the page, which must fall back;
    // the second hides it after the release, and the turn must count as done.
    for (const auto& [from, to, page] : {std::tuple(100, 20, 0), std::tuple(100, -20, 2)}) {
        press({from, -60}), move({to, -60});
        if (page == 2) lift({to, -60});
        book->object().set_active(false), frame();
        lift({to, -60});
        book->object().set_active(true), frames(4);
        EXPECT_EQ(book->CurrentLPageNum, page);
        EXPECT_FALSE(book->autoTurning() || book->manualTurning());
        EXPECT_EQ(book->GetPagePanel(2 - page)->alpha(), 0);
    }
    EXPECT_EQ(other->CurrentLPageNum, 0);
}

TEST_F(Book, CanBeTakenDownInMidTurnAndBuiltAgain) {
    frames(2);
    const UIEventTrigger* const trigger = book->eventTrigger.get();
    // The book is taken down from inside its own callback, so the rest of that press runs on a
    // book without pages.
    book->manualTurningStart = [this] { book->Destroy(); };
    tap({100, -60});
    EXPECT_THAT(book->transform().children(), IsEmpty());
    EXPECT_THAT(trigger->onRelease, IsEmpty());
    EXPECT_GT(logged("are not initialized , please call Init()."), 0);

    // Otherwise the next turn would take the book down again.
    book->manualTurningStart = nullptr;
    book->Init();
    frame();
    EXPECT_EQ(book->object().component<engine::BoxCollider>()->size(), Vector3(640, 550, 0));
    turn(100, -20);
    EXPECT_EQ(book->CurrentLPageNum, 2);
}

}  // namespace
}  // namespace client
