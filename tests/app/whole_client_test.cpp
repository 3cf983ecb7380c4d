/*
 * Plays the sample game in a complete client and checks what shows only when the modules are
 * together: bound classes, hooks between modules, layers, loading and ticking. Tests run pieces of
 * script through lua(), which gives the result back as text, step some frames, and look at results
 * or the log. Much of the client's state is static and can outlive a test, so the reset is tested
 * as well, by running the sample twice and by comparing the settings of two clients in a row.
 */
#include "app/whole_client.h"

#include <sstream>

#include "app/desktop/desktop.h"
#include "core/log/vlog.h"
#include "core/settings/common_const.h"
#include "core/text/format.h"
#include "core/z_client_proxy.h"
#include "engine/application/device.h"
#include "engine/content/bundle.h"
#include "engine/graphics/shading/shader.h"
#include "engine/object/class_info.h"
#include "engine/scene/layers.h"
#include "engine/scene/scene.h"
#include "render/quality/hard_ware_quality.h"
#include "resources/pictures/webp_convert.h"
#include "scene/weather/weather_system_general_interface.h"
#include "script/bound_classes.h"
#include "script/lua_script_mgr.h"
#include "tests/support/client_fixture.h"
#include "ui/toolkit/bridge/res_common.h"
#include "ui/toolkit/bridge/ui_helper.h"
#include "ui/toolkit/sprites/ui_atlas.h"
#include "ui/toolkit/sprites/ui_sprite.h"
#include "ui/toolkit/sprites/ui_texture.h"
#include "ui/toolkit/ui_panel.h"

