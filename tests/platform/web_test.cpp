// What the platform folder sends through the client's HTTP, up to the studio's servers and back.
#include "app/desktop_activity.h"
#include "core/client_info.h"
#include "core/common_const.h"
#include "engine/application/device.h"
#include "engine/scene/scene.h"
#include "net/http_manager.h"
#include "platform/platform_msg_handler.h"
#include "platform/platform_sdk.h"
#include "tests/net/http_fixture.h"

namespace client {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;

class PlatformWebTest : public HttpTest {
protected:
    PlatformWebTest() {
        HostActivity::install(std::make_unique<DesktopActivity>(
            DesktopActivity::Settings{{"GetDeviceId", "device"}, {"GetSignalId", "static"}}));
        home->add_component<PlatformMsgHandler>();
    }
    ~PlatformWebTest() override {
        destroy_now(home);
        engine::Objects::end_frame();
        HostActivity::install(nullptr);
        PlatformMsgHandler::SetHttpCallBack(nullptr);
        ClientInfo::StaticUrl.clear();
        ClientInfo::DitchName.clear();
        engine::Device::current() = {};
        CommonConst::IsIosShenhe = false;
    }
    engine::SceneObject* home = engine::SceneObject::create("GameMain");
};

TEST_F(PlatformWebTest, HostFetchesForScripts) {
    studio.answer("/list", {.body = "content"});
    std::vector<std::string> heard;
    const auto request = std::make_shared<HttpManager>();
    request->SetParams("id", "7");
    request->SetCallBackFunc([&](int status, std::string_view text, int length, bool) {
        heard.push_back(format("{0} {1} {2}", status, text, length));
    });
    for (const char* path : {"/list", "/missing"}) {
        request->SetUrl(studio.url(path));
        request->AsyncHttpGetRequest();
        const std::size_t before = heard.size();
        frames_until([&] {
            HostActivity::deliver();
            return heard.size() > before;
        });
    }
    EXPECT_THAT(heard, ElementsAre("1 content 7", "-1  0"));
    EXPECT_EQ(studio.requests("/list")[0].target, "/list?id=7");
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

}  // namespace
}  // namespace client
