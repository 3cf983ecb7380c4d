// What all kinds of weather share: how they are registered, refused and loaded.

#include "core/content_age.h"
#include "core/util/util.h"
#include "engine/application/device.h"
#include "engine/content/text_asset.h"
#include "engine/graphics/shading/shader_globals.h"
#include "tests/support/game_fixture.h"
#include "tests/weather/weather_fixture.h"

namespace client {
namespace {

using testing::ElementsAre;
using testing::EndsWith;
using testing::IsEmpty;

// Works on the rain, as one kind that stands for the others. Requests for assets gather in asked,
// and a test answers them itself, or leaves them open. The status goes from 0, not registered, to
// 2 while a load is open, then to 1 with the assets or to 3 when they could not be had.
class Kinds : public WeatherTest {
public:
    std::string status() { return lua("weather:QueryWeatherInitStatus(Kind.RainStreak)"); }
    // The rain is the first child of the controller's object, so this needs a registration before
    // it; at() throws if there is no child.
    static const SceneObject& rain() {
        return weather().object()->transform().children().at(0)->object();
    }
    static WeatherController& weather() { return WeatherController::GetInstance(); }
};

TEST_F(Kinds, AreRefusedUntilTheyHaveTheirAssets) {
    const auto configure = [&] {
        // Passes the colour and then the numbers 1 to 32. unpack() spreads to many arguments only
        // as the last one of a call.
        lua("local values = {} for i = 1, 32 do values[i] = i end "
            "weather:ConfigRainEffect(Color.New(0, 0, 1, 1), unpack(values))");
        return heard();
    };
    const auto begin = [&] {
        lua("weather:BeginRaining(eye, nil, 1)");
        return heard();
    };
    EXPECT_THAT(configure(), EndsWith("[WEATHER][ConfigCheck] Weather not init.\n"));
    EXPECT_THAT(begin(), EndsWith("[WEATHER][BeginCheck] Weather not init.\n"));
    EXPECT_EQ(status(), "0");

    // The second registration comes while the first still waits, so it must neither ask again nor
    // replace the path.
    lua("weather:RegistRain('first') weather:RegistRain('second')");
    ASSERT_EQ(asked.size(), 1u);
    EXPECT_EQ(asked[0].path, "first");
    heard();  // of the missing shader
    EXPECT_EQ(status(), "2");
    EXPECT_THAT(configure(),
                EndsWith("[WEATHER][ConfigCheck] Weather not available. RainStreak\n"));
    EXPECT_THAT(begin(), EndsWith("[WEATHER][BeginCheck] Weather not available. RainStreak\n"));

    bring_assets();
    EXPECT_EQ(status(), "1");
    // Empty text also shows that heard() gives only what was logged since it was last called,
    // since the refusals above are not in it.
    EXPECT_EQ(configure() + begin(), "");
    EXPECT_TRUE(rain().component<Weather>()->active());
    lua("weather:StopRaining()");
    EXPECT_FALSE(rain().active());
}

TEST_F(Kinds, WithoutTheirAssetsAreOffForGood) {
    lua("weather:RegistRain('rain')");
    heard();
    // Takes the list away before the answer, so that the check for an empty list below sees only
    // requests made afterwards. The old list lives until the end of this statement, and with it
    // the callback that is running.
    std::exchange(asked, {})[0].callback(false, {});
    EXPECT_THAT(heard(), EndsWith("[WEATHER] Failed to do initiation!Rain terminated.\n"));
    EXPECT_EQ(status(), "3");
    // Status 3 is final for this controller: neither a new registration nor a beginning may bring
    // the rain back or ask for anything.
    lua("weather:RegistRain('rain') weather:BeginRaining(eye, nil, 1)");
    EXPECT_THAT(asked, IsEmpty());
    EXPECT_FALSE(rain().active());
}

TEST_F(Kinds, AskAgainWhenRegisteredAfterALoadThatHadNoAnswer) {
    // Clearing the list drops the callback of an open load, which then can no longer be answered
    // from here. True means that 'rain' was asked for and 'another', right behind it, was not,
    // because by then a new load was open.
    const auto asks_again = [this] {
        asked.clear();
        lua("weather:RegistRain('rain') weather:RegistRain('another')");
        return asked.size() == 1 && asked[0].path == "rain";
    };
    lua("weather:RegistRain('old')");
    EXPECT_TRUE(asks_again()) << "the next map names it so";
    bring_assets();
    EXPECT_EQ(status(), "1");
    EXPECT_FALSE(asks_again());

    lua("weather:BeginRaining(eye, nil, 1)");
    // The rain holds its assets, yet a new age of content makes it ask for them once by itself,
    // with no registration. That request is left open too, so the next registration asks once
    // more.
    ContentAge::begin_next();
    frame();
    EXPECT_EQ(asked.size(), 1u);
    EXPECT_TRUE(asks_again());
}

TEST_F(Kinds, WithoutAHostAreOffToo) {
    // Only the function for errors is given. The missing loader is thus reported at once, within
    // the registration, and ends the kind just as a failed load does.
    WeatherSystemGeneralInterface::LoadDelegate(nullptr, nullptr, VLog::LogError<VLog::Args>,
                                                nullptr, nullptr);
    lua("weather:RegistRain('rain')");
    EXPECT_THAT(errors(),
                ElementsAre(EndsWith("There is no shader \"Weather/Rain\""),
                            EndsWith("There is no shader \"Replacement/DepthCapture\""),
                            EndsWith("[WEATHER] Fail to load resources.Reason: "
                                     "Delegate:loadWeatherResFunc is not set."),
                            EndsWith("[WEATHER] Failed to do initiation!Rain terminated.")));
}

TEST_F(Kinds, NameEachThingOnceThatTheGameLacks) {
    lua("weather:RegistRainSplashes('splashes') weather:RegistSnow('snow')");
    bring_assets();
    lua("weather:BeginRainSplashing(eye.transform, 1) "
        "weather:BeginSnowing(eye.transform, eye.transform, 1)");
    // Several frames and two kinds that may need the same layer: a message that came again for
    // either reason would make the list longer.
    frames(3);
    EXPECT_THAT(errors(), ElementsAre(EndsWith("There is no layer \"Terrain\""),
                                      EndsWith("There is no layer \"Collider\""),
                                      EndsWith("There is no shader \"Weather/RainSplash\""),
                                      EndsWith("There is no shader \"Weather/SnowPiece\""),
                                      EndsWith("There is no shader \"Weather/ColdDome\"")));
}

TEST_F(Kinds, OutliveScenesAndEndWithTheirController) {
    lua("weather:RegistRain('rain')");
    // Clearing the scenes must not take the controller, nor the load that it waits for, so the
    // status is still 2.
    Scene::clear();
    frame();
    EXPECT_EQ(status(), "2");
    const Ref<SceneObject> home = weather().object();
    // Two things keep the controller alive, the script's variable and the static Instance. Both
    // must go before the collector runs, or the object would outlive it.
    lua("weather = nil WeatherSystem.WeatherController.Instance = nil");
    EXPECT_EQ(WeatherController::Instance, nullptr);
    scripts().LuaGC();
    frame();
    EXPECT_FALSE(home);
    EXPECT_EQ(lua("WeatherSystem.WeatherController.GetInstance():QueryWeatherInitStatus(1)"), "0");
    // Answers the load of the controller that has ended. The callback must bear that its owner is
    // gone.
    bring_assets();  // for nobody
}

TEST_F(Kinds, CanBeRegisteredAgainOnceAScriptHasEndedThem) {
    lua("weather:RegistRain('rain') Engine.SceneObject.DestroyNow(weather.object)");
    bring_assets();  // for nobody
    EXPECT_EQ(status(), "0");
    // The script still holds the same controller, whose object was destroyed. Stopping a rain that
    // no longer exists must do no harm, and registering must build it anew.
    lua("weather:StopRaining() weather:RegistRain('rain')");
    bring_assets();
    EXPECT_EQ(status(), "1");
    Scene::clear();
    frame();
    EXPECT_EQ(status(), "1");
}

TEST_F(Kinds, OverloadsSayWhenNoneFits) {
    for (const char* call : {"BeginRaining(eye)", "BeginRaining(eye, nil, 'high')",
                             "BeginRaining(eye, nil, 1, 2, 3, 4, 5)", "StopRaining(1)"}) {
        // The name is the text before the bracket: "StopRaining(1)" gives "StopRaining". The
        // message ends with it, without the arguments.
        const std::string name(call, std::strchr(call, '('));
        EXPECT_THAT(
            lua_failure("weather:" + std::string(call)),
            EndsWith("invalid arguments to method: WeatherSystem.WeatherController." + name));
    }
}

TEST_F(Kinds, RipplesAreAKeywordForEveryShader) {
    lua("weather:BeginRainRipples()");
    EXPECT_TRUE(shader_globals().keywords.has("_RIPPLES_ENABLED"));
    lua("weather:StopRainRipples()");
    EXPECT_FALSE(shader_globals().keywords.has("_RIPPLES_ENABLED"));
}

// A host that draws otherwise clears a captured depth otherwise.
TEST_F(Kinds, EmptyPixelsOfACapturedDepthAreFar) {
    // Only the first entry names its type; the others are converted to the same pair. Far is white
    // with full alpha for the first two versions and zero in all four channels for Metal.
    for (const auto& [version, like] :
         {std::pair("OpenGL ES 3.2", true), {"Vulkan 1.3", true}, {"Metal", false}}) {
        Device::current().graphics.version = version;
        WeatherSystemGeneralInterface::SetDepthCaptureCamClearColor(*eye);
        EXPECT_EQ(eye->background(), (like ? Color{1, 1, 1, 1} : Color{0, 0, 0, 0})) << version;
    }
}

// ---- The client as their host ----

using Host = GameTest;

TEST_F(Host, TakesAssetsByTheirFileNames) {
    start_game_with("");
    install("weather", {{"a.txt", "A"}, {"b.txt", "B"}, {"c.txt", "C"}, {"d.e.txt", "D"}});
    forget_log();
    const auto load = [this](std::vector<std::string> paths) {
        WeatherAssets assets;
        for (const std::string& path : paths) assets.push_back({path, &class_of<TextAsset>()});
        // The callback writes into this local by reference, so load() must not return before it
        // was called; the wait below sees to that.
        std::string got;
        WeatherSystemGeneralInterface::LoadFromStreamingAssets(
            assets, "weather.kessab", [&](bool success, const WeatherObjects& objects) {
                // The prefix makes the text non-empty even for an empty list of assets. Without it
                // the wait for load({}) would not end.
                got = success ? "all:" : "some:";
                for (Object* const object : objects) {
                    got += " " + (object ? as<TextAsset>(object)->text() : std::string("none"));
                }
            });
        EXPECT_EQ(got, "");  // not within the call
        wait([&] { return !got.empty(); });
        return got;
    };
    // A path is cut down to its file name without the last extension, with either kind of slash
    // and with one at the end: "x/d.e.txt/" looks for "d.e". The extension does not count, as
    // "b.mat" finds b.txt.
    EXPECT_EQ(load({"Texts/a.txt", "x\\y\\b.mat", "c", "x/d.e.txt/"}), "all: A B C D");
    EXPECT_EQ(load({}), "all:");
    EXPECT_THAT(errors(), IsEmpty());
    // One missing asset makes the whole load a failure, but those found are still handed over,
    // with null in the places of the others, so the order of the request holds.
    EXPECT_EQ(load({"x/p.png", "a.txt", "q.png"}), "some: none A none");
    EXPECT_THAT(errors(), ElementsAre(EndsWith("[WEATHER] Missing resources when try to load from "
                                               "'StreamingAssets': p, q")));
}

TEST_F(Host, SwitchesAKindOffWithoutItsAssetsAndLeavesItWaitingWithoutTheirBundle) {
    start_game_with("");
    install("poor", {{"RainDiffuse.txt", "no picture"}});
    forget_log();
    lua("weather = WeatherSystem.WeatherController.GetInstance() "
        "weather:RegistRain('poor.kessab')");
    wait([this] { return lua("weather:QueryWeatherInitStatus(1)") == "3"; });
    // RainDiffuse is in the bundle, but as a text. An asset of the wrong type counts as missing,
    // just like DoubleCone, which is not there at all.
    EXPECT_THAT(errors(),
                ElementsAre(EndsWith("'StreamingAssets': RainDiffuse, DoubleCone"),
                            EndsWith("[WEATHER] Failed to do initiation!Rain terminated.")));

    // The kind is off for good in the old controller, so the second half needs a new one.
    lua("WeatherSystem.WeatherController.Instance = nil");
    lua("weather = WeatherSystem.WeatherController.GetInstance() "
        "weather:RegistRain('none.kessab')");
    // The status is 2 from the registration on, so reading it at once would show nothing. The log
    // tells when the bundle has failed, and only after that does a 2 mean that the kind still
    // waits.
    wait([] { return logged("Batch Invalid") > 0; });
    EXPECT_EQ(lua("weather:QueryWeatherInitStatus(1)"), "2");
}

}  // namespace
}  // namespace client
