#include "app/whole_client.h"

#include <sstream>

#include "core/settings/common_const.h"
#include "core/text/format.h"
#include "core/z_client_proxy.h"
#include "engine/content/bundle.h"
#include "engine/graphics/shading/shader.h"
#include "engine/object/class_info.h"
#include "engine/scene/layers.h"
#include "script/bound_classes.h"
#include "script/lua_script_mgr.h"
#include "tests/support/client_fixture.h"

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
                name.erase(0, name.find('.') + 1);  // the outer class is the module
                EXPECT_EQ(lua("type(" + table + "." + name + ")"), "table") << name;
            }
        }
    }
}

TEST_F(WholeClient, AResetLeavesNothingOfWhatScriptsHaveSet) {
    const std::string look = "CommonConst.MaxAvatarCount, Engine.Time.scale, Engine.Time.frame";
    lua("CommonConst.MaxAvatarCount = 9 Engine.Time.scale = 3 Engine.SceneObject.New('kept')");
    frames(2);
    EXPECT_EQ(lua(look), "9, 3, 2");
    EXPECT_THAT(lua_failure("Engine.Time.scale = {}"), HasSubstr("number"));
    sample_bundle("shader/shaderEX");
    EXPECT_TRUE(engine::Shader::find("Unlit/Text"));

    reset_client();

    EXPECT_EQ(CommonConst::MaxAvatarCount, 6);
    EXPECT_EQ(engine::Objects::alive(), 0u);
}

// A client whose scripts know every static property that they can set.
class Settings : public ClientTest {
public:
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
        for (std::size_t at; (at = all.find(folder)) != all.npos;) all.erase(at, folder.size());
        return all;
    }
};

TEST(Reset, PutsBackWhateverScriptsCanSet) {
    std::string first;
    {
        Settings client;
        first = client.values();
        client.lua(R"(
            for _, it in ipairs(settings) do
                pcall(function() it[1][it[2]] = other(it[1][it[2]]) end)
            end
            HardWareQuality.mHighQuality.mPlayerCount = 7)");
        EXPECT_NE(client.values(), first);
    }
    Settings client;
    EXPECT_EQ(client.values(), first);
    EXPECT_EQ(client.lua("HardWareQuality.mHighQuality.mPlayerCount"), "20");
}

TEST_F(WholeClient, ADamagedListNamesNoLayer) {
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
    lua("copy = Engine.SceneObject.Copy(Engine.Camera.main.object)");
    frames(4);
    EXPECT_EQ(logged("ReadPlatformConfig"), 0);
    lua("Engine.SceneObject.Destroy(copy)");
    frame();
    EXPECT_TRUE(zClientProxy::instance) << "nothing would load any more";
}

}  // namespace
}  // namespace client
