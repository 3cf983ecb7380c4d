// What a small package lacks comes while the game is played: through the real writer, studio and
// client, with the sample's own script for it.
#include <gmock/gmock.h>

#include <filesystem>
#include <fstream>

#include "tests/support/process.h"
#include "tests/support/source_path.h"
#include "tools/game_writer/game_writer.h"
#include "tools/sample_studio/sample_releases.h"

namespace {

namespace fs = std::filesystem;

// The test program lies one folder below the build folder, from which the game and the sample's
// parts are found.
const fs::path kBuild = Process::own_folder().parent_path();
// One bundle that the court needs and one that nobody here asks for, so the second can only come
// with the rest.
const std::string kStone = "/assetbundle/android/map/court/court_stone.kessab";
const std::string kGuest = "/assetbundle/android/model/characters/guest_coat.kessab";

// Goes straight to the court.
constexpr const char* kMain = R"(
local arrivals = require "game/arrivals"
local in_court
function start() CommonConst.initLayers() end
function OnCreateUiManager()
    local terrain = TerrainHelper.Instance
    arrivals.fetch("court", function(is_here)
        VLog.Log("fetched: {0}", is_here)
        if not is_here then return Engine.Application.Quit() end
        terrain:PreLoadScene("court", function()
            terrain:ChangeScene(function()
                VLog.Log("in the {0}", Scenes.Scene.name)
                in_court = true
            end, nil, nil, Vector3.zero)
        end)
    end)
end
function update(seconds)
    arrivals.update(seconds)
    if in_court and ZDevice.GetInstance():GetResLevel() == 40 then Engine.Application.Quit() end
end
function OnNetRecv() end
)";

// Sets up a small package of release 1 that lacks the files for later, and a full release 2 to
// fetch them from. Each play uses the same home, so a later one goes on with what an earlier one
// has downloaded.
class Arrivals : public testing::Test {
protected:
    Arrivals() {
        std::string pattern = testing::TempDir() + "arrivalsXXXXXX";
        folder = mkdtemp(pattern.data());
        fs::create_directories(folder / "game/scripts");
        std::ofstream(folder / "game/scripts/main.lua") << kMain;
        // Later sources win, so the folder with the test's own main.lua must stand last to replace
        // the sample's.
        const fs::path sources[] = {source_path("sample"), kBuild / "sample/figures",
                                    kBuild / "sample/island", folder / "game"};
        const tools::GameFiles game = tools::make_game(sources, kBuild / "tests/kept").files;
        tools::install_game(game, 1, folder / "package", tools::files_for_later(game, sources));
        tools::install_game(game, 2, folder / "newest");
    }
    ~Arrivals() override { fs::remove_all(folder); }

    // To the first of these lines, and then to the end.
    void play(const service::Studio& studio, const std::string& line) const {
        // The number of frames is only a bound: the script quits by itself when the fetch fails or
        // when the rest is there.
        Process game({kBuild / "src/game", "--package=" + (folder / "package").string(),
                      "--home=" + (folder / "home").string(), "--headless=1", "--width=64",
                      "--height=36", "--frames=3000"},
                     {"STUDIO_URL=" + studio.http.url()});
        EXPECT_TRUE(game.comes_to(line));
        while (game.line()) continue;
        // Being cut short by a crash or an error after the awaited line would show here.
        EXPECT_EQ(game.end(), 0);
    }

    fs::path folder;
};

TEST_F(Arrivals, AMapComesWhenItIsEnteredAndTheRestBehindIt) {
    service::Studio studio;
    tools::release_sample(studio, folder / "package", folder / "newest", 2);
    // Without its leading slash, as a path that starts with one would replace the folder in front
    // of it.
    EXPECT_FALSE(fs::exists(folder / "package" / kStone.substr(1)));

    // First, the studio can't give it.
    for (const std::string server : {"/res/", "/backup/"}) {
        studio.http.answer(server + kStone, {.status = 404});
    }
    play(studio, "fetched: False");

    // The same home now gets the real content, so an earlier failure mustn't be remembered for
    // good.
    studio.http.answer(studio.at(kStone), {.body = studio.files[kStone].content});
    play(studio, "in the court");
    // The script quits only when the resource level is 40, so by then the guest's bundle has been
    // fetched, and just once.
    EXPECT_EQ(studio.requests(kGuest), 1u);

    // Now it has all, and so hears of changes to that too.
    studio.release(3, {{kGuest, studio.files[kGuest].content + '\n'}});
    // One more byte makes it a changed file. The total of 2 is the first download and this one.
    play(studio, "in the court");
    EXPECT_EQ(studio.requests(kGuest), 2u);
}

}  // namespace
