// The developer's corner.

#include "diag/stats/stat_helper.h"
#include "engine/application/device.h"
#include "tests/sample_screens/screens.h"

namespace client {
namespace {

using testing::Contains;
using testing::HasSubstr;
using testing::Not;

constexpr Vector2 kConfirm{480, -324};  // of the error window

class Workshop : public Screens {
protected:
    void choose(const char* view) {
        open("Workshop");
        tap(view);
    }

    // On a button of the overlay, in pixels from the top left.
    void press(Vector2 pixel) {
        const Vector2 middle = Vector2(engine::Screen::width(), engine::Screen::height()) / 2.0f;
        tap(Vector2(pixel.x - middle.x, middle.y - pixel.y) * 1600.0f / (2 * middle.x));
    }
};

// A view has the upper left corner, and the bar can still be used.
TEST_F(Workshop, ShowsOneViewAtATime) {
    const StatHelper& stats = StatHelper::Instance();
    choose("Overlay");
    EXPECT_TRUE(stats.showDebugUI);
    press({100, 30});
    photograph("workshop_overlay");
    choose("Graph");
    EXPECT_FALSE(stats.showDebugUI);
    EXPECT_TRUE(stats.GetShowFPSPanel());
    frames(40, 0.3);
    photograph("workshop_graph");
    choose("Overdraw");
    EXPECT_FALSE(stats.GetShowFPSPanel());
    photograph("workshop_overdraw");
    choose("Mip colours");
    press({100, 60});
    photograph("workshop_mips");
    press({100, 60});
    const Vector2 lowered = place_of("Sky");
    choose("Mip colours");
    EXPECT_GT(place_of("Sky").y, lowered.y + 500) << "with no view, the bar is back";
    photograph("workshop_sheet");
}

TEST_F(Workshop, AFailingScriptPopsUp) {
    open("Workshop");
    tap("Run a script that fails");
    const std::string what = "attempt to index field 'shards'";
    EXPECT_THAT(errors(), testing::ElementsAre(HasSubstr(what)));
    frames(10, 0.125);
    EXPECT_THAT(texts(), Contains(HasSubstr(what)));
    photograph("workshop_error");
    forget_log();
    tap(kConfirm);
    EXPECT_FALSE(StatHelper::NeedShowErrorWindow());
    tap("Close");
    EXPECT_THAT(texts(), Not(Contains("Run a script that fails"))) << "the error window has gone";
}

}  // namespace
}  // namespace client
