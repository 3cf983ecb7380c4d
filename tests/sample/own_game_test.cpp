// A newcomer's game, a few files laid over the sample, through the real writer and the real client.
#include <gmock/gmock.h>

#include <filesystem>
#include <fstream>
#include <map>

#include "tests/support/process.h"
#include "tests/support/source_path.h"
#include "tools/files.h"
#include "tools/game_writer/game_writer.h"
#include "tools/picture_name.h"

namespace {

namespace fs = std::filesystem;
using testing::AllOf;
using testing::HasSubstr;
using testing::Not;
using Files = std::map<std::string, std::string>;

// The programs under test, "src/game" and the tools, and the folders of kept results are all
// reached from here, one level above the folder of this test's own program.
const fs::path kBuild = Process::own_folder().parent_path();
const fs::path kSource = source_path("");

// The `main.lua` that the manual begins with.
std::string smallest_game() {
    // The fence "```lua\n" is 7 characters long, so adding 7 to its position gives the first
    // character of the code. The manual has to contain such a fence, and the first one counts. The
    // newline before the closing fence stays in the result, so whatever a test appends begins on a
    // line of its own.
    const std::string manual = tools::read_file(kSource / "docs/scripting.md");
    const std::size_t begin = manual.find("```lua\n") + 7;
    return manual.substr(begin, manual.find("```", begin) - begin);
}

// Lua keeps the last definition of a global function, so appended to a script this replaces its
// `update`. The game then asks to quit at its first update.
const std::string kEndsAtOnce = "function update() Engine.Application.Quit() end\n";

// Gives each test a temporary folder with three parts: "my_game" for the sources, "package" for
// what is made of them, and "home" for what the client writes. `install` or the writer has to fill
// the package before `play` can show a game. The home lasts from one `play` to the next, until
// `sources` clears the folder.
class OwnGameTest : public testing::Test {
protected:
    struct Run {
        int result;
        std::string output;
    };

    OwnGameTest() {
        // `mkdtemp` overwrites the six X in place and returns a pointer into the same buffer. The
        // pattern therefore has to be a writable string, and `folder` takes its copy before the
        // pattern goes away.
        std::string pattern = testing::TempDir() + "ownXXXXXX";
        folder = mkdtemp(pattern.data());
    }
    ~OwnGameTest() override { fs::remove_all(folder); }

    // Reads the output until there are no more lines, and only then asks for the exit code. Every
    // line gets a newline, even the last, so a test can search for a text with "\n" behind it to
    // require that the line ends there.
    static Run run(std::vector<std::string> words, std::vector<std::string> settings = {}) {
        Process process(std::move(words), std::move(settings));
        std::string output;
        while (const auto line = process.line()) output += *line + "\n";
        return {process.end(), output};
    }

    // Writes the files as a source folder and returns its path. The keys are paths relative to
    // that folder, and they may differ in case alone, as "scripts/Main.lua" and "scripts/main.lua"
    // do, which takes a file system that tells them apart.
    fs::path sources(const Files& files) const {
        // This clears everything, including an installed package and the client's home. A test
        // that wants several plays to share a home must not call `sources` or `install` between
        // them.
        fs::remove_all(folder);
        for (const auto& [path, content] : files) {
            fs::create_directories((folder / "my_game" / path).parent_path());
            // The temporary stream is closed at the end of the statement, so the content is
            // written out before anything reads the file.
            std::ofstream(folder / "my_game" / path) << content;
        }
        return folder / "my_game";
    }

    // Without the writer's checks, so that the client meets what is wrong.
    void install(const Files& files, std::string_view without = "") const {
        // The order matters: the test's own files come after the sample, so they are laid over it.
        const fs::path layers[] = {kSource / "sample", sources(files)};
        tools::GameFiles game = tools::make_game(layers, kBuild / "tests/kept").files;
        // `without` is the beginning of a path inside the package: "/platform" drops all files
        // whose paths start so. Every path starts with the empty text, so without the first
        // condition the default would drop the whole game.
        std::erase_if(game, [&](const auto& file) {
            return !without.empty() && file.first.starts_with(without);
        });
        tools::install_game(game, 1, package());
    }

