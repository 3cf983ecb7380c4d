// From the end of the update to the game's own scripts.

#include "app/launch.h"
#include "core/content_age.h"
#include "core/data/data_encrypt.h"
#include "core/log/vlog.h"
#include "core/settings/client_info.h"
#include "core/settings/common_const.h"
#include "core/util/util.h"
#include "core/z_client_proxy.h"
#include "effects/manager/fx_manager.h"
#include "engine/application/time.h"
#include "model/model_data_manager.h"
#include "net/game_server/protocal_analyze.h"
#include "render/quality/check_support_stencil.h"
#include "resources/loading/batch_manager.h"
#include "resources/shaders/shader_manager.h"
#include "resources/store/res_service.h"
#include "resources/update/download_manager.h"
#include "resources/update/ui_load_panel.h"
#include "resources/update/update_controller_ex.h"
#include "script/lua_binder.h"
#include "script/lua_loader.h"
#include "script/lua_script_mgr.h"
#include "ui/framework/assets/ui_resource_manager.h"

namespace client {
namespace {

// For scripts without `traceback`, which none can do without.
std::string what_scripts_lack() {
    const LuaLoader& loader = LuaLoader::Instance();
    // Asks for the most basic lack first: no package at all, then one that can't be read. Only
    // when both are ruled out is the fault put on the scripts themselves.
    if (loader.pak_files().empty()) {
        return format("there is no package of scripts in \"scriptspak/{0}\"", Util::kPlatform);
    }
    if (!loader.unread_package().empty()) {
        return format("its scripts in {0} can't be read", loader.unread_package());
    }
    return "its scripts need a \"core/global.lua\" that defines `traceback`";
}

// So that whatever the scripts ask for from now on finds the shaders that it was made with.
engine::Routine load_new_shaders() {
    // Shared with the callback, which can then still write to it safely if this routine has ended
    // before the bundle arrives.
    const auto loaded = std::make_shared<bool>(false);
    ShaderManager::Instance().LoadShaderBundle([loaded] { *loaded = true; }, false);
    while (!*loaded) co_await engine::next_frame();
}

}  // namespace

// Loads the scripts anew after an update or for a reconnection, and spreads the work over several
// frames. A first start goes on in `StartLuaAfterShaderComplete` after this routine has ended; a
// reconnection is completed within it.
engine::Routine zClientProxy::Reload() {
    LuaScriptMgr& scripts = Singleton<LuaScriptMgr>::Instance();
    // A reference to the controller's own flag. It is cleared only once the scripts are loaded, so
    // a run that ends early leaves it set for the next one.
    bool& has_update = UpdateControllerEx::Instance().bHasUpdate;

    mStartingLua = !IsReConnect;
    VLog::Log("[keypath] zClientProxy_Reload_begin at Time: {0}", engine::Time::real());
    BatchManager::Instance().restart_downloads();
    if (has_update) {
        ContentAge::begin_next();
        BatchManager::Instance().forget_open_bundles();
        ClientInfo::ReadAllConfig(true);
        UILoadPanel::read_texts();
        // A reconnection calls the scripts further down in this routine, so it has to wait for the
        // shaders here. A first start loads them near the end and waits for them there.
        if (IsReConnect) co_await load_new_shaders();
        co_await engine::next_frame();
    }
    // There are three ways on from scripts that can't be read: fetch the lost files and stop here,
    // report a full disk and stop here, or else go on with the installed scripts.
    if (!LuaLoader::Instance().ReloadPak()) {
        VLog::Log("[keypath] LuaLoad reload pak error");
        ResService::Instance().drop_if_damaged(LuaLoader::Instance().unread_package());
        if (UpdateControllerEx::Instance().fetch_lost_files()) co_return;
        if (LuaLoader::Instance().lacks_room()) {
            UpdateControllerEx::Instance().ToUpdateError(LoadingError::LS_SPACE_NOT_ENOUGH);
            co_return;
        }
        LuaLoader::Instance().reload_with_installed();
    }
    co_await engine::next_frame();

    ResService::Instance().ClearList();
    // Set before the loader starts, so that the scripts can read it from their first line.
    scripts.PushGlobalIndexToLua("OPEN_DEBUG_MODULE", CommonConst::OpenDebugModule);
    try {
        LuaLoader::Instance().Start();
    } catch (const ScriptError&) {
        Launch::fail(what_scripts_lack());
        // The reason is told first, and then the error ends this routine: neither "main.lua" nor
        // anything after it is run.
        throw;
    }
    LuaLoader::Instance().RegisterAll();
    co_await engine::next_frame();

    LoadMainLua();
    co_await engine::next_frame();

    UIResourceManager::instance()->Reload();
    co_await engine::next_frame();

    const bool has_new_content = std::exchange(has_update, false);
    // `LoadMainLua` does nothing the second time, so a reconnection runs the file "reload" in its
    // place, sets the update function again and tells the scripts.
    if (IsReConnect) {
        if (has_new_content) FxManager::Instance().ReadEffectDependencyConfig();
        scripts.ReloadFile("reload");
        scripts.SetLuaUpdateFun("update");
        scripts.CallLuaFunction("ReConnectSuccess");
        DoUnloadUnusedAssets(false);
    } else {
        // Nothing waits for this callback: the lines below the branch may run before the scripts
        // have started.
        ShaderManager::Instance().LoadShaderBundle(
            [] {
                CheckSupportStencil::BeginCheckStencil();
                StartRoutineFunc(StartLuaAfterShaderComplete());
            },
            true);
    }
    DownloadManager::Instance().go_on();
    ResService::Instance().go_on_silently();
    VLog::Log("[keypath] zClientProxy_Reload_end at Time: {0}", engine::Time::real());
    PrintObfuscatorInfo();
}

void zClientProxy::LoadMainLua() {
    if (!LuaBinder::register_over || mLoadMainLua) return;
    const bool ran = Singleton<LuaScriptMgr>::Instance().DoFile("main.lua").has_value();
    // Set after a failure as well, so a broken "main.lua" is run and reported once, not at each
    // reconnection.
    mLoadMainLua = true;
    if (!ran) Launch::fail("\"main.lua\" is missing or has failed");
}

engine::Routine zClientProxy::StartLuaAfterShaderComplete() {
    // Asks again each frame, without a time limit; the scripts start only when all shaders are
    // there.
    while (!ShaderManager::Instance().CheckAllShaderLoadComplete()) {
        VLog::Log("Shader not load complete yet, can't start lua!!!");
        co_await engine::next_frame();
    }
    co_await engine::next_frame();
    co_await engine::next_frame();
    // Some content, such as the shaders, shows only now that it's damaged.
    if (UpdateControllerEx::Instance().fetch_lost_files()) co_return;
    VLog::Log("[keypath] zClientProxy startLua");
    StartLua();
}

// Calls the scripts' entry points in order: `start`, then the update function for each frame, then
// `OnCreateUiManager`. Failures are reported through `Launch::fail`, but don't stop the steps that
// follow.
void zClientProxy::StartLua() {
    LuaScriptMgr& scripts = Singleton<LuaScriptMgr>::Instance();
    const auto call = [&scripts](const char* name) {
        // Asked before the call, to tell a function that is missing from one that fails. Only the
        // latter is reported, and the result says whether the function was there, not whether it
        // succeeded.
        const bool there = scripts.IsFuncExists(name);
        if (!scripts.LazyCallLuaFunction(name, {}) && there) {
            Launch::fail(format("`{0}` has failed", name));
        }
        return there;
    };
    call("start");
    // Looked for only after `start` has run, since that may be what defines it.
    if (!scripts.IsFuncExists("update")) Launch::fail("its scripts have no function `update`");
    scripts.SetLuaUpdateFun("update");
    // Warns only if both hold: the scripts lack the function that would take over the screen, and
    // the loading panel is still open.
    if (!call("OnCreateUiManager") && UILoadPanel::is_open()) {
        VLog::LogWarning(
            "The loading screen stays until the scripts call UILoadPanel.Instance:Destroy()");
    }
    ModelDataManager::Instance().ReadModelDataSkinQuality();
    ProtocalAnalyze::RegisterRecvCallback();
    // Set since `Reload` began a first start. A start that is cut short to fetch lost files leaves
    // it set.
    mStartingLua = false;
}

void zClientProxy::PrintObfuscatorInfo() {
    VLog::Log("ObfuscatorInfo Begin");
    VLog::Log("Is ShenHe Status : {0}", ClientInfo::IsCheckServer);
    VLog::Log("Log Obfuscator : {0}", VLog::m_log_isConfusion.load());
    VLog::Log("Network IsPrivateCfuLink Obfuscator : {0}", ClientInfo::IsPrivateCfuLink);
    VLog::Log("Network IsTimeCfuLink Obfuscator : {0}", ClientInfo::IsTimeCfuLink);
    VLog::Log("Resource Obfuscator : {0}", Util::isConfuse);
    // This entry and the next are constants; the others show the current settings.
    VLog::Log("Engine Code Obfuscator : {0}", false);
    VLog::Log("BaseLib Code Obfuscator : {0}", false);
    VLog::Log("text Obfuscator  decode switcher: {0}, real text Obfuscator: {1}",
              TextEncrypt::Enabled, Util::isConfuse);
    VLog::Log("ObfuscatorInfo End");
}

}  // namespace client
