/*
 * Checks the component that holds a scene's weather settings: its presets, how they are stored in
 * a record, and the effects it sets off. The fixture puts the component on a fresh object; start()
 * then gives it a lightning preset, lets a frame pass and brings the assets, so tests of running
 * effects go through it. Messages sent by name to the object start the strikes and flashes and
 * apply the configs. What comes of them is read back from Lua globals, from objects in the scene
 * or from the log.
 */
#include "engine/application/application.h"
#include "engine/application/log.h"
#include "engine/object/field_type.h"
#include "scene/weather/weather_controller_proxy.h"
#include "tests/weather/weather_fixture.h"

namespace client {
namespace {

using testing::ElementsAre;
using testing::EndsWith;
using testing::IsEmpty;

class Proxy : public WeatherTest {
public:
    // Chooses no preset, so a test without start() sees just the configs it loads itself.
    Proxy() {
        sample_bundle("shader/shaderEX");
        home = SceneObject::create("proxy");
        proxy = home->add_component<WeatherControllerProxy>();
    }
    SceneObject* home;
    WeatherControllerProxy* proxy;

    // The preset has to be there before the first frame. The log is emptied last, so that a test
    // sees what its own steps write.
    void start() {
        home->send_message("LoadLightningConfigPreset", 0);
        frame();
        bring_assets();
        forget_log();
    }
    // In place of the game's own.
    void hear_in_scripts() {
        // Any TweenType member gives its own name as a string, so a step's type can be compared as
        // text. The preload entry runs at the first require and sets the global WeatherCtrl, whose
        // methods keep their arguments in the globals flash and strike.
        lua("TweenType = setmetatable({}, {__index = function(_, name) return name end}) "
            "package.preload['scene.weather_ctrl'] = function() "
            "  WeatherCtrl = {GetInstance = function() return WeatherCtrl end} "
            "  function WeatherCtrl:BeginFlash(steps) flash = steps end "
            "  function WeatherCtrl:BeginStrike(...) strike = {...} end "
            "end");
    }
};

TEST_F(Proxy, HasAPresetForEachKind) {
    for (const int selector : {0, 1, 3}) {
        const RainConfig& heavy = proxy->LoadRainConfigPreset(selector);
        EXPECT_EQ(heavy.layer4TilingV, 100);
        EXPECT_EQ(heavy.movingThreshhold, 6.5f);
        EXPECT_EQ(heavy.maxParticles, 120);
        EXPECT_EQ(heavy.s_MaskCoefficient, Vector4(1));
    }
    EXPECT_EQ(proxy->LoadRainConfigPreset(2).maxParticles, 60);
    // Loading also keeps the preset in the proxy: this still reads the one that selector 2 chose.
    EXPECT_EQ(proxy->rainConfig->layer1CutOff, 0.65f);
    EXPECT_EQ(proxy->LoadLightningConfigPreset(0).segmentWidth, 2);
    EXPECT_EQ(proxy->LoadSnowConfigPreset(0).tanStretchTheta, 45);
    EXPECT_EQ(proxy->snowConfig->pieceDirectionTheta, 10);
}

TEST_F(Proxy, IsStoredWithItsScene) {
    // Leaves object references out of the record, as this test is about plain values alone.
    struct NoReferences : References {
        void write(Json&, const AnyRef&) const override {}
        AnyRef read(const Json&, const ClassInfo&) const override { return {}; }
    };
    proxy->LoadRainConfigPreset(0);
    proxy->LoadLightningConfigPreset(0);
    Json stored;
    write_record(stored, proxy, proxy->class_info(), NoReferences());
    EXPECT_EQ(stored["rainConfig"]["rainSpeed"], 9);
    EXPECT_EQ(stored["rainConfig"]["centerMax"], 120);
    EXPECT_EQ(stored["lightningConfig"]["strikeTweenData"][2]["from"], 8);
    EXPECT_TRUE(stored["snowConfig"].is_null());

    auto* const other = home->add_component<WeatherControllerProxy>();
    read_record(stored, other, other->class_info(), NoReferences());
    EXPECT_EQ(other->rainConfig->lifeTime, 0.2f);
    // The steps were checked under lightningConfig above; here they are reached through the
    // proxy's own pointer, which reading must have set as well.
    EXPECT_EQ(other->strikeTweenData->at(2).delay, 0.15f);
}

TEST_F(Proxy, RegistersAllKindsAndEndsThemWithTheApplication) {
    start();
    EXPECT_EQ(lua("weather.object.transform.childCount"), "4");
    lua("weather:BeginRainRipples() weather:BeginSnowing(eye.transform, eye.transform, 1)");
    Application::quit();
    for (const Transform* kind :
         WeatherController::GetInstance().object()->transform().children()) {
        EXPECT_FALSE(kind->object().active()) << kind->name();
    }
}

TEST_F(Proxy, StrikesByItselfWithoutAGame) {
    home->send_message("BeginStrikeTest");  // nothing is set yet
    start();
    frames(70);
    home->send_message("BeginStrikeTest");
    frame();
    auto bolts = Scene::components<MeshRenderer>();
    std::erase_if(bolts, [](const auto* bolt) { return bolt->name() != "Lightning Instance"; });
    ASSERT_EQ(bolts.size(), 1u);
    // 10 is the `from` of the first strike step in the preset.
    EXPECT_EQ(bolts[0]->shared_material()->get<float>("_Intensity"), 10);
    EXPECT_THAT(errors(), IsEmpty());
}

TEST_F(Proxy, HandsItsTestsToTheScriptsOfAGame) {
    hear_in_scripts();
    start();
    // Sends the tests through the game's Lua module; without it, the proxy strikes by itself as in
    // the test above.
    proxy->isMainStartRunning = true;
    std::string line;
    // Keeps the latest line. It refers to a local, so it is removed before the test ends.
    const int listener = log_messages().add([&](LogKind, const std::string& text) { line = text; });
    home->send_message("BeginStrikeTest");
    log_messages().remove(listener);
    EXPECT_EQ(line,
              "Strike Test: require(\"scene.weather_ctrl\");"
              "WeatherCtrl.GetInstance():BeginStrike(Vector2.New(0,0),{ "
              "{ from=10,to=3,duration=0.5,tweentype=TweenType.Cubic_EaseIn,delay=0 },"
              "{ from=12,to=1,duration=0.6,tweentype=TweenType.Cubic_EaseIn,delay=0.1 },"
              "{ from=8,to=1.5,duration=0.5,tweentype=TweenType.Cubic_EaseIn,delay=0.15 },"
              " },1)");
    // The text above ran as Lua too: strike holds the position, the three steps and the closing 1.
    // Lua accepts the comma after the last step.
    EXPECT_EQ(lua("strike[1].x, #strike[2], strike[2][3].delay, strike[3]"), "0, 3, 0.15, 1");
    home->send_message("BeginFlashTest");
    EXPECT_EQ(lua("#flash, flash[2].to, flash[1].tweentype"), "4, 0.25, Linear");

    lua("flash = nil");
    // With no steps left, the message must not reach BeginFlash, so flash stays nil.
    proxy->flashTweenData->clear();
    home->send_message("BeginFlashTest");
    EXPECT_EQ(lua("flash"), "nil");
    EXPECT_THAT(proxy->lightningConfig->flashTweenData, IsEmpty());
}

TEST_F(Proxy, GivesSnowItsAnglesInRadians) {
    start();
    proxy->LoadSnowConfigPreset(0);
    home->send_message("ApplySnowConfig");
    lua("weather:BeginSnowing(eye.transform, eye.transform, 1)");
    frame();
    const SceneObject* const emitter = Scene::find("SnowStretch_TAN");
    ASSERT_TRUE(emitter);
    // The preset's angle is 45 degrees, whose sine and cosine are both sqrt(0.5), which makes the
    // height about 17.68. Taken as 45 radians, it would miss by far more than the tolerance.
    EXPECT_NEAR(emitter->transform().position().y, 25 * std::sqrt(0.5f), 1e-3);
}

TEST_F(Proxy, WetsThePartsOfACharacter) {
    start();
    const auto part = [](std::vector<std::string> names) {
        std::vector<Ref<Material>> materials;
        for (const std::string& name : names) {
            materials.push_back(make<Material>());
            materials.back()->set_name(name);
        }
        SceneObject* const object = SceneObject::create();
        object->add_component<MeshRenderer>()->set_shared_materials(materials);
        return object;
    };
    proxy->cachedMainRoleF = part({"zjtf_hair", "zjf_face", "zjf_eyes"});
    proxy->cachedMainRoleB = part({"coat"});
    proxy->LoadRainConfigPreset(1);
    // Set after the preset is loaded, with four different numbers so that a swapped component
    // would show.
    proxy->rainConfig->f_MaskConsttant = {1, 2, 3, 4};
    home->send_message("ApplyRainConfig");
    std::vector<Vector4> masks;
    for (const auto& material :
         proxy->cachedMainRoleF->component<MeshRenderer>()->shared_materials()) {
        masks.push_back(material->get<Vector4>("_PBRAttrConstant"));
    }
    // In the order of the materials: of the three, the face alone takes the mask.
    EXPECT_THAT(masks, ElementsAre(Vector4(0), Vector4(1, 2, 3, 4), Vector4(0)));
}

}  // namespace
}  // namespace client
