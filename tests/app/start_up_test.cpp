/*
 * Starts the driver against a faked host and reads from the log how far it came. install() lays
 * out the packed files and the host's answers and has to run before start(), which adds the driver
 * to a camera and steps two frames. The tests then follow the order of the steps, the shutdown,
 * the unloading after a long time, and a start for which nothing was installed.
 */
#include <algorithm>
#include <filesystem>

#include "core/host.h"
#include "core/z_client_proxy.h"
#include "engine/application/application.h"
#include "engine/application/time.h"
#include "engine/object/describe.h"
#include "engine/scene/frame.h"
#include "engine/scene/scene_object.h"
#include "script/lua_loader.h"
#include "tests/platform/host_fixture.h"
#include "tests/support/in_order.h"
#include "tools/files.h"

namespace client {
namespace {

using testing::Contains;
using testing::HasSubstr;

class StartUpTest : public HostTest {
protected:
    void pack(const std::string& path, std::string_view text) const {
        make_file(package + "/" + path, text);
    }
    // All that the start-up asks for.
    void install() const {
        pack("platform/platform.lua", "PlatformTable = {common = {}}");
        // Both names get the same text, so the test doesn't depend on which of the two is read.
        for (const char* file : {"engineconfig", "engineconfig_debug"}) {
            pack(std::string("scriptspak/") + file + ".lua",
                 "ConfigTable = {upload_engine_error = 1, log_by_agent_write = 1, "
                 "PrintModule = {out_to_file = 1}}");
        }
        pack("engineinfo.json", R"({"EngineVersion": 120001})");
        host->answers = {{"IsOpenObb", "0"},
                         {"GetNumberOfCPUCores", "8"},
                         {"GetCPUMaxFreqKHz", "2000000"},
                         {"CheckSDCardUsable", "true"},
                         {"GetSDCardAvailaleSize", "100000000000"},
                         {"GetNativeHeapAllocateSize", "3145728"}};
    }
    // The driver on its camera, some frames later.
    static void start() {
        engine::SceneObject::create("camera")->add_component<zClientProxy>();
        for (int i = 0; i < 2; ++i) engine::Frame::run();
    }
    // What is in the log's file.
    std::string written() const {
        for (const auto& entry : std::filesystem::directory_iterator(writable)) {
            // Directory entries come in no fixed order, so the first log_ file found counts;
            // without one the text is empty and a search in it fails.
            if (!entry.path().filename().string().starts_with("log_")) continue;
            return tools::read_file(entry.path());
        }
        return "";
    }
};

TEST_F(StartUpTest, BringsTheServicesUpInOrderAndDownAgain) {
    install();
    start();
    EXPECT_EQ(
        first_missing(log(),
                      {"CommonConst.OpenOBB False", "ReadPlatformConfig", "Load EngineConfig from",
                       "Read EngineConfig", "processorCount", "Errors of the engine are captured",
                       "Setting Mobile Platform Language", "[keypath] 120001", "[keypath] 120375",
                       "[keypath] Webp Version: ", "PlatformMsgHandler Init", "LuaLoader Init",
                       "HttpRequest Start With", "Init Update StateMachine",
                       "[KeyPath] Normal Process", "[keypath] zClientProxy_Init_end"}),
        "");
    std::vector<std::string> asked;
    for (const Request& request : host->requests) asked.push_back(request.key);
    EXPECT_EQ(first_missing(asked, {"IsOpenObb", "GetOrientation", "GetNumberOfCPUCores",
                                    "CloseSplashDialog", "SetLanguage"}),
              "");

    engine::log_warning("a warning of the engine");
    engine::log_error("");
    engine::log_error("an error of the engine");
    EXPECT_EQ(logged(" type :Error \t condition :an error of the engine\n"), 1);
    EXPECT_EQ(logged("condition :a warning of the engine"), 0);

    // The file is read after quit() because the line looked for is written while quitting.
    engine::Application::quit();
    EXPECT_THAT(written(), HasSubstr("[keypath] zClientProxy_OnQuitGame_end"))
        << "the log ends after the driver";
}

TEST_F(StartUpTest, UnloadsWhatNobodyUsesNowAndThen) {
    install();
    start();
    const auto unloads = [this](double seconds) {
        frame(seconds);
        return logged("mNeedUnloadUnusedAssetsWeight = 30,");
    };
    // The weights add up to 10 + 20 = 30. Nothing is unloaded 2990 seconds later, but 20 more
    // bring the time to 3010 and the line with 30 appears. The count covers the whole log, so 1
    // after another 3000 seconds means no second unload.
    zClientProxy::UnloadUnusedAssets(10);
    zClientProxy::UnloadUnusedAssets(20);
    EXPECT_EQ(unloads(2990), 0);
    EXPECT_EQ(unloads(20), 1);
    EXPECT_EQ(unloads(3000), 1) << "nobody asked again";
}

TEST_F(StartUpTest, AStepThatFailsLeavesTheDriverIdle) {
    // Without install() the host has no answers: the failed IsOpenObb is logged and passed over,
    // while GetNumberOfCPUCores ends the start-up before its last line.
    start();
    EXPECT_THAT(log(), Contains(HasSubstr("call IsOpenOBB error"))) << "this one may fail";
    EXPECT_THAT(log(), Contains(HasSubstr("The start-up failed: GetNumberOfCPUCores")));
    EXPECT_THAT(errors(), Contains(HasSubstr("GetNumberOfCPUCores")));
    EXPECT_THAT(log(), Not(Contains(HasSubstr("zClientProxy_Init_end"))));
}

}  // namespace
}  // namespace client
