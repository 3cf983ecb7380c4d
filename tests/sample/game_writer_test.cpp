/*
 * Writes small games into temporary folders and checks how the game writer installs them, picks
 * files for later, merges sources and warns of what is missing. Sources are folders that hold
 * scripts, raw bundle parts or finished package files; make_game turns them into a map from path
 * to content, and install_game puts such a map on the disk. Each test removes its folder at the
 * end.
 */
#include "tools/game_writer/game_writer.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <fstream>

#include "tests/support/source_path.h"
#include "tools/files.h"

namespace tools {
namespace {

namespace fs = std::filesystem;

// The writer may delete what it finds in a package's place, so it must first recognise the folder
// as its own work. A second install replaces the first as a whole: the file that only release 1
// had is gone.
TEST(GameWriter, ReplacesOnlyAPackageThatItWrote) {
    std::string pattern = testing::TempDir() + "writerXXXXXX";
    const fs::path folder = mkdtemp(pattern.data()), package = folder / "package";
    const fs::path source = folder / "my_game";
    fs::create_directories(source / "scripts");
    std::ofstream(source / "scripts/main.lua") << "function start() end";

    install_game({{"/old", "old"}}, 1, package);
    install_game({{"/new", "new"}}, 2, package);
    EXPECT_EQ(installed_game(package), (GameFiles{{"/new", "new"}}));
    EXPECT_FALSE(fs::exists(package / "old"));

    // A single foreign file is enough to make the package one that can't be replaced.
    std::ofstream(package / "notes.txt") << "somebody's own";
    const auto before = read_folder(folder);
    // A source folder, a plain file, a folder with other things in it and the package with the
    // foreign file: each has to be refused.
    for (const fs::path& place : {source, source / "scripts/main.lua", folder, package}) {
        EXPECT_THROW(install_game({{"/new", "new"}}, 3, place), std::runtime_error) << place;
    }
    // Equal contents show that the refusal came before anything was deleted or written.
    EXPECT_EQ(read_folder(folder), before);
    fs::remove_all(folder);
}

// The list in later.json holds beginnings of paths. Here -1 stands for a list that is refused.
TEST(GameWriter, ASmallPackageHoldsWhatTheClientCantWaitFor) {
    std::string pattern = testing::TempDir() + "laterXXXXXX";
    const fs::path folder = mkdtemp(pattern.data()), sources[] = {folder};
    const std::string bundles = "/assetbundle/android/";
    const GameFiles game{{bundles + "map/town/town", ""},
                         {bundles + "map/town.kessab", ""},
                         {bundles + "shader/model.kessab", ""}};
    // "map/town/" fits map/town/town but not map/town.kessab, which has no slash there, and naming
    // it twice still gives one file. A beginning that fits nothing is refused, and so is the
    // shader folder, although a file fits it.
    for (const auto& [list, count] : {std::pair(R"(["map/town/", "map/town/"])", 1),
                                      {R"(["map/village/"])", -1},
                                      {R"(["shader/"])", -1}}) {
        std::ofstream(folder / "later.json") << list;
        // Keeps this value if the call throws, which tells a refusal from an empty result.
        int found = -1;
        try {
            found = int(files_for_later(game, sources).size());
        } catch (const std::runtime_error&) {
        }
        EXPECT_EQ(found, count) << list;
    }
    fs::remove_all(folder);
}

// The same three bundles exist as raw parts in one source and as finished files in the other.
// Whichever source comes last must supply all three, with nothing mixed in from the first.
TEST(GameWriter, LaterSourcesWinHoweverTheirBundlesAreMade) {
    std::string pattern = testing::TempDir() + "overXXXXXX";
    const fs::path folder = mkdtemp(pattern.data());
    const auto write = [](const fs::path& file, std::string_view content) {
        fs::create_directories(file.parent_path());
        write_file(file, content);
    };
    const fs::path written = folder / "written", finished = folder / "finished";
    write(written / "bundles/sound/bell/sound.json", R"({"seconds": 0.01})");
    write(written / "bundles/videos/intro/video.json", R"({"seconds": 0.1})");
    // A real picture, because raw parts are converted when the bundle is made; the finished files
    // are copied and may hold any text.
    const std::string picture = read_file(source_path("tests/sample/spring.png"));
    write(written / "bundles/videos/intro/a.png", picture);
    write(written / "bundles/gui/Dynamic/faces/dynamic.json", "{}");
    write(written / "bundles/gui/Dynamic/faces/a.png", picture);
    write(finished / "bundles/sound/bell/bell.ogg", "a bell");
    write(finished / "package/assetbundle/android/videos/intro.kessab", "a film");
    write(finished / "package/assetbundle/android/gui/Dynamic/faces/faces.kessab", "faces");
    const auto made = [](std::vector<fs::path> sources) {
        const MadeGame game = make_game(sources);
        // The text of the first lack is only looked up when the check fails, so an empty list is
        // never indexed.
        EXPECT_TRUE(game.lacks.empty()) << game.lacks[0].text;
        return std::tuple(game.files.at("/assetbundle/android/sound/bell.kessab"),
                          game.files.at("/assetbundle/android/videos/intro.kessab"),
                          game.files.at("/assetbundle/android/gui/Dynamic/faces/faces.kessab"));
    };
    // Being equal to the result of the last source alone means that the earlier one left no trace.
    EXPECT_EQ(made({written, finished}), made({finished}));
    EXPECT_EQ(made({finished, written}), made({written}));
    // Within a single source a finished file wins over the raw parts for the same bundle.
    write(written / "package/assetbundle/android/gui/Dynamic/faces/faces.kessab", "own faces");
    EXPECT_EQ(std::get<2>(made({written})), "own faces");
    fs::remove_all(folder);
}

// Encrypted addresses and the player's own machine give no warning. The third address merely
// begins like the local one but is a host elsewhere, so comparing beginnings wouldn't do.
TEST(GameWriter, WarnsOfServicesThatAnybodyCouldAnswerFor) {
    for (const auto& [address, warnings] : {std::pair("https://studio.example/config.php", 0),
                                            {"http://127.0.0.1:8080/", 0},
                                            {"http://127.0.0.1.studio.example/", 1},
                                            {"http://studio.example/config.php", 1}}) {
        const SourceFiles files{
            {"package/platform/platform.lua",
             std::string("PlatformTable = {common = {config_url2 = '") + address + "'}}"}};
        // So bare a game lacks other things too, so only the warnings about this setting are
        // counted.
        EXPECT_EQ(std::ranges::count_if(what_game_lacks(files),
                                        [](const Lack& lack) {
                                            return lack.text.find("config_url2 isn't https") !=
                                                   lack.text.npos;
                                        }),
                  warnings)
            << address;
    }
}

}  // namespace
}  // namespace tools
