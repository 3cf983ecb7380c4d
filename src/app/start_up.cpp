// The driver's first three frames: every service comes up, in this order.

#include "app/launch.h"
#include "core/data/json_helper.h"
#include "core/files/files.h"
#include "core/log/vlog.h"
#include "core/settings/client_info.h"
#include "core/settings/common_const.h"
#include "core/util/util.h"
#include "core/z_client_proxy.h"
#include "diag/profilers/profiler_helper.h"
#include "diag/stats/stat_helper.h"
#include "effects/shadow/character_plane_shadow.h"
#include "engine/application/application.h"
#include "engine/application/log.h"
#include "engine/application/time.h"
#include "engine/application/version.h"
#include "engine/content/loading.h"
#include "engine/graphics/shading/shader_globals.h"
#include "engine/object/describe.h"
#include "engine/scene/lasting.h"
#include "engine/scene/routine_failure.h"
#include "engine/scene/scene_object.h"
#include "net/http/http_accessor.h"
#include "platform/activity_helper.h"
#include "platform/bridge_text.h"
#include "platform/platform_msg_handler.h"
#include "platform/platform_sdk.h"
#include "platform/services/web_view_util.h"
#include "platform/zdevice.h"
#include "render/quality/hard_ware_quality.h"
#include "render/stack/hdr_helper.h"
#include "resources/pictures/tex_decoder.h"
#include "resources/pictures/webp_convert.h"
#include "resources/shaders/shader_manager.h"
#include "resources/store/new_package.h"
#include "resources/store/res_service.h"
#include "resources/update/ui_load_panel.h"
#include "resources/update/update_controller_ex.h"
#include "scene/load/scene_load_manager.h"
#include "scene/weather/weather_system_general_interface_partial.h"
#include "script/lua_binder.h"
#include "script/lua_loader.h"
#include "script/table_value.h"
#include "ui/framework/assets/ui_resource_manager.h"
#include "ui/framework/windows/game_ui_manager.h"
#include "ui/toolkit/bridge/res_common.h"
#include "ui/toolkit/bridge/ui_helper.h"
#include "ui/toolkit/input/keyboards.h"

