// Sound and video as a game gets them: from recipes, through its package and the real driver.
#include "engine/graphics/textures/image_file.h"
#include "tests/media/ear.h"
#include "tests/support/game_fixture.h"
#include "tools/media_writer/media_writer.h"

namespace client {
namespace {

using WholeGame = GameTest;

TEST_F(WholeGame, PlaysWhatTheWriterMade) {
    const auto slide = engine::encode_png({1, 1, {{255, 0, 0, 255}}});
    const tools::FolderFiles sources{
        {"sound.json", R"({"seconds": 0.5, "notes": [{"hertz": 600, "seconds": 0.5}]})"},
        {"video.json", R"({"seconds": 1, "width": 32, "height": 16, "notes": [{"hertz": 300}]})"},
        {"slide.png", {slide.begin(), slide.end()}}};
    const auto sound = follow_recipe(tools::kSoundRecipe, "chime", sources);
    const auto video = follow_recipe(tools::kVideoRecipe, "intro", sources);
    // The same recipe and sources must give equal bundles a second time, so nothing in the output
    // may hang on the time or on chance.
    EXPECT_EQ(sound, follow_recipe(tools::kSoundRecipe, "chime", sources));
    EXPECT_EQ(video, follow_recipe(tools::kVideoRecipe, "intro", sources));

    const std::string chime = "/assetbundle/android/sound/test/chime.kessab";
    const std::string intro = "/assetbundle/android/videos/test/intro.kessab";
    install_sample();
    make_file(package + chime, sound.at("chime"));
    make_file(package + intro, video.at("intro"));
    const std::string list = package + "/pack/rawpack/local_res.json";
    // The new entries go in front of the sample's: substr(1) drops the old opening brace, so {"x":
    // 1} becomes {chime, intro, "x": 1}. The comma before it needs at least one entry in the old
    // list.
    make_file(list, "{\"" + chime + "\": {\"version\": 1}, \"" + intro + "\": {\"version\": 1}," +
                        content(list).substr(1));
    start_game_with("");  // the sample's own script would play its music over these

    engine::Ear ear;
    lua("soundManager.GetInstance():PlaySound('test/chime', false, 1, -1)");
    // Stops just short of the chime's 0.5 seconds, so nearly the whole note is measured.
    frames_until([&] { return ear.seconds() > 0.49; });
    EXPECT_NEAR(ear.hertz(), 600, 10);

    lua(R"(Util.LoadVideo('test/intro', UIRoot.ActiveMainRoot.object, function(_, player)
               player.onEnd = function() ended = true end
               player:Play()
           end))");
    frames(2);
    // What the ear took in of the 600 hertz chime would spoil the 300 expected of the video.
    ear.forget();
    // rawget goes past any metatable of the globals, so asking before onEnd has set the flag just
    // gives nil.
    frames_until([&] { return lua("rawget(_G, 'ended')") == "true"; });
    EXPECT_NEAR(ear.hertz(), 300, 10);
}

}  // namespace
}  // namespace client