namespace client {
namespace {

using testing::ElementsAre;
using testing::HasSubstr;

class WholeClient : public ClientTest {};

// Twice, since the second finds whatever the first has left behind.
class SampleAgain : public ClientTest, public testing::WithParamInterface<int> {};
INSTANTIATE_TEST_SUITE_P(, SampleAgain, testing::Values(1, 2));

TEST_P(SampleAgain, NamesItsLayersAndHasGroundToStandOn) {
    start_game();
    frames_until([this] { return lua("require('game/maps').current") == "island"; });
    // In the second run too this has to be visit 1; a visit remembered from the first run would
    // count on.
    EXPECT_EQ(logged("This is visit 1"), 1);
    EXPECT_EQ(lua(R"(
        for name in ([[Default UI UIUp UIDown UIUp2 UIDown2 Terrain User Player Avatar Effect
                AttachEffect SceneEffect AirWall UI3D ShadowOnly Water]]):gmatch("%w+") do
            if CommonConst[name .. "Layer"] < 0 then return name end
        end)"),
              "");
    frames_until([this] { return lua("require('game/maps').current") == "island"; });
    EXPECT_EQ(lua("Util.GetTerrainPos(Vector3.New(1, 50, 1)).y < 20"), "true");
}

TEST_F(WholeClient, ScriptsHaveEveryClassThatTheyAreToKnow) {
    start_game();
    for (const auto* list : {&first_classes, &queued_classes}) {
        for (const auto& [module, names] : *list) {
            const std::string table(module.empty() ? "_G" : module);
            std::istringstream words{std::string(names)};
            for (std::string name; words >> name;) {
                // A name without a dot stays whole: find() gives npos, and npos + 1 wraps round to
                // 0. For "A.B" the dot is at 1, so two characters go and "B" is left.
                name.erase(0, name.find('.') + 1);  // the outer class is the module
                EXPECT_EQ(lua("type(" + table + "." + name + ")"), "table") << name;
            }
        }
    }
}

// What other tests set by hand, since they have no game. Nobody is told when the game itself lacks
// one of these: a picture, a letter or a shadow just isn't there.
TEST_F(WholeClient, HasWhatOtherTestsBring) {
    // Emptied before start_game(), so that a bridge hook set earlier can't pass for one that the
    // game has set.
    ResCommon& bridge = ResCommon::instance() = {};  // without what serves tools
    DesktopSettings headless;
    headless.width = 64, headless.height = 36, headless.headless = true;
    const Desktop desktop(headless);
    start_game();

    // The conversion to bool treats an empty function, a null pointer, false and a count of 0
    // alike as missing.
    const auto expect = [](const char* name, const auto& set) { EXPECT_TRUE(bool(set)) << name; };
    expect("findShader", bridge.findShader);
    expect("getAtlas", bridge.getAtlas);
    expect("getAtlases", bridge.getAtlases);
    expect("checkDecodingAtlas", bridge.checkDecodingAtlas);
    expect("cancelDecodingAtlas", bridge.cancelDecodingAtlas);
    expect("getIcon", bridge.getIcon);
    expect("getDynamic", bridge.getDynamic);
    expect("pushSpriteIntoCreateContentList", bridge.pushSpriteIntoCreateContentList);
    expect("pushTextureIntoCreateContentList", bridge.pushTextureIntoCreateContentList);
    expect("pushLabelIntoCreateContentList", bridge.pushLabelIntoCreateContentList);
    expect("checkWindowOpen", bridge.checkWindowOpen);
    expect("getSpriteFromPool", bridge.getSpriteFromPool);
    expect("getButtonFromPool", bridge.getButtonFromPool);
    expect("getLabelFromPool", bridge.getLabelFromPool);
    expect("getUITexturePool", bridge.getUITexturePool);
    expect("getbundleInStreamingAsset", bridge.getbundleInStreamingAsset);
    expect("delayToUnload", bridge.delayToUnload);
    expect("getFilePathWithVersion", bridge.getFilePathWithVersion);
    expect("loadTextureFromBundle", bridge.loadTextureFromBundle);
    expect("loadTextureFromBytes", bridge.loadTextureFromBytes);
    expect("convertWebpTexture", bridge.convertWebpTexture);
    expect("loadGrassRes", bridge.loadGrassRes);
    expect("callPlatformFunc", bridge.callPlatformFunc);
    expect("supportImageEffects", bridge.supportImageEffects);
    expect("addSceneHudRender", bridge.addSceneHudRender);
    expect("getOpenPlaneShadow", bridge.getOpenPlaneShadow);
    expect("handlePlaneShadowCamForPostEffect", bridge.handlePlaneShadowCamForPostEffect);
    expect("getPlaneShadowCamera", bridge.getPlaneShadowCamera);

    expect("ReduceAtlasCountHandler", UISprite::ReduceAtlasCountHandler);
    expect("reduceResRefDelegate", UITexture::reduceResRefDelegate);
    expect("DelGetSpriteAtlasMap", UIAtlas::DelGetSpriteAtlasMap);
    expect("processResRequest", UIPanel::processResRequest);
    expect("UIHelper.findShader", UIHelper::findShader);
    expect("getTransparentVersion", UIHelper::getTransparentVersion);
    expect("uiCamera", UIHelper::uiCamera);
    expect("GameRunning", UIHelper::GameRunning);
    expect("effect_complete", WebPConvert::effect_complete);
    expect("getOpenLogDebug", VLog::getOpenLogDebug.load());
    expect("LuaPath", LuaScriptMgr::LuaPath.get());
    expect("LuaGetBuf", LuaScriptMgr::LuaGetBuf.get());
    expect("the driver", zClientProxy::instance);
    expect("a shader for the weather", WeatherSystemGeneralInterface::LoadShader("Unlit/Text"));

    expect("a graphics device", !engine::Device::current().graphics.name.empty());
    expect("processors", engine::Device::current().processors);
    expect("memory", engine::Device::current().memory);
    expect("pictures for high quality", HardWareQuality::SupportTextureFormatASTC());
}

TEST_F(WholeClient, AResetLeavesNothingOfWhatScriptsHaveSet) {
    const std::string look = "CommonConst.MaxAvatarCount, Engine.Time.scale, Engine.Time.frame";
    lua("CommonConst.MaxAvatarCount = 9 Engine.Time.scale = 3 Engine.SceneObject.New('kept')");
    frames(2);
    // Shows that the values did arrive, so that finding the default after the reset means
    // something. The frame is 2 because of the two frames just run.
    EXPECT_EQ(lua(look), "9, 3, 2");
    EXPECT_THAT(lua_failure("Engine.Time.scale = {}"), HasSubstr("number"));
    // With the shader from this bundle and the object named kept, there are both an asset and a
    // scene object for the reset to remove.
    sample_bundle("shader/shaderEX");
    EXPECT_TRUE(engine::Shader::find("Unlit/Text"));

    reset_client();

    EXPECT_EQ(CommonConst::MaxAvatarCount, 6);
    EXPECT_EQ(engine::Objects::alive(), 0u);
}

// A client whose scripts know every static property that they can set.
class Settings : public ClientTest {
public:
    // Collects {class, property, class name} for static properties that have a setter. The class
    // itself can't be written into a piece of script, so it is handed over in the global class,
    // which the next lua() call picks up.
    Settings() {
        lua_State* const L = scripts().GetL();
        lua("settings = {}");
        for (const engine::ClassInfo* info : engine::Classes::all()) {
            for (const engine::lua::Member& member : info->members()) {
                if (member.kind != member.kStaticProperty || !member.set) continue;
                engine::lua::Convert<engine::ClassInfo>::push(L, *info);
                lua_setglobal(L, "class");
                lua(format("settings[#settings + 1] = {{class, '{0}', '{1}'}}", member.name,
                           info->name()));
            }
        }
        // Two clients' values are compared as text, so text() sorts the parts of a table, as
        // pairs() has no fixed order, and gives functions one common name, as their addresses
        // differ. In other(), true becomes false, 3 becomes 4, "a" becomes "a!", tables are
        // changed entry by entry, and anything else gives way to a new function. Both need tables
        // that don't contain themselves.
        lua(R"(
            function text(value)
                if type(value) == "function" then return "a function" end
                if type(value) ~= "table" then return tostring(value) end
                local parts = {}
                for k, v in pairs(value) do parts[#parts + 1] = tostring(k) .. "=" .. text(v) end
                table.sort(parts)
                return "{" .. table.concat(parts, " ") .. "}"
            end
            function other(value)
                if type(value) == "boolean" then return not value end
                if type(value) == "number" then return value + 1 end
                if type(value) == "string" then return value .. "!" end
                if type(value) ~= "table" then return function() end end
                local others = {}
                for k, v in pairs(value) do others[k] = other(v) end
                return others
            end
            function values()
                local lines = {}
                for _, it in ipairs(settings) do
                    lines[#lines + 1] = it[3] .. "." .. it[2] .. " = " .. text(it[1][it[2]])
                end
                return table.concat(lines, "\n")
            end)");
    }
    void TestBody() override {}

    std::string values() {
        std::string all = lua("values()");
        // Paths within the client's folder could differ from one client to the next, so the folder
        // is cut out wherever it occurs.
        for (std::size_t at; (at = all.find(folder)) != all.npos;) all.erase(at, folder.size());
        return all;
    }
};

TEST(Reset, PutsBackWhateverScriptsCanSet) {
    std::string first;
    {
        Settings client;
        first = client.values();
        // pcall lets the loop go on when a setter refuses the made-up value. mPlayerCount is a
        // field inside an object, which the list of static properties doesn't reach, so it is
        // changed and checked by itself.
        client.lua(R"(
            for _, it in ipairs(settings) do
                pcall(function() it[1][it[2]] = other(it[1][it[2]]) end)
            end
            HardWareQuality.mHighQuality.mPlayerCount = 7)");
        // If nothing had changed, equal values afterwards would prove nothing.
        EXPECT_NE(client.values(), first);
    }
    Settings client;
    EXPECT_EQ(client.values(), first);
    EXPECT_EQ(client.lua("HardWareQuality.mHighQuality.mPlayerCount"), "20");
}

TEST_F(WholeClient, ADamagedListNamesNoLayer) {
    // A list is taken whole or not at all: "A" stands at the head of all four, yet must not be
    // found afterwards. The last has one name more than kCount, "A" and kCount further ones.
    std::string too_long = "[\"A\"";
    for (int i = 0; i < engine::Layers::kCount; ++i) too_long += ", \"\"";
    for (const std::string& list :
         Lines{"[\"A\"", "[\"A\", 2]", "[\"A\", \"UI\"]", too_long + "]"}) {
        forget_log();
        engine::Layers::read(list);
        EXPECT_THAT(errors(), ElementsAre(HasSubstr("can't name the layers"))) << list;
        EXPECT_EQ(engine::Layers::find("A"), -1) << list;
    }
}

TEST_F(WholeClient, ACopyOfTheCameraStartsNoOther) {
    start_game();
    forget_log();
    // The camera carries the driver, so the copy brings a second one. It must neither repeat the
    // start-up nor, when it is destroyed, take the pointer to the first along.
    lua("copy = Engine.SceneObject.Copy(Engine.Camera.main.object)");
    frames(4);
    EXPECT_EQ(logged("ReadPlatformConfig"), 0);
    lua("Engine.SceneObject.Destroy(copy)");
    frame();
    EXPECT_TRUE(zClientProxy::instance) << "nothing would load any more";
}

engine::Routine two_frames() {
    co_await engine::next_frame();
    co_await engine::next_frame();
}

TEST_F(WholeClient, WhatLoadsGoesOnWhenTheCameraIsSwitchedOffOrTheMapEnds) {
    start_game();
    const engine::Routine work = zClientProxy::StartRoutineFunc(two_frames());
    // The routine waits twice, so after the single frame below it is still under way when the
    // scene is cleared, and has to finish in the two frames that follow.
    lua("camera = Engine.Camera.main.object  camera:SetActive(false)  camera:SetActive(true)");
    frame();
    engine::Scene::clear();
    frames(2);
    EXPECT_TRUE(work.done());
}

TEST_F(WholeClient, TicksOnceAFrameAlsoWhileTheCameraIsSwitchedOff) {
    start_game();
    // The camera goes off at tick 4, on at 8, off at 12 and so on. Twenty frames must still give
    // 20 ticks, none lost while it is off and none doubled when it comes on again.
    lua(R"(ticks, camera = 0, Engine.Camera.main.object
        function tick()
            ticks = ticks + 1
            if ticks % 4 == 0 then camera:SetActive(not camera.active) end
        end)");
    Singleton<LuaScriptMgr>::Instance().SetLuaUpdateFun("tick");
    frames(20);
    EXPECT_EQ(lua("ticks"), "20");
}

}  // namespace
}  // namespace client
