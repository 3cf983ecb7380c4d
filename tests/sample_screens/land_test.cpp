// The island as a map: how it looks through the day, where the hero may walk, and who has a name.

#include "engine/application/device.h"
#include "engine/application/time.h"
#include "tests/sample_screens/screens.h"
#include "tests/support/picture.h"

namespace client {
namespace {

using testing::Contains;
using testing::Not;

// The tests give places and hours as Lua text and read the answers back as text. The globals that
// the constructor sets (camera, day, gate, ground, hero, look) last for the whole test, so later
// lua calls use them without a require.
class Land : public Screens {
protected:
    // Runs once Screens has started and loaded the game. Calling look doesn't move the camera
    // itself: it swaps camera.place for a function that sets this one pose, so the view changes
    // when the game next calls camera.place.
    Land() {
        lua(R"(camera, day, gate, ground, hero = require 'game/camera', require 'game/day',
                   require 'game/gate', require 'game/ground', require 'game/hero'
               function look(from, at)
                   Engine.Shader.SetGlobalVector("_SeenThrough", Vector4.zero) -- nothing gives way
                   function camera.place()
                       camera.main.transform.position = from
                       camera.main.transform:LookAt(at)
                   end
               end)");
    }

    // Only the world, at that hour, and always at the same moment for waves, clouds and leaves.
    testing::AssertionResult looks(const std::string& name, const std::string& hour) {
        lua("GameUIManager.instance.camera.enabled = false day.set(" + hour + R"()
             for _, figure in ipairs { hero.figure, require('game/mount').figure } do
                 figure.model:SetAnimation2(figure.clip, ModelData.WrapMode.Once, 0, 0, 0)
                 figure.clip = nil -- it begins anew, which a loop alone wouldn't
             end
             for _, kind in ipairs { 'Bark', 'Leaves', 'Needles' } do
                 local wind = Engine.SceneObject.Find(kind)
                 wind:GetComponent(Engine.MeshRenderer).sharedMaterial:SetVector('WindSpeed', Vector4.zero)
                 wind:SetActive(false)
             end)");
        // The size has to come before start_drawing, which reads it just once for the off-screen
        // picture.
        engine::Screen::set_size(480, 270);
        start_drawing();
        // Fills the clock up to 500, however long the loading took: at 37.5 this frame lasts
        // 462.5. Once past 500 it lasts 0, and the moment is no longer the same. The four frames
        // after it have no length, so they don't move the clock on.
        frame(std::max(500 - engine::Time::now(), 0.0));
        frames(4, 0);
        return engine::looks_like(engine::Graphics::capture(), name, kPictures);
    }

