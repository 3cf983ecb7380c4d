#include <filesystem>

#include "core/host.h"
#include "core/z_client_proxy.h"
#include "engine/object/describe.h"
#include "engine/scene/frame.h"
#include "engine/scene/scene.h"
#include "engine/scene/scene_object.h"
#include "script/lua_script_mgr.h"
#include "tests/platform/host_fixture.h"

namespace client {
namespace {

class StartUpTest : public HostTest {
protected:
    StartUpTest() {
        std::string pattern = testing::TempDir() + "startXXXXXX";
        folder = mkdtemp(pattern.data());
        client::host().persistent_data_path = [this] { return folder; };
        client::host().streaming_assets_path = [this] { return folder + "/packaged"; };
        listener =
            engine::log_messages().add([this](engine::LogKind kind, const std::string& line) {
                if (kind == engine::LogKind::kError) console.push_back(line);
            });
    }
    ~StartUpTest() override {
        engine::Scene::clear();
        engine::Objects::end_frame();
        engine::log_messages().remove(listener);
        VLog::QuitGame();
        LuaScriptMgr::Destroy();
        std::filesystem::remove_all(folder);
    }

    std::string folder;
    std::vector<std::string> console;
    int listener;
};

TEST_F(StartUpTest, AStepThatFailsLeavesTheDriverIdle) {
    using testing::Contains;
    using testing::HasSubstr;
    engine::SceneObject::create("camera")->add_component<zClientProxy>();
    for (int i = 0; i < 4; ++i) engine::Frame::run();

    EXPECT_THAT(logged, Contains(HasSubstr("call IsOpenOBB error"))) << "this one may fail";
    EXPECT_THAT(logged, Contains(HasSubstr("The start-up failed: GetNumberOfCPUCores")));
    EXPECT_THAT(console, Contains(HasSubstr("GetNumberOfCPUCores")));
    EXPECT_THAT(logged, Not(Contains(HasSubstr("zClientProxy_Init_end"))));
}

}  // namespace
}  // namespace client