    // The option takes the place of the default and is not added to it: `play("--frame-time=0.5")`
    // runs without "--update=0". Settings are environment variables, written as "NAME=value".
    Run play(const std::string& option = "--update=0", std::vector<std::string> settings = {}) {
        return run({kBuild / "src/game", "--package=" + package().string(),
                    "--home=" + (folder / "home").string(), "--headless=1", "--width=64",
                    "--height=48", "--frames=20000", option},
                   std::move(settings));
    }

    std::string log_file() const {
        // The iterator throws if there is no home, so this may be called only after a run that
        // made one. The order of entries is unspecified. After a fresh `install` the home holds
        // the logs of one run, so that matters little.
        for (const auto& entry : fs::directory_iterator(folder / "home")) {
            if (entry.path().filename().string().starts_with("log_")) {
                return tools::read_file(entry.path());
            }
        }
        // Without a log the text is empty, and a search for a message in it then fails as an
        // ordinary expectation.
        return "";
    }

    fs::path package() const { return folder / "package"; }

    fs::path folder;
};

// Takes the way a newcomer takes, with the writer as a program of its own and its checks in force,
// where most other tests use `install`.
TEST_F(OwnGameTest, TheManualsGamePlaysWithSettingsAndAKeyOfItsOwn) {
    // The raw string hands both backslashes to Lua, which reads them as one. The value is thus "
    // misc\key.txt", with a space in front, and it is put together by an expression. It still has
    // to lead to "package/misc/key.txt" below, so searching the settings as plain text would not
    // find the file.
    const std::string settings = R"(
        ConfigTable = {lua_key_path = " misc\\key" .. ".txt", m_log_to_xcode_logcat = 1,
                       log_by_stream_write = 1, PrintModule = {out_to_file = 1}})";
    const fs::path own =
        sources({{"scripts/main.lua", smallest_game() + kEndsAtOnce},
                 {"package/platform/platform.lua", "PlatformTable = {common = {}}"},
                 {"package/scriptspak/engineconfig.lua", settings},
                 {"package/scriptspak/engineconfig_debug.lua", settings},
                 {"package/misc/key.txt", "a secret\n"}});
    // After the package and the number come the source folders, from the lowest layer to the
    // highest. `own` has to be last for its main.lua and settings to count.
    const Run written =
        run({kBuild / "tools/game_writer", "--keep=" + (kBuild / "sample/kept").string(), package(),
             "1", kSource / "sample", kBuild / "sample/figures", kBuild / "sample/island", own});
    // Without a package the rest would only fail in confusing ways, so the test stops here and
    // shows what the writer said.
    ASSERT_EQ(written.result, 0) << written.output;
    EXPECT_THAT(written.output, Not(HasSubstr("warning")));

    const Run played = play();
    EXPECT_EQ(played.result, 0);
    // The comparison is exact: the owner has all rights, and the group and others have none.
    EXPECT_EQ(fs::status(folder / "home").permissions(), fs::perms::owner_all);
    EXPECT_THAT(played.output, AllOf(HasSubstr("Hello from"), Not(HasSubstr("(Error)"))));
}