    // Takes a Lua expression for the goal and gives him 600 frames of 0.05, so 30 seconds. Running
    // out of them isn't a failure by itself, and a failed ASSERT_EQ leaves walk but not the test,
    // so callers check where he ended.
    void walk(const std::string& goal) {
        lua("figures.still = false hero.go(" + goal + ")");
        for (int left = 600; left > 0 && lua("hero.figure.goal") != "nil"; --left) {
            frame(0.05);
            ASSERT_EQ(lua("ground.is_free(hero.figure.place)"), "true");
        }
    }
};

TEST_F(Land, DawnOverThePlaza) { EXPECT_TRUE(looks("dawn", "5.9")); }
TEST_F(Land, NoonOverThePlaza) { EXPECT_TRUE(looks("noon", "12")); }
TEST_F(Land, SunsetBeyondTheGate) {
    lua("hero.figure:put(Vector3.New(-7.4, 0, 0.4), Vector3.left) "
        "look(Vector3.New(-4.5, 1.9, 2.4), Vector3.New(-14, 1.2, -1.2))");
    EXPECT_TRUE(looks("sunset", "18.1"));
}
TEST_F(Land, NightUnderTheMoon) {
    lua("look(Vector3.New(-9, 2, 1), Vector3.New(0, 2.2, -3))");
    EXPECT_TRUE(looks("night", "20.5"));
}
TEST_F(Land, LightShaftsThroughATree) {
    lua("look(Vector3.New(8, 1.2, -2), Vector3.New(18, 3.4, -0.5))");
    EXPECT_TRUE(looks("shafts", "7"));
}
TEST_F(Land, GrassBendsAtTheHero) {
    lua("hero.figure:put(Vector3.New(-10, 0, 9), Vector3.New(1, 0, -0.5):Normalized()) "
        "look(Vector3.New(-8.7, 2.9, 7.3), Vector3.New(-10, 0.3, 9))");
    EXPECT_TRUE(looks("grass", "10"));
}

TEST_F(Land, AShutGateSendsHimAroundTheWallAndAnOpenOneStraightOn) {
    // Lua works out both right-hand sides before it stores either, so each corner is measured from
    // the one before: by way of (-10, 0, 0) the sum is 3 + 3 = 6. That is the straight way, hence
    // the bound of 6.5.
    lua(R"(function length()
               local sum, from = 0, Vector3.New(-7, 0, 0)
               for _, corner in ipairs(ground.way(from, Vector3.New(-13, 0, 0))) do
                   sum, from = sum + corner:Distance(from), corner
               end
               return sum
           end
           figures.still = false
           look(Vector3.New(-5, 3, -2), Vector3.New(-9, 0.5, -2)))");
    // The new camera.place needs a frame to take effect, since place_in_world reads the main
    // camera's pose at the moment of the tap.
    frame(0);
    EXPECT_LT(std::stof(lua("length()")), 6.5f);

    const auto pull = [this] {
        tap(place_in_world({-8.9f, 0.5f, -2.1f}));
        for (int left = 200; left > 0 && lua("hero.figure.goal") != "nil"; --left) frame(0.05);
    };
    pull();
    EXPECT_EQ(lua("gate.open"), "false");
    EXPECT_GT(std::stof(lua("length()")), 13);
    // The pull may have moved him, so he goes back to the point that length() measures from.
    lua("hero.figure:put(Vector3.New(-7, 0, 0), Vector3.left)");
    walk("Vector3.New(-13, 0, 0)");
    EXPECT_EQ(lua("hero.figure.place:Distance(ground.at(Vector3.New(-13, 0, 0))) < 0.1"), "true");

    lua("hero.figure:put(Vector3.New(-7, 0, 0), Vector3.left)");
    pull();
    EXPECT_EQ(lua("gate.open"), "true");
    EXPECT_LT(std::stof(lua("length()")), 6.5f);
}

// Near trees and walls the camera may come nearer. His chest has a place well within the picture.
TEST_F(Land, TheCameraHasHimInThePictureWhereverHeStands) {
    engine::Screen::set_size(640, 480);
    lua("function world.show(second) camera.place(1) end");
    for (const char* place : {"14, 0, 6", "0, 0, -16", "-14, 0, 5.6", "2, 0, 15"}) {
        lua(std::string("hero.figure:put(Vector3.New(") + place + "), Vector3.forward)");
        for (const int side : {0, 90, 180, 270}) {
            lua("camera.stand(" + std::to_string(side) + ", 13)");
            frames(8);
            const Vector2 seen =
                Vector2(std::stof(lua("camera.main:WorldToScreen(camera.focus).x")),
                        std::stof(lua("camera.main:WorldToScreen(camera.focus).y")));
            // The picture's middle is at (320, 240), so he may be 190 pixels to either side of it
            // and 80 above or below.
            EXPECT_GT(seen.x, 130) << place;
            EXPECT_LT(seen.x, 510) << place;
            EXPECT_NEAR(seen.y, 240, 80) << place;
        }
    }
}

TEST_F(Land, TheWalkMapKeepsHimOutOfTheWater) {
    walk("Vector3.New(-40, 0, -3)");
    EXPECT_LT(std::stof(lua("hero.figure.place.x")), -20);
    EXPECT_GT(std::stof(lua("hero.figure.place.y")), -1.3f);
}

TEST_F(Land, ABeastsNameShowsWhileHeIsNear) {
    lua("figures.still = false beast = require('game/herd').beasts[8]");
    const auto step_to = [this](const std::string& place) {
        lua("hero.figure:put(" + place + ", Vector3.forward)");
        frames(3);
    };
    // A place times 0.9 is a tenth of the way toward the origin: for a beast at (10, 0, 5) he
    // stands at (9, 0, 4.5), about 1.1 away.
    step_to("beast.place * 0.9");
    EXPECT_THAT(texts(), Contains("Hazel"));
    step_to("Vector3.zero");
    EXPECT_THAT(texts(), Not(Contains("Hazel")));
}

TEST_F(Land, AllIsMadeAnewWhenTheMapIsEnteredAgain) {
    const std::string models = lua("ModelDataManager.Instance:GetModelDataCount()");
    lua("maps = require 'game/maps' maps.go('island', Vector3.New(0, 0, -3), Vector3.right)");
    // The old map has to go first. Without this wait the next one could be met at once by the
    // island that is still there.
    frames_until([this] { return lua("maps.current") == "nil"; });
    frames_until(
        [this] { return lua("maps.current == 'island' and not maps.is_filling") == "true"; });
    wait_until("not figures.are_loading() and require('game/ring').ready");
    frames(16, 0.125);
    EXPECT_EQ(lua("ModelDataManager.Instance:GetModelDataCount()"), models);
    EXPECT_EQ(lua("world.crystals(), #require('game/herd').beasts"), "5, 30");
    EXPECT_EQ(lua("hero.figure.model:GetTransform().position.z"), "-3");
    EXPECT_THAT(texts(), Contains("Strike"));
}

}  // namespace
}  // namespace client
