// The court as a map of its own, with none of the sample's scripts: at night, with the hero on its
// floor and the moon behind him.

#include "engine/application/device.h"
#include "engine/application/time.h"
#include "render/quality/hard_ware_quality.h"
#include "resources/update/ui_load_panel.h"
#include "tests/sample_screens/screens.h"
#include "tests/support/game_fixture.h"
#include "tests/support/picture.h"

namespace client {
namespace {

using testing::Contains;
using testing::HasSubstr;
using testing::Not;

// Each test starts the game from the script below and ends with a look at its errors. Globals such
// as eye, hero, filled and there are left in Lua on purpose: later calls of lua() and wait_until()
// reach the scene through them.
class Court : public GameTest {
public:
    // The last frame takes the clock to 64 however long the start lasted: after 3 s of start-up
    // the step is 61 s. A fixed step would put the clouds elsewhere in each run and the pictures
    // would differ.
    Court() {
        // The order is a chain of callbacks: start() sets up the camera and its HDRHelper,
        // PreLoadScene leads to ChangeScene, and that adds the sky and then the hero.
        // LoadSceneOtherCompleteCallback is set before loading begins, so that its call can't be
        // missed. The hero's own callback uses the global hero, which has its value once
        // CreateModelData has returned.
        start_game_with(R"(
            SkinQualityConfig = { MainRole = 4 }
            local function copy(bundle)
                return Engine.SceneObject.Copy(SyncResLoader.LoadSceneObjectFromBundle(bundle))
            end
            local function add_sky()
                local sky = copy("world/sky.kessab"):GetComponent(SkyMgr)
                sky.timeline = 0
                sky:UpdateTime()
                local moon = sky.mainLightTransform
                moon.forward = sky.SunDir
                moon.object:GetComponent(Engine.Light).color = Color.New(0.3, 0.4, 0.62)
                Engine.RenderSettings.ambientSkyColor = Color.New(0.13, 0.17, 0.3)
                stack.skyMgr, stack.OpenDynamicSky = sky, true
            end
            local function add_hero()
                local look = VisualPropertyInfo.New()
                look:setBoneAndAnim("hero_bone", "hero_anim")
                for _, part in ipairs { "body", "hair", "sword", "coat" } do
                    look:addPartElement(part, "hero_" .. part, "hero_" .. part .. "_mat")
                end
                hero = ModelDataManager.Instance:CreateModelData(1, ModelData.EntityType.MainRole, function()
                    hero:SetPosition(Vector3(1.5, 0, -2))
                    hero:ImmediateDir(Vector3(0.7, 0, -0.7))
                    local Mode, Fade = ModelData.WrapMode, ModelData.EAnimCrossFadeType
                    hero:SetAnimation("walk", Mode.Loop, Fade.False, 0)
                    there = true
                end, look)
            end
            function cast_shadows()
                local shadow = Engine.SceneObject.Find("Shadow"):GetComponent(SceneRealtimeShadow)
                shadow.mainRoleTrans, shadow.MainCameraTrans = hero:GetInstanceObj().transform, eye
                shadow.sceneLightDirection = Vector3.zero
                shadow:OpenShadowmaskDistance()
            end
            function start()
                CommonConst.initLayers()
                eye = ImageEffectManager.GetMainCamera().transform
                stack = eye.object:AddComponent(HDRHelper)
                stack.OpenLinear = false
                Engine.Shader.SetGlobalFloat("_GlobalSceneEmission", 1)
                local terrain = TerrainHelper.Instance
                terrain.LoadSceneOtherCompleteCallback = function() filled = true end
                terrain:PreLoadScene("court", function()
                    terrain:ChangeScene(function() add_sky() add_hero() end, nil, nil, Vector3.zero)
                end)
            end
        )");
        // The clouds go by the clock, which the start-up has run for as long as it took.
        frame(64 - engine::Time::now());
        // Two separate callbacks set these flags, the terrain's and the hero's, so neither of them
        // tells that the other has come.
        wait_until("filled and there");
    }
    // Runs after the test's body and before GameTest is taken down, so errors from the start-up
    // count as well as those of the test. It has to be EXPECT: the ASSERT macros return from the
    // function, which a destructor doesn't allow.
    ~Court() override { EXPECT_THAT(errors(), testing::IsEmpty()); }

