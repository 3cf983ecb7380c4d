#include "platform/platform_sdk.h"

#include "core/settings/client_info.h"
#include "platform/activity_helper.h"
#include "platform/bridge_text.h"
#include "platform/services/notice_push.h"
#include "tests/platform/host_fixture.h"

namespace client {
namespace {

using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;

class PlatformSDKTest : public HostTest {
protected:
    PlatformSDK& sdk = PlatformSDK::Instance();
    std::vector<std::string> heard;
    PlatformSDK::TextCallback hear = [this](const std::string& text) { heard.push_back(text); };
};

TEST_F(PlatformSDKTest, LoginAsksTheHostAndItsAnswersReachTheScript) {
    sdk.OpenLogin(hear);
    EXPECT_THAT(host->requests, ElementsAre(Request{"OpenLogin", ""}));
    sdk.nativeLoginCallback("first");
    sdk.nativeLoginCallback("second");
    EXPECT_THAT(heard, ElementsAre("first", "second"));
}

TEST_F(PlatformSDKTest, AnswerThatCameBeforeItWasAskedForIsDeliveredOnce) {
    sdk.nativeLoginCallback("old");
    sdk.nativeLoginCallback("new");
    sdk.OpenLogin(hear);
    EXPECT_THAT(heard, ElementsAre("new"));
    EXPECT_THAT(host->requests, IsEmpty());
    sdk.OpenLogin(hear);
    EXPECT_THAT(heard, ElementsAre("new"));
    EXPECT_THAT(host->requests, ElementsAre(Request{"OpenLogin", ""}));
}

TEST_F(PlatformSDKTest, LoginWithoutCallbackUsesTheKeptAnswerUp) {
    sdk.nativeLoginCallback("kept");
    sdk.OpenLogin(nullptr);
    sdk.OpenLogin(hear);
    EXPECT_THAT(heard, IsEmpty());
}

TEST_F(PlatformSDKTest, CallbackMayAskForAnotherLoginAtOnce) {
    sdk.nativeLoginCallback("expired");
    sdk.OpenLogin([this](const std::string& text) {
        heard.push_back(text);
        sdk.OpenLogin(hear);
    });
    EXPECT_THAT(heard, ElementsAre("expired"));
    EXPECT_THAT(host->requests, ElementsAre(Request{"OpenLogin", ""}));
}

TEST_F(PlatformSDKTest, SecretsAreLoggedByTheirLength) {
    sdk.nativeLoginCallback("token-1");
    sdk.Logout("token-2");
    ActivityHelper::OpenBowser("https://host/?t=token-3");
    sdk.CallPlatformFunc("VnkeyboardSetText", "token-4");
    sdk.CallPlatformFunc("ANewRequest", "token-5");
    ActivityHelper::saveLanguage("en");
    EXPECT_THAT(log(), ElementsAre(HasSubstr("nativeLoginCallback=(7 characters)"),
                                   HasSubstr("key=Logout, data=(22 characters), lua_callback="),
                                   HasSubstr("key=OpenBrowser, data=(23 characters)"),
                                   HasSubstr("key=VnkeyboardSetText, data=(7 characters)"),
                                   HasSubstr("key=ANewRequest, data=(7 characters)"),
                                   HasSubstr("key=SaveLanguage, data=en, lua_callback=")));
}

TEST_F(PlatformSDKTest, RequestsWithoutDataAreNotLogged) {
    sdk.CallPlatformFunc("GetPkgName", "", "");
    EXPECT_THAT(log(), IsEmpty());
}

TEST_F(PlatformSDKTest, PurchaseNamesTheMoneyTwice) {
    sdk.OpenPay(1, 2, 300, 4, 5, 6, "u", "user", "server", "gold", 10, "role", "", "a", "b", "c");
    EXPECT_THAT(host->requests,
                ElementsAre(Request{
                    "OpenPay",
                    R"({"chargeId":"1","amount":"2","price":"300","pid":"4","sid":"5","rid":"6",)"
                    R"("platformUserId":"u","platformUserName":"user","serverName":"server",)"
                    R"("moneyName":"gold","mName":"gold","exchange":10.0,"roleName":"role",)"
                    R"("extra":"","ext1":"a","ext2":"b","ext3":"c"})"}));
}

TEST_F(PlatformSDKTest, NotificationsTravelInPlainLetters) {
    NoticePush().scheduleNotification(7, 30, "title", "Grüße", 0);
    EXPECT_THAT(host->requests,
                ElementsAre(Request{"ScheduleNotification",
                                    R"({"idx":"7","delayMinutes":"30","title":"title",)"
                                    R"("content":"Gr\u00FC\u00DFe","periodMinutes":"0"})"}));
}

TEST_F(PlatformSDKTest, WithoutAHostTheCallFails) {
    HostActivity::install(nullptr);
    EXPECT_THROW(sdk.CallPlatformFunc("GetPkgName", "", ""), HostError);
}

TEST_F(PlatformSDKTest, HelperReadsAnswersAndRaisesMissingOnes) {
    host->answers = {{"GetVailMemory", "1048576"}, {"CheckSDCardUsable", "true"}};
    EXPECT_EQ(ActivityHelper::memory_vail(), 1);
    EXPECT_TRUE(ActivityHelper::checkSDCardUsable());
    EXPECT_EQ(ActivityHelper::getPackageName(), "");
    EXPECT_THROW(ActivityHelper::getNumberOfCPUCores(), AnswerError);
    EXPECT_THROW(ActivityHelper::ExportResourceFile2OtherPath("a", "b", true), AnswerError);
    EXPECT_EQ(host->requests.back().data,
              "{\n    \"sourceFileName\": \"a\",\n    \"desFileName\": \"b\",\n"
              "    \"overwrite\": true\n}");
}

TEST_F(PlatformSDKTest, PackageListIsSplitAtCommas) {
    const std::pair<std::string, std::vector<std::string>> cases[] = {
        {"a.pak,b.pak", {"a.pak", "b.pak"}}, {"a.pak,", {"a.pak", ""}}, {"", {""}}};
    for (const auto& [answer, names] : cases) {
        host->answers["GetPakFiles"] = answer;
        EXPECT_EQ(ActivityHelper::GetPakFiles("scriptspak/"), names);
    }
    EXPECT_THAT(log().back(), HasSubstr("GetPakFiles is empty!"));
}

TEST_F(PlatformSDKTest, HeapIsToldInMegabytes) {
    host->answers["GetNativeHeapAllocateSize"] = "1572864";
    EXPECT_EQ(ZDevice::Instance().getNativeHeapAllocateSize(), 1.5f);
    EXPECT_EQ(ZDevice::Instance().GetUsedMemory(), 1);
}

}  // namespace
}  // namespace client