// A script can end the game through `os.exit` or `Quit`, from within `pcall`, a coroutine or
// `Stop`. In each case the cookie written just before has to be there at the next start, and the
// script must not run on.
TEST_F(OwnGameTest, WhatIsSavedLastIsThereHoweverAScriptEndsTheGame) {
    // One package serves all the endings, because `update` runs whatever code the variable END
    // holds. Each `save` adds one entry to the bag, so the bag's length at the next start counts
    // the saves that survived. An entry joins 100000 random numbers and is well over a megabyte,
    // so there is much to write right before the end.
    install({{"scripts/main.lua", smallest_game() + R"(
        local cookies = CookieManagerSpace.CookieManager.GetInstance()
        function save()
            local much = {}
            for i = 1, 100000 do much[i] = math.random() end
            table.insert(Cookies.bag, table.concat(much))
            cookies:WriteSingleCookie("bag", "bag", "")
        end
        function update()
            cookies:CreateCookie("bag", "")
            VLog.Log("There were {0} visits", #Cookies.bag)
            loadstring(os.getenv("END"))()
            VLog.Log("The script goes on")
        end
    )"}});
    // Each pair is the code to run and the exit code it has to give. An exit code set in `Stop`
    // wins over that of the `os.exit()` that led there, as 4 over 0. In the fourth pair `Stop`
    // exits during `Quit`, so `Quit` doesn't return. In the fifth it returns, and both `save` and
    // `os.exit(6)` still take effect.
    const std::pair<std::string, int> ends[] = {
        {"save() pcall(os.exit, 3)", 3},
        {"save() coroutine.wrap(os.exit)(true)", 0},
        {"save() function Stop() os.exit(4) end os.exit()", 4},
        {"save() function Stop() os.exit(5) end Engine.Application.Quit()", 5},
        // A second "Stop" would end it with 0.
        {"function Stop() Stop = os.exit end Engine.Application.Quit() save() os.exit(6)", 6},
        {"save() os.exit()", 0}};
    // The home is kept between the rounds, so the six plays have to report 0 to 5 visits. One lost
    // save would put every later count wrong too.
    for (int visits = 0; const auto& [end, result] : ends) {
        const Run played = play("--update=0", {"END=" + end});
        EXPECT_EQ(played.result, result) << end;
        EXPECT_THAT(played.output,
                    AllOf(HasSubstr("There were " + std::to_string(visits++) + " visits"),
                          Not(HasSubstr("The script goes on"))));
    }
}

TEST_F(OwnGameTest, TheWriterSaysWhatAGameLacks) {
    const fs::path own =
        sources({{"scripts/main.lua", "function start() end function update() end"},
                 {"package/layers.json", R"(["Default", "UI",])"},
                 {"package/data/levels.json", "{}"},
                 {"bundles/lantern.png", ""},
                 {"Scripts/start.lua", ""},
                 {"start.lua", ""},
                 {"README.md", ""},
                 {"scripts/Main.lua", ""},
                 {"scripts/game/bag.lua", "local bag = {}\nreturn return"}});
    const Run written = run({kBuild / "tools/game_writer", package(), "1", own});
    EXPECT_EQ(written.result, 1);
    // With errors the writer must leave no package behind, not even a part of one.
    EXPECT_FALSE(fs::exists(package()));
    // Errors and warnings are expected from the same run, so the writer has to go on after the
    // first error. Where a text ends in "\n", nothing may follow it on its line.
    for (const char* text :
         {"error: there is no scripts/core/global.lua", "error: there is no bundles/start/",
          "error: there is no package/platform/platform.lua", "error: scripts/game/bag.lua:2:",
          "error: package/layers.json:", "warning: scripts/ has no OnNetRecv",
          "warning: package/data/levels.json: an update brings it only to players",
          "warning: bundles/lantern.png lies in no bundle's folder",
          "my_game/Scripts: nobody reads this; there is \"scripts\"\n",
          "my_game/start.lua lies outside scripts/\n",
          "warning: scripts/Main.lua and scripts/main.lua are two files",
          "UILoadPanel.Instance:Destroy()"}) {
        EXPECT_THAT(written.output, HasSubstr(text));
    }
    // `update` is defined above and must not be reported with the absent `OnNetRecv`. A README at
    // the top is passed over in silence, unlike start.lua beside it.
    EXPECT_THAT(written.output, AllOf(Not(HasSubstr("no update")), Not(HasSubstr("README"))));
}

TEST_F(OwnGameTest, TheWriterNamesWhatIsMisspelt) {
    // A readable PNG, so that complaints about its copies concern their names or places and not
    // their content. Half of it serves as the torn picture.
    const std::string picture = tools::read_file(kSource / "tests/sample/spring.png");
    // Nearly every entry has a slip close to a right name that is also in this map, such as "rok"
    // beside rock.mesh.json or "FOGON" beside FOG_ON. Renaming one side changes which suggestion
    // the writer can make, so the expected lines below have to change with it.
    const Files game{
        {"bundles/shader/mine/bundle.json", R"({"name": "shader/mine.kessab"})"},
        {"bundles/shader/mine/paint.shader",
         "shader \"Paint\"\nproperty _Color color 1 1 1 1\nvariant\npass\nkeywords FOG_ON\n"},
        {"bundles/shader/other/glass.shader", "include \"fogg.inc\""},
        {"include/fog.inc", ""},
        {"bundles/effect/spark_prefab/spark.object.json", R"({"components": [{"class":
            "ParticleRenderer", "materials": [{"asset": "star", "bundle": "star_mat.kessab"}]}]})"},
        {"bundles/effect/star_mat/star.material.json", "{}"},
        {"bundles/effect/glow_mat/glow.material.json",
         R"({"shader": {"asset": "paint", "bundle": "shader/mine.kessab"}})"},
        {"bundles/effect/glow_mat/glow_info.json", R"({"_Colr": "glow"})"},
        {"bundles/effect/glow_png/glow.png", picture},
        {"bundles/effect/hit_prefab/Thumbs.db", "a stray file"},
        {"package/misc/android/model_shader.json", R"({"shader": ["mine", "oter"]})"},
        {"bundles/effect/hit_prefab/hit.object.json", "{}"},
        {"bundles/effect/UIFrame/fire/atlas.json", "{}"},
        {"bundles/effect/UIFrame/fire/fire1.png", picture},
        {"bundles/model/fox/model.json", R"({"scale": "large"})"},
        {"bundles/model/hero/model.json", "{}"},
        {"bundles/model/hero/robot.glb", ""},
        {"older/bundles/model/hero/hero.glb", ""},
        {"bundles/gui/fonts/semibold.ttf", ""},
        {"bundles/gui/Atlas/common/atlas.json", "{}"},
        {"bundles/gui/Atlas/common/window.png", picture},
        {"bundles/gui/Icon/fruit/icons.json", "{}"},
        {"bundles/gui/Icon/fruit/apple.PNG", picture},
        {"bundles/gui/Icon/fruit/pear.png", picture},
        {"bundles/gui/UI/notice/notice.object.json", R"({"layer": "UJ", "components": [
            {"class": "UISprit"}, {"class": "UIPopupList", "trueTypeFont": {"asset": "semibold"}},
            {"class": "UISprite", "mAtlasName": "comon", "mSpriteName": "window", "mWidht": 600,
             "atlas": "common"},
            {"class": "UISprite", "mAtlasName": "common", "mSpriteName": "widow"}]})"},
        {"bundles/map/glade/glade/glade.scene.json", R"({"objects": [{"components": [
            {"class": "MeshFilter", "mesh": {"asset": "rok", "bundle": "glade_prefab_1.kessab"}},
            {"class": "MeshFilter", "mesh": {"asset": "rock", "bundle": "glade_prefab1.kessab"}},
            {"class": "MeshFilter", "mesh": {"asset": "rock", "bundle": "glade_prefab_1"}},
            {"class": "DependsObject", "DependObjects": [{"prefabName": "glad_prefab_1"}]}]}]})"},
        {"bundles/map/glade/glade_prefab_1/rock.mesh.json", "{}"},
        {"bundles/map/glade/meadow.png", picture},
        {"bundles/map/glade/river.webp", "RIFF"},
        {"bundles/map/glade/stone.bmp", "BM"},
        {"bundles/map/glade/torn.png", picture.substr(0, picture.size() / 2)},
        {"bundles/map/Data/gladData/glade.png", picture},
        {"bundles/map/glade/meadow.material.json", R"({
            "shader": {"asset": "pant", "bundle": "shader/mine.kessab"}, "queue": "late",
            "textures": {"_MainTex": {"asset": "medow"}, "_Flow": {"asset": "river"}}})"},
        {"bundles/map/glade/river.material.json",
         R"({"number": {}, "keywords": ["FOGON"], "numbers": {"_Colr": [1]},
            "shader": {"asset": "paint", "bundle": "shader/mine.kessab"}})"}};
    // "older" lies inside `own` but is also given to the writer as a layer of its own, below the
    // other. So hero.glb comes from one layer and robot.glb from the next, and the message about
    // the two has to name the folder of each.
    const fs::path own = sources(game), older = own / "older";
    const Run written = run({kBuild / "tools/game_writer", package(), "1", older, own});
    EXPECT_EQ(written.result, 1);
    // The beginnings that several messages share. As strings they also let `+` join the raw
    // literals below.
    const std::string notice = "gui/UI/notice/notice.object.json: ",
                      scene = "map/glade/glade/glade.scene.json: ",
                      meadow = "map/glade/meadow.material.json: ",
                      river = "map/glade/river.material.json: ";
    for (const std::string& line :
         {notice + R"(no layer "UJ"; there is "UI")",
          notice + R"(can't have a component of class "UISprit"; there is "UISprite")",
          notice + R"(UISprite has no stored field "mWidht"; there is "mWidth")",
          notice + R"(UISprite has no stored field "atlas"; there is "mAtlasName")",
          notice + R"(no font "semibold"; "fonts.kessab" has one, but a window opens no other )" +
              "bundle; put a copy into bundles/gui/UI/notice",
          notice + R"(no atlas "comon"; there is "common")",
          notice + R"(no picture "widow" in "common"; there is "window")",
          scene + R"(no mesh "rok" in "glade_prefab_1.kessab"; there is "rock")",
          scene + R"(no bundle "glade_prefab1.kessab"; there is "glade_prefab_1.kessab")",
          scene + R"(no bundle "glade_prefab_1"; there is "glade_prefab_1.kessab")",
          scene + R"(no group "glad_prefab_1"; there is "glade_prefab_1")",
          meadow + R"(no shader "pant" in "shader/mine.kessab"; there is "paint")",
          meadow + "Material.queue: expected a whole number",
          meadow + R"(no picture "medow"; there is "meadow")",
          meadow + R"(no picture "river"; "river.webp" is WebP, and has to be PNG or JPEG here)",
          std::string("map/glade/torn.png: not a readable picture"),
          "map/glade/stone.bmp: " + std::string(tools::kPictureNames),
          "gui/Icon/fruit: apple.PNG: " + std::string(tools::kPictureNames),
          std::string(R"(map/Data/gladData: it has no "….walk.png")"),
          std::string(R"(map/Data/gladData: no map takes this; there is "gladeData")"),
          std::string(R"(star.material.json: without a "shader" it is invisible)"),
          std::string(R"(glow_info.json: the shader "Paint" has no "_Colr"; there is "_Color")"),
          std::string("effect/glow_png: it has to hold glow.webp, not glow.png: "
                      "the pictures of effects are WebP"),
          std::string("effect/hit_prefab/Thumbs.db: it comes before the effect's object; take it "
                      R"(away, or say so in bundle.json: {"main": "hit"})"),
          std::string(R"(model/fox: model.json: "scale": type must be number, but is string)"),
          river + R"(Material has no stored field "number"; there is "numbers")",
          river + R"(the shader "Paint" has no "_Colr"; there is "_Color")",
          river + R"(the shader "Paint" has no keyword "FOGON"; there is "FOG_ON")",
          R"(spark.object.json: can't get "star" of "star_mat.kessab": )" +
              std::string(R"(package/misc/android/effect.json lacks "spark_prefab": ["star_mat"])"),
          "both hero.glb and robot.glb lie beside it (hero.glb in " + older.string() +
              ", model.json in " + own.string() + ", robot.glb in " + own.string() + ")",
          std::string(R"(model_shader.json: no bundle "oter"; there is "other")"),
          std::string(R"(glass.shader, line 1: there is no "fogg.inc"; there is "fog.inc")")}) {
        // The newline requires that the line ends with the suggestion. The beginning is left open,
        // so anything may stand before the path.
        EXPECT_THAT(written.output, HasSubstr(line + "\n"));
    }
    // The atlas under UIFrame holds a PNG and is accepted, although glow_png, also under "effect",
    // is told that the pictures of effects are WebP.
    EXPECT_THAT(written.output, Not(HasSubstr("UIFrame")));
}