    // Each call moves the clock by a quarter of a second, and the frame of no length adds nothing
    // to that. The hero walks and the clouds drift meanwhile, so another call or frame before this
    // one changes what the picture shows.
    testing::AssertionResult shows(const std::string& name) {
        frame(0.25);
        frame(0);
        return engine::looks_like(engine::Graphics::capture(), name, "sample_screens/pictures");
    }
};

// The shadows need the hero's object, which exists because the constructor has waited for "there".
// The eye gets its position before LookAt, since the direction depends on where it stands.
TEST_F(Court, MirrorsItsLampsAndTheWalkingHero) {
    lua("cast_shadows() eye.position = Vector3(-9, 6.5, -8) eye:LookAt(Vector3(1, 0.5, 1))");
    // Has to come before the first shows(), which captures what has been drawn.
    draw_off_screen(480, 270);
    EXPECT_TRUE(shows("court"));
    // The level changes after the first picture, so that "court" shows the level of the start-up
    // and the second picture, from another place, shows level 0.
    HardWareQuality::SetPlayerQualityLevel(0);
    lua("eye.position = Vector3(4.5, 2, -8) eye:LookAt(Vector3(-0.5, 1.6, 0))");
    EXPECT_TRUE(shows("court_at_level_0"));
}

TEST_F(Court, LetsOneWalkAroundItsLampsButNotOut) {
    // The constructor doesn't wait for the navigation mesh, and a path asked for too early would
    // say nothing about the lamps.
    wait_until("Navigation.NavMesh.ready");
    // A straight way has two corners, its start and its end. More than two mean that the path
    // bends around something between x = 3 and x = 9.
    EXPECT_EQ(
        lua("#Navigation.NavMesh.CalculatePath(Vector3(3, 0, 6), Vector3(9, 0, 6)).corners > 2"),
        "true");
    // The edge of the court lies between two points one unit apart in the same row: 44.5 is free
    // and 45.5 is masked. lua() joins several results with a comma, hence one string for both.
    EXPECT_EQ(lua("MapInstance.Instance:IsMask(Vector2(44.5, 32), 1), "
                  "MapInstance.Instance:IsMask(Vector2(45.5, 32), 1)"),
              "false, true");
}

// Unlike Court, this runs the sample's own scripts. A test has to define the global Lua function
// curtain() before it calls go_through(), which asks it for the point to tap.
class Doors : public Screens {
public:
    // Serves both directions, because it waits for a map other than the old one and names none.
    // curtain() is asked anew at each passage, as the door's place on the screen depends on the
    // map and the camera.
    void go_through() {
        lua("hero = require('game/hero').figure  maps = require 'game/maps'  old = maps.current "
            "require('game/door').tap(curtain())");
        // The first half matters while no map is current: nil ~= old alone would be true and end
        // the wait too early.
        frames_until([this] { return lua("maps.current and maps.current ~= old") == "true"; });
        frames_until([] { return !UILoadPanel::is_open(); });
        frames(8, 0.25);  // the transition
    }
};

TEST_F(Doors, LeadToTheCourtAndBack) {
    lua(R"(figures.still = false
        function curtain()
            local place = Engine.SceneObject.Find("Veil").transform.position + Vector3.up * 1.5
            return require("game/camera").main:WorldToScreen(place)
        end
        require("game/weather").choose("Rain"))");
    frames(4, 0.5);
    // The rain must be there before the door is used, or its absence in the court would prove
    // nothing.
    wait_until("Engine.SceneObject.Find('RainCone') ~= nil");
    go_through();
    EXPECT_EQ(lua("maps.current, ProjectionShadowMap.GetEnableShadow()"), "court, false");
    EXPECT_EQ(lua("Engine.SceneObject.Find('RainCone')"), "nil") << "it is always fine there";
    // Twenty frames of 13 s make 260 s of play, time for the hints to change, and none that comes
    // up may name a thing the court lacks.
    for (int hints = 0; hints < 20; ++hints) {
        frame(13);
        for (const char* missing : {"saddle", "lever", "beast"}) {
            EXPECT_THAT(texts(), Not(Contains(HasSubstr(missing)))) << "isn't there";
        }
    }
    go_through();
    EXPECT_EQ(lua("maps.current, ProjectionShadowMap.GetEnableShadow()"), "island, true");

    // The third passage starts from the saddle: the wait for "ride" makes sure that he is mounted,
    // and in the court he has to be on foot again.
    lua("require('game/mount').figure:tapped()");
    frames_until([this] { return lua("require('game/hero').gait") == "ride"; });
    go_through();
    EXPECT_EQ(lua("maps.current, require('game/hero').gait"), "court, walk");
    EXPECT_EQ(logged("which isn't there"), 0) << "content that comes late misses shaders";
}

}  // namespace
}  // namespace client