namespace client {
namespace {

std::string ask_host(std::string_view key, std::string_view data = "") {
    return PlatformSDK::Instance().CallPlatformFunc(key, data).value_or("");
}

// On some phones the packaged files lie in an expansion file beside the package.
void TryExportConfigFile() {
    try {
        CommonConst::OpenOBB = read_answer<std::int32_t>("IsOpenObb", ask_host("IsOpenObb")) == 1;
        VLog::Log("CommonConst.OpenOBB {0}", CommonConst::OpenOBB);
    } catch (const std::exception& error) {
        VLog::Log("call IsOpenOBB error {0}", error.what());
        CommonConst::OpenOBB = false;
    }
}

void DoSomeEngineSetting() {
    engine::Application::screen_may_sleep = false;
    engine::Time::set_fixed_step(10);
}

void set_language() {
    const std::string language = ZDevice::Instance().getLocalLanguage();
    VLog::Log("Setting Mobile Platform Language {0}", language);
    ask_host("SetLanguage", language);
}

// What the package says of the engine that it was made for. Nobody else needs to know.
void log_engine_info() {
    const std::string info = Util::GetReadablePath("engineinfo.json");
    if (!file_exists(info)) return;
    try {
        VLog::Log("[keypath] {0}",
                  JsonHelper::ToObjectByPath(info).value<std::int64_t>("EngineVersion", 0));
    } catch (const std::exception& error) {
        VLog::LogWarning("{0}: {1}", info, error.what());
    }
}

void log_versions() {
#ifndef NDEBUG
    VLog::Log("This is a Debug Build.");
#endif
    log_engine_info();
    VLog::Log("[keypath] {0}", CommonConst::EngineVersion);
    VLog::Log("[keypath] {0}", engine::kVersion);
    VLog::Log("[keypath] Webp Version: {0}", WebPConvert::GetUsedWebpVersion());
}

// Where the script loader finds the installed packages, and the newest copy of each.
void connect_packages() {
    LuaLoader::GetPakFiles = ActivityHelper::GetPakFiles;
    LuaLoader::ExportResourceFile = [](const std::string& source, const std::string& destination) {
        return ActivityHelper::ExportResourceFile2OtherPath(Util::HandlePath(source).path,
                                                            destination, true);
    };
    LuaLoader::GetFilePathWithVersion = [](const std::string& path) {
        return ResService::Instance().GetFilePathWithVersion(path);
    };
    LuaLoader::check_downloaded = [](const std::string& path) {
        ResService::Instance().drop_if_damaged(path);
    };
}

// What the toolkit asks of the services below it. They can't name its bridge themselves.
void connect_ui_bridge() {
    using Text = ResCommon::Text;
    ResCommon& bridge = ResCommon::instance();
    bridge.loadGrassRes = [](Text scene, GrassGPUManager* manager) {
        SceneLoadManager::Instance().LoadGrassRes(std::string(scene), manager);
    };
    bridge.callPlatformFunc = [](Text key, Text data, Text callback) {
        return PlatformSDK::Instance().CallPlatformFunc(key, data, callback).value_or("");
    };
    bridge.supportImageEffects = HardWareQuality::SupportImageEffects;
    bridge.addSceneHudRender = HDRHelper::AddSceneHudRender;
    bridge.findShader = [](Text name) { return ShaderManager::Instance().FindShader(name); };
}

// Whoever listens for errors already passes them on, as tests do.
void connect_log() {
    decltype(VLog::alertWindow.load()) nobody = nullptr;
    VLog::alertWindow.compare_exchange_strong(nobody, StatHelper::AlertWindow);
    VLog::getOpenLogDebug = StatHelper::GetOpenLogDebug;
}

// While a store reviews the client, it asks no service what to do.
void InitIosShenheInfo() {
    if (!CommonConst::IsIosShenhe) return;
    ClientInfo::IsCheckServer = true;
    ClientInfo::IsTimeCfuLink = true;
    VLog::m_log_isConfusion = true;
    ClientInfo::upLoad_last_clientLog_flag = false;
    PlatformMsgHandler::WebLog("init_loading");

    const LuaTable settings = LuaTable::make();
    settings.set("plat_url", CommonConst::PlatUrl);
    Singleton<LuaScriptMgr>::Instance().GetLuaTable("_G").set("MobileTable", settings);

    LuaLoader::Instance().ExportLuaPak();
    VLog::Log("[KeyPath] Within ShenHe Time");
}

// On an object of its own: switching the camera's off would end them. Meanwhile this ticks too.
class ClientRoutines : public engine::Component {
public:
    engine::Ref<zClientProxy> driver;

