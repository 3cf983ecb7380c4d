// The developer's corner.

#include "diag/stats/stat_helper.h"
#include "tests/sample_screens/screens.h"

namespace client {
namespace {

using testing::Contains;
using testing::HasSubstr;
using testing::Not;

constexpr Vector2 kConfirm{480, -324};  // of the error window

class Workshop : public Screens {
protected:
    // Starts from Settings at each call, since a test may choose several views in a row.
    void choose(const char* view) {
        open("Settings");
        open("Workshop");
        tap(view);
    }
};

TEST_F(Workshop, ShowsOneViewAtATime) {
    const StatHelper& stats = StatHelper::Instance();
    // Kept from before the first view, because the last check wants the bar back at exactly this
    // height.
    const float top = place_of("Settings").y;
    choose("Overlay");
    EXPECT_TRUE(stats.showDebugUI);
    EXPECT_LT(place_of("Settings").y, top - 500) << "the overlay has the place of the bar";
    choose("Graph");
    EXPECT_FALSE(stats.showDebugUI);
    EXPECT_TRUE(stats.GetShowFPSPanel());
    // A second tap on the view that is showing turns it off.
    choose("Graph");
    EXPECT_FALSE(stats.GetShowFPSPanel());
    EXPECT_EQ(place_of("Settings").y, top);
}

TEST_F(Workshop, AFailingScriptPopsUp) {
    open("Settings");
    open("Workshop");
    tap("Run a script that fails");
    const std::string what = "attempt to index field 'shards'";
    EXPECT_THAT(errors(), testing::ElementsAre(HasSubstr(what)));
    // Ten steps of 0.125 give the window 1.25 in all to come up.
    frames(10, 0.125);
    EXPECT_THAT(texts(), Contains(HasSubstr(what)));
    forget_log();
    tap(kConfirm);
    EXPECT_FALSE(StatHelper::NeedShowErrorWindow());
    // If the button text is gone afterwards, this tap reached the settings and was not caught by
    // an error window still on top.
    tap("Close");
    EXPECT_THAT(texts(), Not(Contains("Run a script that fails"))) << "the error window has gone";
}

}  // namespace
}  // namespace client