// The same kind of gaps met by the client: `install` skips the writer's checks, and each row then
// says which message and exit code the player's program gives.
TEST_F(OwnGameTest, TheClientSaysWhatAGameLacks) {
    // `without` is the path prefix that `install` drops, and an empty `option` stands for the
    // default of `play`. The last row gives an option of its own, which also removes "--update=0",
    // so that the client does try to update and fails at it.
    const struct {
        std::string main, without, option, said;
        int result;
        bool in_log_file;
    } cases[] = {
        {"function start( end", "", "", "main.lua:1:", 1, true},
        {"function start() end", "", "", "failed: Lua function update not exists", 1, true},
        {kEndsAtOnce + "function start() nothing() end", "", "", "`start` has failed", 1, true},
        {kEndsAtOnce, "", "", "The loading screen stays", 0, true},
        {kEndsAtOnce, "/scriptspak/android", "", "there is no package of scripts", 1, true},
        {kEndsAtOnce, "/assetbundle/android/start", "", "needs a scene \"start\"", 1, false},
        // Without its settings the client has no log.
        {kEndsAtOnce, "/scriptspak/engine", "", "there is no scriptspak/engineconfig", 0, false},
        {kEndsAtOnce, "/platform", "--frame-time=0.5", "the update has failed", 1, true},
    };
    for (const auto& game : cases) {
        SCOPED_TRACE(game.said);
        // This also clears the home of the row before, so `log_file` can't find an older message.
        install({{"scripts/main.lua", game.main}}, game.without);
        const Run played = game.option.empty() ? play() : play(game.option);
        EXPECT_EQ(played.result, game.result);
        EXPECT_THAT(played.output, HasSubstr(game.said));
        // The log is read only in rows that expect one, since `log_file` needs a home to look
        // into.
        if (game.in_log_file) {
            EXPECT_THAT(log_file(), HasSubstr(game.said));
        }
    }
}