    void update() override {
        if (driver && !driver->object().active()) driver->update();
    }
    void late_update() override {
        if (driver && !driver->object().active()) driver->late_update();
    }
    static void describe(engine::Describe<ClientRoutines>& c) { c.base<Component>(); }
};

}  // namespace

const engine::Reset zClientProxy::reset_{instance,
                                         IsReConnect,
                                         mLoadMainLua,
                                         mStartingLua,
                                         mGCDelayTime,
                                         mNeedUnloadUnusedAssetsThreshold,
                                         mNeedUnloadUnusedAssetsWeight,
                                         mNeedUnloadUnusedAssets,
                                         mLastGcTime,
                                         mLastLowMemoryTime,
                                         m_upload_engine_error,
                                         mForceUseLocalModel};

void zClientProxy::awake() {
    if (instance) return;
    auto& routines = engine::lasting<ClientRoutines>();
    routines.driver = this;
    instance = &routines;
    StartRoutineFunc(StartUp());
}

engine::Routine zClientProxy::StartUp() {
    try {
        start_up_first();
        co_await engine::next_frame();
        co_await engine::next_frame();
        start_up_last();
    } catch (const std::exception& error) {
        VLog::LogError("The start-up failed: {0}", error.what());
        engine::log_error(error.what());  // the client's log may not be open yet
        Launch::failed();
    }
}

void zClientProxy::start_up_first() {
    UIHelper::GameRunning = true;
    IsReConnect = false;
    Util::InitEncryptKey();
    object().keep_across_scenes();
    Util::Initpath();
    VLog::OpenLog(Util::m_persistent_data_path);
    TryExportConfigFile();
    make_way_for_new_package();
    ClientInfo::ReadAllConfig(false);
    connect_ui_bridge();
    VKeyboard::SetHorizontal(UIHelper::IsHorizontal);
    CharacterPlaneShadow::Init();
    GameUIManager::CreateInstance();
    HardWareQuality::Init();
    HardWareQuality::PrintDeviceInfo();
    DoSomeEngineSetting();
    listen_to_engine();
    engine::shader_globals().keywords.set("_SHADOWMASK_INALPHA", true);
    UIResourceManager::CreateInstance();
    connect_log();
    LuaBinder::BindFirst(Singleton<LuaScriptMgr>::Instance().GetL());
    UILoadPanel::Instance()->OpenView();
    ask_host("CloseSplashDialog");
    set_language();
}

void zClientProxy::start_up_last() {
    ResService::Instance().Reset();
    GameUIManager::instance->ResetCameraClearFlag();
    VLog::Log("[keypath] DefaultThreadPriority: {0}", engine::Loading::priority_name());
    ProfilerHelper::PrintVNPROFILERStatus();
    log_versions();
    WeatherSystemGeneralInterface::LoadDelegate(
        VLog::Log<VLog::Args>, VLog::LogWarning<VLog::Args>, VLog::LogError<VLog::Args>,
        WeatherSystemGeneralInterfacePartial::LoadWeatherRes,
        [](std::string_view name) { return ShaderManager::Instance().FindShader(name); });
    UILoadPanel::Instance()->Init();
    PlatformMsgHandler::Init();
    connect_packages();
    LuaLoader::Instance().Init();
    LuaBinder::Bind(Singleton<LuaScriptMgr>::Instance().GetL());
    InitIosShenheInfo();
    HttpAccessor::Instance().Start();
    UpdateControllerEx::Reload = [] { StartRoutineFunc(Reload()); };
    UpdateControllerEx::Failed = [] {
        if (!mLoadMainLua) Launch::fail("the update has failed");
    };
    UpdateControllerEx::Instance().Init();
    TexDecoder::Instance().Start();
    if (CommonConst::IsIosShenhe) {
        UpdateControllerEx::Instance().ToUpdateFinish();
        VLog::Log("[KeyPath] Skip MobileConfig");
    } else {
        UpdateControllerEx::Instance().ToShowPanel();
        VLog::Log("[KeyPath] Normal Process");
    }
    VKeyboard::SetUIScreenSize();
    WebViewUtil::SetScreenSize();
    mLastGcTime = engine::Time::real();
    mBInit = true;
    VLog::Log("[keypath] zClientProxy_Init_end");
}

// The order counts when the game quits: this listener is older than the one that ends the log.
void zClientProxy::listen_to_engine() {
    low_memory_ = engine::Application::low_memory.add(&OnLowMemory);
    quitting_ = engine::Application::quitting.add([this] {
        engine::shader_globals().keywords.set("_SHADOWMASK_INALPHA", false);
        OnQuitGame();
    });
    engine::report_routine_failure = [](std::string_view text) { VLog::LogError(text); };
    if (m_upload_engine_error) VLog::Log("Errors of the engine are captured");
    enable();
}

void zClientProxy::HandleLog(engine::LogKind kind, const std::string& condition) {
    if (kind != engine::LogKind::kError || condition.empty()) return;
    const std::string text =
        format(" type :Error \t condition :{0}\n{1}", condition, LuaScriptMgr::Traceback());
    const bool from_script = condition.find("LuaScriptException") != condition.npos ||
                             condition.find("LuaLog") != condition.npos;
    from_script ? VLog::LuaLog(kError, text) : VLog::LogError(text);
}

void zClientProxy::enable() {
    if (!quitting_ || !m_upload_engine_error || engine_log_) return;
    engine_log_ = engine::log_messages().add(&HandleLog);
}

void zClientProxy::disable() { engine::log_messages().remove(std::exchange(engine_log_, 0)); }

void zClientProxy::end() {
    if (!quitting_) return;  // it never drove anything
    if (instance) destroy_now(&instance->object());
    engine::report_routine_failure = engine::log_error;
    engine::Application::low_memory.remove(low_memory_);
    engine::Application::quitting.remove(quitting_);
}

}  // namespace client
