/*
 * Runs the driver's reload routine against two small scripts that write down which of their
 * functions get called, and compares the resulting string. The fixture puts a bare component in
 * the driver's place, so routines have something to run on without the whole start-up. calls()
 * empties the string, starts the routine, then gives it thirty frames with a script update after
 * each.
 */
#include "core/z_client_proxy.h"
#include "engine/object/describe.h"
#include "engine/scene/frame.h"
#include "engine/scene/scene.h"
#include "engine/scene/scene_object.h"
#include "resources/loading/batch_manager.h"
#include "resources/shaders/shader_manager.h"
#include "tests/script/script_fixture.h"

namespace client {
namespace {

class Carrier : public engine::Component {
public:
    void late_update() override { BatchManager::Instance().OnLateUpdate(); }
    static void describe(engine::Describe<Carrier>& c) { c.base<Component>(); }
};

class ReloadTest : public ScriptTest {
protected:
    ReloadTest() {
        zClientProxy::instance = engine::SceneObject::create()->add_component<Carrier>();
    }

    // What the scripts were called for, from the end of an update on.
    static std::string calls() {
        Singleton<LuaScriptMgr>::Instance().DoString("calls = ''");
        zClientProxy::StartRoutineFunc(zClientProxy::Reload());
        for (int i = 0; i < 30; ++i) {
            engine::Frame::run();
            LuaScriptMgr::Instance()->Update();
        }
        return value("calls");
    }
};

TEST_F(ReloadTest, RunsTheGameOnceAndThenTellsItOfEachUpdate) {
    // A function adds its name only while calls lacks it, so thirty updates still leave one
    // "update" and the string shows the order of first calls.
    LuaScriptMgr& scripts = start({{"main.lua", R"(
        for _, name in ipairs({"start", "OnCreateUiManager", "update", "ReConnectSuccess"}) do
            _G[name] = function()
                if not calls:find(name) then calls = calls .. name .. " " end
            end
        end
        OnNetRecv = print
        calls = calls .. "main.lua ")"},
                                   {"reload.lua", "calls = calls .. 'reload.lua '"}});
    EXPECT_EQ(calls(), "main.lua start OnCreateUiManager update ");

    zClientProxy::IsReConnect = true;
    scripts.SetLuaUpdateFun("");
    EXPECT_EQ(calls(), "reload.lua ReConnectSuccess update ");
    EXPECT_EQ(logged("Do UnloadUnusedAssets"), 1) << "what the game has used until then";
}

}  // namespace
}  // namespace client