TEST_F(OwnGameTest, WhatTheFirstMapLacksIsNamedAndFailsTheRun) {
    // `frames` stays nil until the first map is complete, since `frames and frames + 1` keeps nil
    // as it is. Then it is set to 0, and the game quits at the 20th update after that. This leaves
    // time for the request for "nowhere", a second map whose absence must not fail the run.
    Files game{{"scripts/main.lua", R"(
        local terrain, frames = TerrainHelper.Instance, nil
        function OnCreateUiManager()
            terrain.LoadSceneOtherCompleteCallback = function()
                terrain:PreLoadScene("nowhere", function() end) -- the second map's gaps are others'
                frames = 0
            end
            terrain:PreLoadScene("court", function()
                terrain:ChangeScene(nil, nil, nil, Vector3.zero)
            end)
        end
        function update()
            frames = frames and frames + 1
            if frames == 20 then Engine.Application.Quit() end
        end)"}};
    install(game);
    EXPECT_EQ(play().result, 0);

    // The file is there but can't be read as a picture. The run has to name the picture, and also
    // the material that refers to it.
    game["bundles/map/court/court_floor/floor.png"] = "no picture";
    install(game);
    const fs::path map = package() / "assetbundle/android/map/court";
    // The bundle is removed from the finished package, after `install`, which would otherwise
    // write it again.
    fs::remove(map / "court_prefab_3.kessab");
    const Run with_gaps = play();
    EXPECT_EQ(with_gaps.result, 1);
    const std::string lacks = "The first map lacks content: ";
    EXPECT_THAT(with_gaps.output,
                AllOf(HasSubstr(lacks + "bundle \"court_floor.kessab\", floor.png"),
                      HasSubstr("floor.material.json: refers to \"floor\""),
                      HasSubstr(lacks + "/assetbundle/android/map/court/court_prefab_3.kessab")));

    // Now the map's own bundle goes as well, from the same package with the earlier gaps still in
    // it.
    fs::remove(map / "court");
    const Run without_map = play();
    EXPECT_EQ(without_map.result, 1);
    // The newline tells the map "court/court" from names that merely begin so, such as
    // "court/court_prefab_3.kessab".
    EXPECT_THAT(without_map.output, HasSubstr(lacks + "/assetbundle/android/map/court/court\n"));
}

TEST_F(OwnGameTest, TheFirstSceneLoadedAgainStartsNoSecondClient) {
    // The scene is loaded again at the first update, and the game goes on to the 20th, so that a
    // second client would have time to show itself in the log.
    install({{"scripts/main.lua", smallest_game() + R"(
        local frames = 0
        function update()
            frames = frames + 1
            if frames == 1 then
                Util.LoadBundleFile("/assetbundle/android/start.kessab")
                assert(Scenes.SceneLoader.Load("start"))
            end
            if frames == 20 then Engine.Application.Quit() end
        end)"}});
    const Run played = play();
    EXPECT_EQ(played.result, 0);
    EXPECT_THAT(played.output,
                AllOf(HasSubstr("zClientProxy_Init_end"), Not(HasSubstr("(Error)"))));
    // The first and the last occurrence are the same, so there is exactly one. Both would also be
    // equal if the text were absent, which the expectation before this rules out.
    EXPECT_EQ(played.output.find("zClientProxy_Init_end"),
              played.output.rfind("zClientProxy_Init_end"));
}

TEST_F(OwnGameTest, HelpStartsNothing) {
    // Nothing was installed, so the package named in the options doesn't exist. Help has to
    // succeed all the same.
    const Run help = play("--help");
    EXPECT_EQ(help.result, 0);
    EXPECT_THAT(help.output, HasSubstr("--update=0"));
    EXPECT_FALSE(fs::exists(folder / "home"));
}

TEST_F(OwnGameTest, ASlipInTheOptionsIsNamedAndStartsNothing) {
    // This is a folder of sources and no package, which is the mistake in the last case below. It
    // is written once, before the loop.
    const std::string own = sources({{"scripts/main.lua", ""}});
    const std::pair<std::string, std::string> cases[] = {
        {"--pakage=" + own, "is no option"},
        {"--update", "is no option"},
        {"--update=no", "--update takes a whole number"},
        {"--package=" + own, "game_writer makes a package"},
    };
    for (const auto& [option, said] : cases) {
        // Called directly and not through `play`, which would add a right "--package" to the wrong
        // options. No round may create the home, so finding none still means something in the
        // later rounds.
        const Run played = run({kBuild / "src/game", "--home=" + (folder / "home").string(),
                                "--headless=1", "--frames=1", option});
        EXPECT_EQ(played.result, 1) << option;
        EXPECT_THAT(played.output, HasSubstr(said));
        EXPECT_FALSE(fs::exists(folder / "home")) << option;
    }
}

TEST_F(OwnGameTest, ScriptsGetWhatTheyArePromised) {
    const std::string picture = tools::read_file(kSource / "tests/sample/spring.png");
    // A folder named like a bundle, whose files are to become that bundle's content.
    const std::string loading = "package/platform/android/PlatformBundle.kessab/";
    install({{"scripts/main.lua", tools::read_file(kSource / "tests/sample/promises.lua")},
             {"scripts/reload.lua", "reloaded = true"},
             {"bundles/town/town.scene.json", R"({"objects": [{"name": "Well"}]})"},
             {loading + "logo.png", picture},
             {loading + "sign.object.json", R"({"name": "sign"})"},
             {"package/platform/back.kessab/back.png", picture},
             {"package/misc/plain.png", picture}});
    // The studio gets the same package as the installed and as the newest one, so the client can
    // ask its services but finds nothing newer. Its first line of output is its address, and it
    // has to stay alive until `play` is over.
    Process studio({kBuild / "tools/sample_studio", package(), package()});
    const Run played =
        play("--update=1", {"STUDIO_URL=" + studio.line().value(),
                            "REFERENCE=" + (kBuild / "reference/client.lua").string()});
    EXPECT_EQ(played.result, 0);
    EXPECT_THAT(played.output, HasSubstr("all promises were kept"));
    // These messages have to appear although the run succeeds, so this test can't demand a log
    // without errors as others do.
    for (const char* error :
         {"Bundle released !", "Can't Find Texture<none>", "Can't Load Bundle"}) {
        EXPECT_THAT(played.output, HasSubstr(error));
    }
}

}  // namespace
