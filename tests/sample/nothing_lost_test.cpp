// The real game when its disk, or the world around it, isn't as it should be.
#include <gmock/gmock.h>

#include <filesystem>
#include <fstream>

#include "tests/support/in_order.h"
#include "tests/support/process.h"
#include "tools/sample_studio/sample_releases.h"

namespace {

namespace fs = std::filesystem;
using Words = std::vector<std::string>;

constexpr const char* kAllSeconds = "0";  // has no last one

// A studio with release 2 runs inside the test, and the game runs as a process with its own home.
// Starts within a test share that home, so each finds what the one before left there, and the
// studio's count of requests tells what was downloaded again.
class NothingLost : public testing::Test {
protected:
    NothingLost() {
        std::string pattern = testing::TempDir() + "lostXXXXXX";
        home = mkdtemp(pattern.data());
        tools::release_sample(studio, build / "sample/package", build / "sample/newest", 2);
    }
    ~NothingLost() override { fs::remove_all(home); }

    // The given words come before the program, so a shell can prepare the limits and then run the
    // game. Options come last.
    Process start(const Words& options = {}, Words words = {}, const std::string& last = "0.1") {
        words.insert(words.end(),
                     {build / "src/game", "--home=" + home, "--draw=0", "--last-second=" + last});
        words.insert(words.end(), options.begin(), options.end());
        return Process(words, {"STUDIO_URL=" + studio.http.url()});
    }
    // Plays to the end. Gives the first of the lines that weren't logged, with all that was.
    static std::string missing(Process&& game, const Words& wanted) {
        Words lines;
        while (auto line = game.line()) lines.push_back(std::move(*line));
        EXPECT_EQ(game.end(), 0);
        const std::string first = first_missing(lines, wanted);
        // Empty when nothing was missing, which is what the tests compare with.
        return first.empty() ? "" : first + " in " + testing::PrintToString(lines);
    }

