// The sample game from its start to its end, as a player has it: the real program on a package and
// a home of its own, with the studio's services on this machine.
#include <gmock/gmock.h>

#include <filesystem>
#include <fstream>

#include "tests/support/in_order.h"
#include "tests/support/picture.h"
#include "tests/support/process.h"
#include "tests/support/source_path.h"
#include "tools/files.h"
#include "tools/game_writer/game_writer.h"
#include "tools/sample_studio/sample_releases.h"

namespace {

namespace fs = std::filesystem;

const fs::path kBuild = Process::own_folder().parent_path();
const fs::path kGame = kBuild / "sample";

class SampleTest : public testing::Test {
protected:
    SampleTest() {
        std::string pattern = testing::TempDir() + "sampleXXXXXX";
        home = mkdtemp(pattern.data());
    }
    ~SampleTest() override { fs::remove_all(home); }

    std::vector<std::string> game(std::vector<std::string> options = {}) const {
        std::vector<std::string> words{kBuild / "src/game", "--home=" + home, "--headless=1",
                                       "--width=480", "--height=270"};
        words.insert(words.end(), options.begin(), options.end());
        return words;
    }

    // Plays until all that there is has been shown, and gives what was logged.
    std::vector<std::string> play(const std::string& studio, std::string option = "--update=1") {
        Process run(game({"--last-second=2", "--screenshot=" + picture(), std::move(option)}),
                    {"STUDIO_URL=" + studio});
        std::vector<std::string> lines;
        while (auto line = run.line()) lines.push_back(std::move(*line));
        EXPECT_EQ(run.end(), 0) << testing::PrintToString(lines);
        return lines;
    }

    std::string picture() const { return home + "/last.png"; }

    std::string home;
};

bool has(const std::vector<std::string>& lines, const std::string& text) {
    return first_missing(lines, {text}).empty();
}

TEST_F(SampleTest, UpdatesAndPlaysAndRemembers) {
    Process studio({kBuild / "tools/sample_studio", kGame / "package", kGame / "newest"});
    const std::string url = studio.line().value();

    const auto first = play(url);
    EXPECT_EQ(first_missing(
                  first, {"supportInstancing = True, supportTextureFormatASTC = True",
                          "[KeyPath] Normal Process", "[keypath] zClientProxy_Init_end",
                          "[keypath] First Time Enter Game. origin_version[1] origin_level[1]",
                          "[KeyPath] MobileConfigCallBack nCode: 200", "Enter State: FileDownload",
                          "Enter State: UpdateFinish", "[keypath] zClientProxy_Reload_begin",
                          "[keypath] zClientProxy_Reload_end",
                          "KeyPath: AllShaderLoadManagerEx LoadIndependentShaderComplete",
                          "[keypath] zClientProxy startLua", "This is visit 1", "It is autumn",
                          "[keypath] zClientProxy_OnQuitGame_begin", "Goodbye",
                          "[keypath] zClientProxy_OnQuitGame_end"}),
              "");
    // The bar may be full before the last files have reached the disk.
    EXPECT_EQ(first_missing(first, {"Loading Process 100% Finish!", "zClientProxy_Reload_begin"}),
              "");
    EXPECT_TRUE(has(first, "News: the island has changed its colours"));
    EXPECT_TRUE(has(first, "The server says: welcome, visitor 1"));
    EXPECT_TRUE(engine::looks_like(engine::read_file(picture()), "autumn", "sample"));

    const auto second = play(url);
    EXPECT_TRUE(has(second, "This is visit 2"));
    EXPECT_TRUE(has(second, "It is autumn"));
    EXPECT_FALSE(has(second, "Enter State: FileDownload"));
}

// Whoever works on the game sees each change at the next start, without a new home.
TEST_F(SampleTest, UpdatesToWhatWasChangedSince) {
    const auto play_newest = [this](const fs::path& newest) {
        Process studio({kBuild / "tools/sample_studio", kGame / "package", newest});
        return play(studio.line().value());
    };
    EXPECT_TRUE(has(play_newest(kGame / "newest"), "It is autumn"));

    const fs::path sample = source_path("sample"), change = fs::path(home) / "change";
    std::string season = tools::read_file(sample / "scripts/game/season.lua");
    season.replace(season.find("\"spring\""), 8, "\"winter\"");
    fs::create_directories(change / "scripts/game");
    std::ofstream(change / "scripts/game/season.lua") << season;
    const fs::path sources[] = {sample, kGame / "figures", kGame / "island", change};
    tools::install_game(tools::make_game(sources, kBuild / "tests/kept").files, 2,
                        change / "newest");
    EXPECT_TRUE(has(play_newest(change / "newest"), "It is winter"));
    // The autumn's leaves were only in the release before.
    const std::string plants = "assetbundle/android/map/island/island_plants.kessab";
    EXPECT_EQ(tools::read_file(fs::path(home) / plants),
              tools::read_file(kGame / "package" / plants));
}

TEST_F(SampleTest, PlaysWithoutAnyService) {
    const auto lines = play("http://127.0.0.1:1", "--update=0");
    EXPECT_TRUE(has(lines, "[KeyPath] Skip MobileConfig"));
    EXPECT_TRUE(has(lines, "It is spring"));
    EXPECT_TRUE(engine::looks_like(engine::read_file(picture()), "spring", "sample"));
}

TEST_F(SampleTest, SaysThatThereIsNoNetwork) {
    std::vector<std::string> alone{"unshare", "--user", "--net"};  // without any interface
    auto words = alone;
    words.push_back("true");
    if (Process(words).end() != 0) GTEST_SKIP() << "this machine can't play one without a network";
    for (const std::string& word : game()) alone.push_back(word);
    Process run(alone, {"STUDIO_URL=http://studio.example"});
    EXPECT_TRUE(run.comes_to("error(60)"));
}

// What can go wrong at the first start, and what the player then reads. The next start has no fault
// and plays.
TEST_F(SampleTest, SaysWhatIsWrongAndWorksLater) {
    const service::ClosedPort nobody;
    service::Studio studio;
    const auto release = [&studio](int version) {
        tools::release_sample(studio, kGame / "package", kGame / "newest", version);
    };
    struct Fault {
        std::string name, shown;
        std::function<std::string()> make;  // where the studio is then
    };
    const Fault faults[] = {
        {"no service", "The server can't be reached", [&] { return nobody.url(); }},
        {"other content than was announced", "The server is being updated",
         [&] {
             for (const std::string server : {"/res/", "/backup/"}) {
                 studio.http.answer(server + "/assetbundle/android/map/island/island_land.kessab",
                                    {.body = "other"});
             }
             return studio.http.url();
         }},
        {"damaged scripts", "Entering the game",
         [&] {
             studio.release(2, {{"/scriptspak/android/game.pak", "damaged"}});
             return studio.http.url();
         }},
    };
    for (const Fault& fault : faults) {
        SCOPED_TRACE(fault.name);
        fs::remove_all(home);
        fs::create_directories(home);
        release(2);
        const std::string url = fault.make();
        // Time flies, so that nobody has to wait for the client to give up.
        Process run(game({"--frame-time=0.1", "--frames=3000"}), {"STUDIO_URL=" + url});
        EXPECT_TRUE(run.comes_to("loading screen: " + fault.shown));
        run.kill();
        run.end();  // on a busy machine it keeps its home a little longer

        release(3);
        EXPECT_TRUE(has(play(studio.http.url()), "It is autumn"));
    }
}

}  // namespace
