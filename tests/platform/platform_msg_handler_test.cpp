#include "platform/platform_msg_handler.h"

#include <filesystem>
#include <fstream>
#include <thread>

#include "engine/application/application.h"
#include "engine/scene/frame.h"
#include "engine/scene/scene.h"
#include "platform/host_requests.h"
#include "tests/platform/host_fixture.h"
#include "tests/support/game_fixture.h"

namespace client {
namespace {

using testing::ElementsAre;
using testing::HasSubstr;

class PlatformMsgHandlerTest : public HostTest {
protected:
    PlatformMsgHandlerTest() {
        home = engine::SceneObject::create("GameMain");
        PlatformMsgHandler::Init();
    }
    engine::SceneObject* home;
};

TEST_F(PlatformMsgHandlerTest, InitAddsOneReceiverOnly) {
    PlatformMsgHandler::Init();
    EXPECT_THAT(home->components<PlatformMsgHandler>(),
                ElementsAre(PlatformMsgHandler::GetInstance()));
}

TEST_F(PlatformMsgHandlerTest, CallbacksOfOtherThreadsArriveInOrderWithTheNextFrame) {
    std::vector<std::string> heard;
    PlatformSDK::Instance().OpenLogin([&](const std::string& text) { heard.push_back(text); });
    std::thread([] {
        HostActivity::call_back("LoginResult", "first");
        HostActivity::call_back("DeleteDir", "/no/such/folder");  // fails, and the next still comes
        HostActivity::call_back("LoginResult", "second");
    }).join();
    EXPECT_TRUE(heard.empty());
    engine::Frame::run();
    EXPECT_THAT(heard, ElementsAre("first", "second"));
}

TEST_F(PlatformMsgHandlerTest, EachWebRequestHearsItsOwnAnswer) {
    struct Heard {
        std::string url;
        int status;
        std::string text;
        int length;
        bool operator==(const Heard&) const = default;
    };
    std::vector<Heard> heard;
    PlatformMsgHandler& handler = *PlatformMsgHandler::GetInstance();
    handler.HttpGetResponse("nobody listens");
    const std::pair<std::string, const char*> answers[] = {
        {"a", "ok"}, {"b", "你好"}, {"c", "error"}, {"d", ""}};
    for (const auto& [url, answer] : answers) {
        HostRequests::start(url, [&](int status, std::string_view text, int length, bool) {
            heard.push_back({url, status, std::string(text), length});
        });
    }
    for (const auto& [url, answer] : answers) {
        EXPECT_EQ(host->requests.back(), (Request{"DoGetRequest", url}));
        handler.HttpGetResponse(answer);
    }
    const std::vector<Heard> expected = {
        {"a", 1, "ok", 2}, {"b", 1, "你好", 2}, {"c", -1, "", 0}, {"d", -1, "", 0}};
    EXPECT_EQ(heard, expected);
    EXPECT_EQ(logged("HttpGetResponse callback response = (2 characters)"), 2);
}

TEST_F(PlatformMsgHandlerTest, AnAnswerThatComesAfterAMinutesSleepAnswersItsOwnRequest) {
    std::vector<std::string> heard;
    for (const std::string url : {"friends", "mail"}) {
        HostRequests::start(url, [&heard, url](int, std::string_view text, int, bool) {
            heard.push_back(url + ": " + std::string(text));
        });
    }
    for (const double slept : {100.0, kFrameTime}) {
        HostActivity::call_back("HttpGetResponse", "the answer to " + host->requests.back().data);
        frame(slept);
    }
    EXPECT_THAT(heard, ElementsAre("friends: the answer to friends", "mail: the answer to mail"));
    HostRequests::start("nobody answers", [&](auto...) { heard.push_back("given up"); });
    frames(70, 1);
    EXPECT_EQ(heard.back(), "given up");
}

TEST_F(PlatformMsgHandlerTest, EmptyingAFolderLeavesItsSurroundings) {
    namespace fs = std::filesystem;
    const fs::path folder = writable;
    fs::create_directories(folder / "cache/sub/deep");
    fs::create_directories(folder / "cachesub");
    fs::create_directories(folder / "elsewhere");
    for (const char* file : {"cache/a", "cache/sub/deep/b", "cachesub/c", "elsewhere/d"}) {
        std::ofstream(folder / file) << "x";
    }
    fs::create_directory_symlink(folder / "elsewhere", folder / "cache/link");

    PlatformMsgHandler& handler = *PlatformMsgHandler::GetInstance();
    handler.DeleteDir(folder / "cache");  // no separator at its end
    EXPECT_TRUE(fs::is_empty(folder / "cache"));
    EXPECT_TRUE(fs::exists(folder / "cachesub/c"));
    EXPECT_TRUE(fs::exists(folder / "elsewhere/d"));
    EXPECT_THROW(handler.DeleteDir(folder / "missing/"), fs::filesystem_error);
}

TEST_F(PlatformMsgHandlerTest, GoingToTheBackgroundAndBackReachesTheScripts) {
    std::vector<std::string> heard;
    PlatformSDK& sdk = PlatformSDK::Instance();
    sdk.SetPauseCallback([&] { heard.push_back("pause"); });
    sdk.SetRebackCallback([&] { heard.push_back("back"); });
    engine::Application::paused(true);
    engine::Application::paused(false);
    EXPECT_THAT(heard, ElementsAre("pause", "back"));
    EXPECT_THAT(log().back(), HasSubstr("OnApplicationPause False False"));
}

TEST_F(PlatformMsgHandlerTest, MobileNetworkGoesBeforeWifi) {
    const auto net_type = [this](const char* g2, const char* g3, const char* g4, const char* wifi) {
        host->answers = {{"Is2GConnected", g2},
                         {"Is3GConnected", g3},
                         {"Is4GConnected", g4},
                         {"IsWifiConnected", wifi}};
        return PlatformMsgHandler::GetNetType();
    };
    EXPECT_EQ(net_type("False", "True", "False", "True"), "3g");
    EXPECT_EQ(net_type("False", "False", "False", "True"), "wifi");
    EXPECT_EQ(net_type("False", "False", "False", "False"), "default");
}

TEST_F(GameTest, WhatTheAccountsServiceTellsWaitsForScriptsThatAreStarting) {
    HostActivity::call_back("CallScriptFunc", "paid early");
    start_game_with(R"(
        Engine.SceneObject.Find("GameMain"):SendMessage("CallScriptFunc", "paid late")
        PlatformInterface = {CallScriptFunc = function(text) hear(player .. " " .. text) end}
        function start() player = "Ann" end
        function ReConnectSuccess() player = "Bo" end
    )");
    frame();
    EXPECT_EQ(news(), "Ann paid early, Ann paid late");

    HostActivity::call_back("CallScriptFunc", "paid in an update");
    finish_update();
    frame();
    EXPECT_EQ(news(), "Ann paid in an update") << "the game may end before that has";
}

// Bundles aren't signed: whoever is on their way could add the handler or a driver, and call it.
TEST_F(GameTest, ALayoutCanNeitherEmptyFoldersNorEndTheGame) {
    const std::string kept = writable + "/elsewhere/";
    make_file(kept + "a", "x");
    start_game_with(R"(function show() return Engine.SceneObject.Copy(
        SyncResLoader.LoadSceneObjectFromBundle("trap.kessab")) end)");
    install("trap", {{"trap.object.json", R"({
        "children": [{"id": "handler", "components": [{"class": "PlatformMsgHandler"}]},
                     {"id": "driver", "components": [{"class": "zClientProxy"}]}],
        "components": [{"class": "TweenPosition", "duration": 0.1, "onFinished": [
            {"mTarget": {"object": "handler", "component": 1}, "mMethodName": "DeleteDir",
             "mParameters": [{"mValue": ")" + kept +
                                              R"("}]},
            {"mTarget": {"object": "driver", "component": 1}, "mMethodName": "OnQuitGame",
             "mParameters": [{"mValue": "bye"}]}]}]})"}});
    lua("show()");
    frames(5, 0.1);
    EXPECT_TRUE(std::filesystem::exists(kept + "a"));
    EXPECT_EQ(logged("zClientProxy_OnQuitGame_begin"), 0);
}

}  // namespace
}  // namespace client
