// How the island looks and sounds, how the player turns it, and the two screens that show more.

#include "app/desktop/phone/desktop_activity.h"
#include "engine/application/device.h"
#include "tests/media/ear.h"
#include "tests/sample_screens/screens.h"
#include "tests/support/picture.h"
#include "tests/support/source_path.h"

namespace client {
namespace {

class Island : public Screens {
protected:
    Island() { lua("camera, sound = require 'game/camera', soundManager.GetInstance()"); }

    // Half a second passes before the ear forgets, so that the tail of a stopped sound isn't
    // measured. The result is the loudest moment of the two seconds after it.
    float loudness() {
        frames(4, 0.125);  // what was stopped fades
        ear.forget();
        frames(16, 0.125);
        return ear.peak();
    }

    // A small window: the island is drawn in software.
    std::vector<std::uint8_t> seen() {
        engine::Screen::set_size(256, 144);
        start_drawing();
        // Frames of no length leave the clock where it is. That is what lets the tests ask whether
        // two pictures are exactly equal.
        frames(2, 0);
        return engine::Graphics::capture();
    }

    engine::Ear ear;
};

TEST_F(Island, MusicPlaysCrystalsHumAndTheGroundChimes) {
    frames_until([] { return engine::Mixer::busy_voices() == 6; });  // the music, five crystals
    const float with_music = loudness();
    // Taking the music away first leaves the crystals' hum as a measure: with the music it has to
    // be at least half as loud again. Then the camera goes far off, and even the hum must vanish.
    lua("sound:StopBGMusic()");
    const float hum = loudness();
    EXPECT_GT(hum, 0.02f);
    EXPECT_GT(with_music, 1.5f * hum);
    lua("camera.distance = 20 camera.stand(118, 13)");
    EXPECT_LT(loudness(), 0.001f) << "the ear goes with the camera";

    // The callback notes where a mark is set. The sky has to be tapped first, while marked is
    // still nil.
    lua("table.insert(require('game/mark').on_set, function(point) marked = point end)");
    tap(Vector2(0, 300));
    EXPECT_EQ(lua("marked"), "nil") << "that was the sky";
    tap(place_in_world({0, 0, -4}));
    // The last loudness() has left the ear with a peak below 0.001, so anything above 0.05 is new
    // and comes from the tap.
    frames_until([&] { return ear.peak() > 0.05f; });
    EXPECT_EQ(lua("Vector3.Distance(marked, Vector3.New(0, 0, -4)) < 0.1"), "true");
    EXPECT_NE(lua("Engine.SceneObject.Find('Mark')"), "nil");
}

// The same point of the ground is projected again after each move. A drag of 100 to the right must
// carry it more than 50 along and set no mark, and the stick must bring it back the other way.
TEST_F(Island, TheGroundFollowsADragAndAStick) {
    const Vector3 near_side{3.5f, 0, -2};
    const float before = place_in_world(near_side).x;
    drag({-100, -200}, {0, -200});
    const float dragged = place_in_world(near_side).x;
    EXPECT_GT(dragged, before + 50);
    EXPECT_EQ(lua("Engine.SceneObject.Find('Mark')"), "nil");

    engine::Input::set_axis("RightStickX", -1);
    frames(2, 0.125);
    EXPECT_LT(place_in_world(near_side).x, dragged - 50);
}

TEST_F(Island, ATappedCrystalSendsARingThatPasses) {
    // Without the camera of the UI the pictures hold the island alone. The ring moves on even in
    // frames of no length, while the rest stands still, so the last picture can equal the first.
    lua("GameUIManager.instance.camera.enabled = false");
    const auto plain = seen();
    lua("require('game/crystals').tap(camera.main:WorldToScreen(world.crystal(1).position))");
    frames(4, 0);
    EXPECT_TRUE(seen() != plain);
    frames(20, 0);
    EXPECT_TRUE(seen() == plain);
}

TEST_F(Island, EveryLensChangesThePictureAndLeavesNoTrace) {
    open("Settings");
    open("Lenses");
    lua("Engine.Time.scale = 0");  // or waves and clouds would move on
    // The picture is thrown away: the call is there to set the small size and start the drawing
    // before places are looked up and pictures compared.
    seen();
    const auto touch = [&](const char* text) {
        const Vector2 at = place_of(text);
        finger(engine::TouchPhase::kBegan, at);
        finger(engine::TouchPhase::kEnded, at);
    };
    // The UI is hidden just for the picture and shown again at once, because the next touch needs
    // its buttons.
    const auto island = [&] {
        lua("GameUIManager.instance.camera.enabled = false");
        const auto picture = seen();
        lua("GameUIManager.instance.camera.enabled = true");
        return picture;
    };
    const auto plain = island();
    // Each lens goes on and off by itself and is measured against the same plain picture, so a
    // trace left by one would also show in the checks of those after it.
    for (const char* lens :
         {"Bloom", "Season's tint", "Dark corners", "Near focus", "Fringes", "Dusk", "Mist", "Blur",
          "Gray", "Waves", "Shimmer", "Glare", "Flares"}) {
        touch(lens);
        EXPECT_TRUE(island() != plain) << lens;
        touch(lens);
        EXPECT_TRUE(island() == plain) << lens;
    }
}

TEST_F(Island, ThePostcardTakesAFilmAPhotoAndAVoiceNote) {
    // A tone of 300 Hz stands in for the player's voice, so that the note can be known by its
    // pitch at the end. The activity that supplies it and the photo is installed before the
    // postcard opens.
    make_file(folder + "/voice.wav", tools::wav_file(engine::tone(300, 3, 44100)));
    HostActivity::install(std::make_unique<DesktopActivity>(DesktopActivity::Settings{
        {"PickedPhoto", source_path("sample/bundles/videos/island/2.png")},
        {"Microphone", folder + "/voice.wav"}}));
    // Finds nothing while the sheet is still loading, which is why the waits ask for ~= nil before
    // they look at playing. WebViewUtil.Load is replaced so that the link's address is noted and
    // no page opens.
    lua(R"(function of_sheet(class) return GameUIManager.instance.uiRoot:GetComponentInChildren(class) end)");
    lua("MobileTable.news_url = 'http://news' function WebViewUtil.Load(url) opened = url end");
    open("Postcard");
    wait_until("of_sheet(Video.VideoPlayer) ~= nil and of_sheet(Video.VideoPlayer).playing");
    tap("[u]News from the island");
    EXPECT_EQ(lua("opened"), "http://news");
    tap("Choose");
    tap("Record");
    tap("Stop");
    frames_until([] { return std::ranges::count(texts(), "Your voice note: 1 s") > 0; });
    tap("Close");

    // Silences the island before the sheet opens again, and the film is paused below, so that the
    // note is the sound left to measure. The photo and the note must have outlived the closing of
    // the sheet.
    lua("sound:StopBGMusic() sound:CleanAll3DSound()");
    open("Postcard");
    wait_until("of_sheet(Video.VideoPlayer) ~= nil and of_sheet(Video.VideoPlayer).playing");
    lua("of_sheet(Video.VideoPlayer):Pause() photo = Engine.SceneObject.Find('Photo')");
    wait_until("photo:GetComponent(UITexture).width == 96");
    frames(2, 0.125);
    // What the ear has heard of the film until now would spoil the pitch.
    ear.forget();
    tap("Listen");
    frames_until([&] { return ear.seconds() > 0.5; });
    EXPECT_NEAR(ear.hertz(), 300, 10);
}

}  // namespace
}  // namespace client