    const fs::path build = Process::own_folder().parent_path();
    std::string home;
    service::Studio studio;
};

TEST_F(NothingLost, ScriptsThatAreDamagedOnTheDiskComeAgain) {
    const std::string scripts = "/scriptspak/android/game.pak";
    EXPECT_EQ(missing(start(), {"It is autumn"}), "");
    // The file still exists but is empty, so its mere presence mustn't count as having it.
    fs::resize_file(home + scripts, 0);
    EXPECT_EQ(
        missing(start(), {scripts + " is damaged", "Enter State: FileDownload", "It is autumn"}),
        "");

    fs::resize_file(home + scripts, 0);
    // Without updates the damaged file can't be replaced, so the game falls back to the scripts of
    // its package, where it is spring.
    EXPECT_EQ(missing(start({"--update=0"}), {scripts + " is damaged", "It is spring"}), "");
    EXPECT_EQ(missing(start(), {"It is autumn"}), "");
    // One for the first start and one for each of the two repairs; the start without updates asks
    // for nothing. The map stays at one, as a repair fetches only what is damaged.
    EXPECT_EQ(studio.requests(scripts), 3u);
    EXPECT_EQ(studio.requests("/assetbundle/android/map/island/island_land.kessab"), 1u);
}

TEST_F(NothingLost, ShadersThatAreDamagedOnTheDiskComeAgainBeforeTheGameBegins) {
    const std::string shaders = "/assetbundle/android/shader/shaderEX.kessab";
    // A newer release brings the shader bundle into the home, so that there is a copy to damage.
    studio.release(3, {{shaders, studio.files[shaders].content + '\n'}});
    EXPECT_EQ(missing(start(), {"zClientProxy startLua"}), "");
    fs::resize_file(home + shaders, 1000);
    EXPECT_EQ(missing(start(), {shaders + " is damaged", "Enter State: FileDownload",
                                "zClientProxy startLua"}),
              "");
    // The first download and the repair.
    EXPECT_EQ(studio.requests(shaders), 2u);
}

TEST_F(NothingLost, APackageThatOpensButHasADamagedScriptComesAgain) {
    const std::string scripts = "/scriptspak/android/game.pak";
    EXPECT_EQ(missing(start(), {"It is autumn"}), "");

    // Zeros in its second half. The index stands first, so the package still opens.
    const auto size = fs::file_size(home + scripts);
    // Cutting and then growing back keeps the length, so comparing sizes can't reveal the damage.
    fs::resize_file(home + scripts, size / 2);
    fs::resize_file(home + scripts, size);
    // The damage only shows when the script is read, after the check at the start has passed. This
    // run therefore ends with an error, and the next one fetches the file again.
    Process damaged = start();
    EXPECT_TRUE(damaged.comes_to(scripts + " is damaged"));
    while (damaged.line()) continue;
    EXPECT_EQ(damaged.end(), 1);

    EXPECT_EQ(missing(start(), {"It is autumn"}), "");
    EXPECT_EQ(studio.requests(scripts), 2u);
}

TEST_F(NothingLost, ACurrentGameStartsOnAFullDisk) {
    EXPECT_EQ(missing(start(), {"This is visit 1", "It is autumn"}), "");
    // The limit keeps files from growing at all. Ignoring the signal turns that into a failed
    // write instead of a killed process, and exec hands both on to the game, whose path is $0 and
    // whose options are $@.
    const Words without_room{"/bin/sh", "-c", R"(trap "" XFSZ; ulimit -f 0; exec "$0" "$@")"};
    EXPECT_EQ(missing(start({}, without_room), {"This is visit 2", "It is autumn"}), "");
    // Still visit 2, as the run before couldn't save its count.
    EXPECT_EQ(missing(start(), {"This is visit 2", "It is autumn"}), "");
    EXPECT_EQ(studio.requests("/scriptspak/android/game.pak"), 1u);
}

TEST_F(NothingLost, AFullDiskIsToldToThePlayer) {
    const Words without_room{"/bin/sh", "-c", R"(trap "" XFSZ; ulimit -f 0; exec "$0" "$@")"};
    const std::string newer = "--package=" + (build / "sample/newest").string();
    // Once with the usual package, which needs downloads, and once with the newest, which already
    // has the content of release 2. Both must stop with the message and exit code 1.
    for (const Words& options : {Words(), Words{newer}}) {
        Process game = start(options, without_room);
        EXPECT_TRUE(game.comes_to("Enter State: UpdateError"));
        EXPECT_TRUE(game.comes_to("The game can't start"));
        while (game.line()) continue;
        EXPECT_EQ(game.end(), 1);
        // With room again the same home must work, so the failed attempt mustn't leave anything
        // behind that blocks it.
        if (options.empty()) EXPECT_EQ(missing(start(), {"It is autumn"}), "");
    }
}

TEST_F(NothingLost, ANewerApplicationTakesOverFromWhatWasDownloaded) {
    EXPECT_EQ(missing(start(), {"This is visit 1", "It is autumn"}), "");
    const std::string scripts = home + "/scriptspak/android/game.pak";
    EXPECT_TRUE(fs::exists(scripts));
    // From here on only the requests of the newer application count.
    studio.http.forget_requests();
    EXPECT_EQ(missing(start({"--package=" + (build / "sample/newest").string()}),
                      {"This is visit 2", "It is autumn"}),
              "");
    // The downloaded scripts would otherwise go on hiding those of the newer package.
    EXPECT_FALSE(fs::exists(scripts));
    EXPECT_EQ(studio.http.requests().size(), 1u) << "the question alone";
}

TEST_F(NothingLost, AHomeHasOneClient) {
    Process first = start({}, {}, kAllSeconds);
    // Waits until the first client has come up, so that the second surely meets it.
    ASSERT_TRUE(first.comes_to("zClientProxy_Init_end"));
    Process second = start();
    EXPECT_TRUE(second.comes_to("another client is running"));
    EXPECT_EQ(second.end(), 1);

    // Killed, so it has no chance to tidy up: its hold on the home must end with the process.
    // Waiting for its end keeps the next start from meeting it.
    first.kill();
    first.end();
    EXPECT_EQ(missing(start(), {"It is autumn"}), "");
}

// Files of that length are there, so their digests are taken: that would last for minutes.
TEST_F(NothingLost, QuitsSoonWhileItsThreadsAreAtWork) {
    // 2 to the 37th is 137438953472 bytes, or 128 GiB. Growing an empty file to that length writes
    // no data, but reading it all for a digest takes long.
    constexpr std::int64_t kHuge = std::int64_t{1} << 37;
    auto& list = studio.answer["diff_file_list"]["list"];
    list.clear();  // a busy machine wouldn't come to them in time
    fs::create_directories(home + "/misc");
    for (const std::string name : {"/misc/a", "/misc/b", "/misc/c"}) {
        std::ofstream(home + name).close();
        fs::resize_file(home + name, kHuge);
        // The size agrees with the file on the disk, so the length alone can't settle whether it
        // is current.
        list[name] = {{"md5", "0"}, {"version", 2}, {"size", kHuge}};
    }
    studio.tell();
    // They take no room, but the client doesn't know that.
    std::ofstream(home + "/host.json") << R"({"GetSDCardAvailaleSize": "1000000000000"})";
    Process game = start({"--frames=3000", "--host=" + home + "/host.json",
                          "--package=" + (build / "sample/whole").string()},
                         {}, kAllSeconds);
    // Both lines must come before the end is judged: first work is under way, then quitting
    // begins.
    ASSERT_TRUE(game.comes_to("Request Enqueue " + studio.http.url(studio.at("/misc/c"))));
    ASSERT_TRUE(game.comes_to("zClientProxy_OnQuitGame_begin"));
    // No line is wanted any more; what counts is that the output ends and the exit code is 0.
    EXPECT_EQ(missing(std::move(game), {}), "");
}

}  // namespace
