// The sample goes on, or ends in order: however somebody fidgets with it, whenever it is closed,
// and whichever of its files is broken. For longer plays, and for others: `--fidget=10`.
#include <gmock/gmock.h>

#include <filesystem>

#include "tests/support/process.h"

namespace {

namespace fs = std::filesystem;
using testing::HasSubstr;
using testing::Not;

// Plays the built sample in a process of its own, with a new home for each test. The tests judge
// it from outside, by its output and its exit code.
class Lasts : public testing::Test {
protected:
    Lasts() {
        std::string pattern = testing::TempDir() + "lastsXXXXXX";
        folder = mkdtemp(pattern.data());
    }
    ~Lasts() override { fs::remove_all(folder); }

    Process play(const fs::path& package, std::vector<std::string> options,
                 const std::string& studio = "") const {
        // The program has to be the first word, so the common part goes in front of the test's own
        // options.
        options.insert(options.begin(), {build / "src/game", "--package=" + package.string(),
                                         "--home=" + (folder / "home").string(), "--draw=0"});
        return Process(options, {"STUDIO_URL=" + studio});
    }

    // Reads until the output ends, so it doesn't return while the game goes on writing. Call it
    // before asking for the exit code.
    static std::string rest_of(Process& game) {
        std::string output;
        while (const auto line = game.line()) output += *line + '\n';
        return output;
    }

    const fs::path build = Process::own_folder().parent_path();
    // Made from build, so it must be declared after it.
    const fs::path whole = build / "sample/whole";
    fs::path folder;
};

TEST_F(Lasts, WhateverIsTapped) {
    const fs::path package = build / "sample/package";
    // The studio's first line is its address. Reading it also makes the game wait until the studio
    // has one to give.
    Process studio({build / "tools/sample_studio", package, build / "sample/newest"});
    Process game = play(package, {"--fidget=1"}, studio.line().value());
    const std::string output = rest_of(game);
    EXPECT_EQ(game.end(), 0) << output;
    EXPECT_THAT(output, HasSubstr("Goodbye"));
}

// While it starts. Above, it is closed as it plays.
TEST_F(Lasts, WheneverItIsClosed) {
    // Close together at first, where each frame may do another step of the start, then further
    // apart.
    for (const int frame : {1, 2, 3, 4, 30, 300}) {
        SCOPED_TRACE(frame);
        Process game = play(whole, {"--update=0", "--frames=" + std::to_string(frame)});
        EXPECT_THAT(rest_of(game), Not(HasSubstr("(Error)")));
        EXPECT_EQ(game.end(), 0);
    }
}

TEST_F(Lasts, WhicheverBundleIsBroken) {
    const std::string goes_on = "The last second has passed";
    const std::string asks = "loading screen: This place can't be loaded.";
    // A lost font or piece of music mustn't stop the game, while a lost screen or map must lead to
    // a question for the player.
    const struct {
        std::string bundle;
        bool missing;  // else it is cut in half
        std::string then;
    } faults[] = {
        {"gui/Font/semibold_sdf", true, goes_on},
        {"sound/music/island", false, goes_on},
        {"gui/UI/hud", true, asks},
        {"map/island/island_land", false, asks},
    };
    const fs::path package = folder / "package";
    fs::copy(whole, package, fs::copy_options::recursive);
    for (const auto& fault : faults) {
        SCOPED_TRACE(fault.bundle);
        const std::string name = "assetbundle/android/" + fault.bundle + ".kessab";
        // The cast is needed because remove gives a bool and resize_file nothing, and both
        // branches must have one type.
        fault.missing ? void(fs::remove(package / name))
                      : fs::resize_file(package / name, fs::file_size(package / name) / 2);
        Process game = play(package, {"--update=0", "--last-second=0.1"});
        // The two faults are reported in different words, with the name at the end of one and at
        // the start of the other.
        const std::string error = fault.missing ? "内容: " + name : name + "\": damaged archive";
        EXPECT_TRUE(game.comes_to(error));
        EXPECT_TRUE(game.comes_to(fault.then));
        // A game that asks the player would wait for an answer that nobody gives.
        game.kill();
        // Puts the whole file back, so that each round has a single fault.
        fs::copy_file(whole / name, package / name, fs::copy_options::overwrite_existing);
    }
}

}  // namespace
