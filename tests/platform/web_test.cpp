// What the platform folder sends through the client's HTTP, up to the studio's servers and back.
#include <filesystem>

#include "app/desktop/phone/desktop_activity.h"
#include "core/files/file_helper_ex.h"
#include "core/settings/client_info.h"
#include "core/settings/common_const.h"
#include "core/util/util.h"
#include "engine/application/device.h"
#include "engine/lua/state.h"
#include "engine/scene/scene_object.h"
#include "net/http/http_manager.h"
#include "platform/platform_msg_handler.h"
#include "platform/platform_sdk.h"
#include "platform/zdevice.h"
#include "resources/store/res_service.h"
#include "tests/net/http/http_fixture.h"

namespace client {
namespace {

using testing::ElementsAre;
using testing::HasSubstr;
using testing::SizeIs;

class PlatformWebTest : public HttpTest {
protected:
    PlatformWebTest() {
        HostActivity::install(std::make_unique<DesktopActivity>(
            DesktopActivity::Settings{{"GetDeviceId", "device"}, {"GetSignalId", "static"}}));
        home->add_component<PlatformMsgHandler>();
    }
    engine::SceneObject* home = engine::SceneObject::create("GameMain");
};

TEST_F(PlatformWebTest, HostFetchesForScripts) {
    studio.answer("/list", {.body = "content"});
    engine::lua::State state;
    lua_State* const L = state.main();
    lua_pushvalue(L, LUA_GLOBALSINDEX);
    state.classes().bind(L, engine::class_of<HttpManager>(), "HttpManager");
    const std::pair<const char*, const char*> cases[] = {{"/list", "1 content 7"},
                                                         {"/missing", "-1  0"}};
    for (const auto& [path, expected] : cases) {
        const std::string script =
            "local request = HttpManager.New()\nrequest:SetUrl('" + studio.url(path) + R"(')
            request:SetParams('id', '7')
            request:SetCallBackFunc(function(status, text, length)
                heard = status .. ' ' .. text .. ' ' .. length
            end)
            heard = nil
            request:AsyncHttpGetRequest())";
        ASSERT_EQ(luaL_dostring(L, script.c_str()), 0) << lua_tostring(L, -1);
        std::string heard;
        frames_until([&] {
            HostActivity::deliver();
            lua_getglobal(L, "heard");
            if (const char* const text = lua_tostring(L, -1)) heard = text;
            lua_pop(L, 1);
            return !heard.empty();
        });
        EXPECT_EQ(heard, expected);
    }
    EXPECT_EQ(studio.requests("/list")[0].target, "/list?id=7");
}

TEST_F(PlatformWebTest, AHangingServerHoldsUpNoOtherHostRequest) {
    studio.answer("/hang", {.fate = service::Fate::kSilent});
    studio.answer("/slow", {.body = "slow", .delay = std::chrono::milliseconds(200)});
    studio.answer("/quick", {.body = "quick"});
    std::vector<std::string> heard;
    for (const std::string path : {"/hang", "/slow", "/quick"}) {
        HttpManager request;
        request.SetUrl(studio.url(path));
        request.SetCallBackFunc([&, path](int, std::string_view text, int, bool) {
            heard.push_back(path + " " + std::string(text));
        });
        request.AsyncHttpGetRequest();
    }
    frames_until([&] { return heard.size() == 2; });
    EXPECT_THAT(heard, ElementsAre("/quick quick", "/slow slow"));

    HttpAccessor::Instance().OnDestroy();
    std::this_thread::sleep_for(std::chrono::milliseconds(50));
    HttpAccessor::Instance().OnUpdate();
    EXPECT_THAT(heard, SizeIs(2)) << "nobody hears of what was broken off";
}

TEST_F(PlatformWebTest, AnOrderGoesOutBeforeTheHostRestartsTheGame) {
    HttpAccessor::Instance().StartRequestGetEx(studio.url("/order"), {}, 15000, 0);
    PlatformSDK::Instance().CallPlatformFunc("RestartApp");
    EXPECT_THAT(studio.requests("/order"), SizeIs(1));
}

TEST_F(PlatformWebTest, BeaconTellsWhoAndWhat) {
    studio.answer("/statistics", {.body = ""});
    ClientInfo::StaticUrl = studio.url("/statistics");
    ClientInfo::DitchName = "78";
    engine::Device::current().model = "Phone A&B";
    CommonConst::IsIosShenhe = true;
    PlatformMsgHandler::WebLog("sdk_success");  // not while the store reviews
    PlatformSDK::Instance().WebLog("init_loading");
    frames_until([&] { return !studio.requests().empty(); });
    EXPECT_EQ(studio.requests()[0].target,
              "/statistics?ditch_name=78&client_uid=device&static_deviceid=static&"
              "client_type=Phone%20A%26B&ac=init_loading");
}

TEST_F(PlatformWebTest, LogOfTheRunBeforeGoesOutOnce) {
    FileHelperEx::WriteAllText("last_log.log", "it went wrong");
    studio.answer("/report", {.body = ""});

    const ZDevice& device = ZDevice::Instance();
    device.PostUploadLog("player");  // nobody told where to
    ClientInfo::upLoad_clientLog_url = studio.url("/log");
    device.PostUploadLogcat("player");  // there is none
    ClientInfo::upLoad_last_clientLog_flag = false;
    device.PostUploadLog("player");
    ClientInfo::DitchName = "78";  // has a place of its own
    PlatformMsgHandler::log_report_url = studio.url("/report");
    device.PostUploadLog("player");
    device.PostUploadLog("player");

    frames_until([&] { return !studio.requests().empty() && studio.requests()[0].status != 0; });
    EXPECT_THAT(studio.requests(), SizeIs(1));
    const service::Request sent = studio.requests("/report").at(0);
    for (const char* part :
         {"name=\"fileType\"\r\n\r\nlog\r\n", "\r\n\r\nplayer\r\n",
          "name=\"clientLog\"; filename=\"clientLog.dat\"", "\r\n\r\nit went wrong\r\n"}) {
        EXPECT_THAT(sent.body, HasSubstr(part));
    }
}

}  // namespace
}  // namespace client
