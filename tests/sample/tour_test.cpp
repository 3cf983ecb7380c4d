// The tour plays the whole sample by itself, here without drawing; `.ci/run` draws it too. From the
// second round on it meets low memory, pauses, other shapes of the screen and updates, and all that
// has shown in the first has to show again.
#include <gtest/gtest.h>

#include <filesystem>

#include "tests/support/process.h"

namespace {

namespace fs = std::filesystem;

TEST(Tour, ReachesEveryStopInEachRound) {
    const fs::path build = Process::own_folder().parent_path();
    const fs::path game = build / "sample";
    std::string home = testing::TempDir() + "tourXXXXXX";
    mkdtemp(home.data());
    Process studio({build / "tools/sample_studio", game / "package", game / "newest"});
    Process tour({build / "src/game", "--home=" + home, "--draw=0", "--tour=2"},
                 {"STUDIO_URL=" + studio.line().value()});
    std::string lines;
    while (const auto line = tour.line()) lines += *line + '\n';
    EXPECT_EQ(tour.end(), 0) << lines;
    fs::remove_all(home);
}

}  // namespace
