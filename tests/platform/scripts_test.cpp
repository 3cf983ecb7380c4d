// What scripts see of the platform, and what it reads from them.
#include "core/settings/client_info.h"
#include "core/z_client_proxy.h"
#include "engine/application/application.h"
#include "engine/application/device.h"
#include "engine/application/preferences.h"
#include "engine/object/describe.h"
#include "engine/scene/scene.h"
#include "platform/platform_msg_handler.h"
#include "script/cookie_manager.h"
#include "script/lua_script_mgr.h"
#include "tests/platform/host_fixture.h"

namespace client {
namespace {

using testing::Contains;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::Not;

class PlatformScriptsTest : public HostTest {
protected:
    PlatformScriptsTest() {
        lua_State* L = scripts.GetL();
        lua_pushvalue(L, LUA_GLOBALSINDEX);
        scripts.state().classes().bind(L, engine::class_of<PlatformSDK>(), "PlatformSDK");
        scripts.state().classes().bind(L, engine::class_of<ZDevice>(), "ZDevice");
        lua_pop(L, 1);
    }

    std::string text(std::string_view name) {
        return scripts.GetLuaTable("_G").get<std::string>(name).value_or("nil");
    }

    LuaScriptMgr& scripts = Singleton<LuaScriptMgr>::Instance();
};

TEST_F(PlatformScriptsTest, ScriptsAskTheHostAndHearOfIt) {
    host->answers["GetPkgName"] = "com.studio.game";
    scripts.DoString(R"(
        sdk = PlatformSDK.GetInstance()
        name = sdk:CallPlatformFunc("GetPkgName", "", "")
        unknown = type(sdk:CallPlatformFunc("Unknown", "", ""))
        platform = ZDevice.GetInstance():GetPlatForm()
        sdk:SendStatistic("level", nil)
        sdk:OpenLogin(function(answer) login = answer end)
        OnBackstageFlag = function(away) order = (order or "") .. tostring(away) .. " " end
        sdk:SetPauseCallback(function() order = order .. "pause " end)
        sdk:SetRebackCallback(function() order = order .. "back" end)
    )");
    PlatformSDK::Instance().nativeLoginCallback("welcome");
    engine::SceneObject* home = engine::SceneObject::create("GameMain");
    home->add_component<PlatformMsgHandler>();
    engine::Application::paused(true);
    engine::Application::paused(false);
    destroy_now(home);
    engine::Objects::end_frame();

    EXPECT_THAT(host->requests,
                Contains(Request{"SendStatistic", R"({"msgtype":"level","msg":null})"}));
    EXPECT_EQ(text("name"), "com.studio.game");
    EXPECT_EQ(text("unknown"), "nil");
    EXPECT_EQ(text("platform"), "android");
    EXPECT_EQ(text("login"), "welcome");
    EXPECT_EQ(text("order"), "true pause false back");
}

TEST_F(HostTest, WhatIsSavedBeforeTheHostMayEndTheProcessIsOnTheDisk) {
    lua(R"(
        function save(name)
            local cookies = CookieManagerSpace.CookieManager.GetInstance()
            cookies:CreateCookie(name, "")
            Cookies[name].place = 5
            cookies:WriteSingleCookie(name, name, "")
        end
        function OnBackstageFlag() save("pause") end
    )");
    const auto saved = [](const std::string& name) {
        return content(CookieManagerSpace::CookieManager::Instance().GetCookiePath() + name) != "";
    };
    engine::SceneObject::create("GameMain")->add_component<PlatformMsgHandler>();
    engine::Application::pause(true);
    EXPECT_TRUE(saved("pause.cfg"));
    lua("save('restart') ZDevice.GetInstance():restartApp()");
    EXPECT_TRUE(saved("restart.cfg"));
}

TEST_F(PlatformScriptsTest, LogoutOpensTheLoginUntilScriptsTakeOver) {
    ClientInfo::login_in_loading = true;
    PlatformSDK& sdk = PlatformSDK::Instance();
    PlatformSDK::login_result = "old";
    scripts.DoString("PlatformInterface = {CallScriptFunc = function(msg) heard = msg end}");
    sdk.DYJBHS(R"({"type":"logout"})");
    EXPECT_EQ(PlatformSDK::login_result, "");
    EXPECT_THAT(host->requests, ElementsAre(Request{"OpenLogin", ""}));

    EXPECT_EQ(text("heard"), "nil") << "the loading screen's scripts don't know what to do";

    zClientProxy::mLoadMainLua = true;
    sdk.DYJBHS("logout");
    zClientProxy::mLoadMainLua = false;
    EXPECT_EQ(text("heard"), "logout");
    EXPECT_EQ(host->requests.size(), 1u);
}

TEST_F(PlatformScriptsTest, LanguageIsThePlayersChoiceOrTheScripts) {
    const ZDevice& device = ZDevice::Instance();
    host->answers["GetPkgName"] = "game";
    engine::Device::current().language = "zh";
    EXPECT_EQ(device.getLocalLanguage(), "en");
    scripts.DoString("default_language = 'fr'");
    EXPECT_EQ(device.getLocalLanguage(), "fr");
    scripts.DoString("LanguageMapTable = {ChineseSimplified = 'cn'}");
    EXPECT_EQ(device.getLocalLanguage(), "cn");
    engine::Preferences::set_text("gameLanguage", "de");
    EXPECT_EQ(device.getLocalLanguage(), "de");
    engine::Preferences::set_text("gameLanguage", "");
    EXPECT_EQ(device.getLocalLanguage(), "cn");
}

TEST_F(PlatformScriptsTest, CrashReporterFollowsThePlatformsConfiguration) {
    struct Case {
        const char* script;
        bool before, after;
    };
    const Case cases[] = {
        {"", true, true},  // no table: stays as it was
        {"PlatformTable = {common = {}}", true, false},
        {"PlatformTable.common.open_vncrash = 1", false, true},
        {"PlatformTable.common.open_vncrash = '0'", true, false},
        {"PlatformTable.common.open_vncrash = 'often'", true, true},
    };
    for (const Case& expected : cases) {
        scripts.DoString(expected.script);
        host->requests.clear();
        PlatformMsgHandler::is_open_vncrash = expected.before;
        PlatformMsgHandler::Init();
        EXPECT_EQ(PlatformMsgHandler::is_open_vncrash, expected.after) << expected.script;
        const auto asked = Contains(Request{"OpenCrashReport", ""});
        if (expected.after) {
            EXPECT_THAT(host->requests, asked);
        } else {
            EXPECT_THAT(host->requests, Not(asked));
        }
    }
    EXPECT_THAT(log(), Contains(HasSubstr("Read Config Error: ")));
}

}  // namespace
}  // namespace client
