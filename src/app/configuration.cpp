// Where each key of the two configuration scripts goes.

#include <algorithm>
#include <ctime>

#include "app/launch.h"
#include "core/files/file_helper_ex.h"
#include "core/log/vlog.h"
#include "core/settings/client_info.h"
#include "core/settings/common_const.h"
#include "core/settings/common_proxy.h"
#include "core/text/text.h"
#include "core/z_client_proxy.h"
#include "diag/console/tcp_remote_server.h"
#include "diag/profilers/game_perform_test_module.h"
#include "diag/stats/stat_helper.h"
#include "effects/manager/fx_manager.h"
#include "engine/application/device.h"
#include "engine/graphics/fonts/character_table.h"
#include "model/avatar/my_avatar.h"
#include "net/http/confuse_param_util.h"
#include "net/http/http_accessor.h"
#include "platform/platform_msg_handler.h"
#include "platform/platform_sdk.h"
#include "resources/download/download_queue.h"
#include "resources/download/www_downloader2.h"
#include "resources/store/res_service.h"
#include "scene/load/scene_load_manager.h"
#include "script/lua_script_mgr.h"
#include "script/table_value.h"
#include "ui/framework/assets/ui_resource_manager.h"
#include "ui/framework/richtext/ui_richlabel.h"
#include "ui/toolkit/bridge/ui_helper.h"
#include "ui/toolkit/text/ui_label.h"
#include "ui/toolkit/text/ui_label_sdf_ext.h"
#include "ui/toolkit/ui_draw_call.h"

namespace client {
namespace {

LuaScriptMgr& scripts() { return Singleton<LuaScriptMgr>::Instance(); }

// Gives what went wrong in the script, if anything did.
std::string run(std::optional<Bytes> script, const std::string& file) {
    // There are two ways to fail: a missing file throws, while an error in the script comes back
    // as text, and an empty text means that it ran. LoadEngineConfig() tells the two apart.
    if (!script) throw ScriptError("there is no " + file);
    std::string fault;
    scripts().DoFile(script, file, &fault);
    return fault;
}

// As the day is written in the configuration: yyyymmdd.
int today() {
    const std::time_t now = std::time(nullptr);
    std::tm day{};
    localtime_r(&now, &day);
    // tm_year counts from 1900 and tm_mon from 0, so tm_mon 2 and tm_mday 5 add 305 to the year's
    // ten thousands. In this form a later day is always the larger number, so days can be compared
    // as integers. The day is that of the device's own time zone.
    return (day.tm_year + 1900) * 10000 + (day.tm_mon + 1) * 100 + day.tm_mday;
}

void read_orientation(const LuaTable& common) {
    // Written before anything is decided, so that scripts find the key either way: "0" stays
    // unless the screen turns out to be horizontal.
    common.set("is_horizontal", std::string("0"));
    const std::string answer =
        PlatformSDK::Instance().CallPlatformFunc("GetOrientation").value_or("");
    const int width = engine::Screen::width(), height = engine::Screen::height();
    // The platform's word goes first, and the size of the screen decides only when it says
    // nothing. An answer of "portrait" on a screen of 1920 by 1080 stays vertical; with no answer
    // the same screen is horizontal, and a square one is not.
    if (answer == "landscape" || (answer.empty() && width > height)) {
        ClientInfo::IsHorizontal = true;
        common.set("is_horizontal", std::string("1"));
    }
    VLog::Log(
        "[Engine KeyPath] Game is {0}. The PlatformSDK_CallPlatformFunc_GetOrientation is {1}. The "
        "Screen_width and Screen_height are {2}, {3}.",
        ClientInfo::IsHorizontal ? "Horizontal Screen" : "Vertical Screen", answer, width, height);
}

// While the store reviews the client, it shows nothing that isn't in the package.
void read_review_period(const LuaTable& common) {
    // Without the key the switch keeps the value it had.
    if (const TableValue on(common, "is_ios_shenhe"); on) {
        CommonConst::IsIosShenhe = on.integer() == 1;
    }
    const TableValue last_day(common, "shenhe_end_time");
    // With no last day the switch above stands as it is, for as long as the script says so.
    if (!last_day) return;
    CommonConst::ShenheEndTime = last_day.integer();
    VLog::Log("[KeyPath]  ShenheEndTime {0} , NowTime {1}", CommonConst::ShenheEndTime, today());
    if (!CommonConst::IsIosShenhe) return;
    // The last day itself still counts; the period is over on the day after. This can only turn
    // the switch off, since a switch that is off has returned already.
    CommonConst::IsIosShenhe = CommonConst::ShenheEndTime >= today();
    VLog::Log(CommonConst::IsIosShenhe ? "[KeyPath] Within ShenHe Time"
                                       : "[KeyPath] No Longer Within ShenHe Time");
}

// The studio's services for reports: who sells the game says where each is, and the paths below are
// theirs.
void read_report_services(const LuaTable& common) {
    // Joins a server and a path with exactly one slash, however many the server ends with:
    // "host//" and "/api/analysisresult" give "host/api/analysisresult". An empty server gives an
    // empty address and not a bare path.
    const auto address = [&](const char* server, std::string_view path) {
        std::string root = TableValue(common, server).only_a_text();
        while (root.ends_with('/')) root.pop_back();
        return root.empty() ? root : root.append(path);
    };
    PlatformMsgHandler::log_report_url = address("log_report_server", "/report_k3game.php");
    PlatformMsgHandler::net_profiler_url =
        address("net_profiler_server", "/control/profiler_reporter_net.php");
    GamePerformTestModule::analysis_url = address("analysis_server", "/api/analysisresult");
    // Unlike the others this is a root to add to, so it keeps one slash at its end.
    GamePerformTestModule::ftp_root = address("analysis_ftp_server", "/");
}

// A number that keeps the client from starting would also keep it from fetching a better one.
void read_threads(const char* key, int& count) {
    constexpr int kMost = 32;
    ClientInfo::ReadConfigNumber(key, count);
    // Whatever number is there after reading is brought into range, a default too: 0 becomes 1,
    // and 100 becomes 32.
    count = std::clamp(count, 1, kMost);
}

void read_stack_size() {
    // These are 512 KiB and 64 MiB. A script that asks for 1000 bytes gets 524288.
    constexpr int kLeast = 1 << 19, kMost = 1 << 26;  // bytes; encrypted connections need some
    int& size = HttpAccessor::threadStackSize;
    ClientInfo::ReadConfigNumber("thread_stack_size", size);
    // size is a reference to the accessor's own setting, so this one line gives the same bounded
    // number to both the accessor and the downloader.
    WWWDownloader2::threadStackSize = size = std::clamp(size, kLeast, kMost);
}

void read_sdf_corrections() {
    // Read straight into its place, so a 0 is taken here, unlike for the factors below.
    ClientInfo::ReadConfigFloat("sdf_baseline_correction", UILabelSDFExt::baselineCorrection);
    // A missing factor stays as it is: with 0, letters or words would fall together.
    const auto factor = [](const char* key, float& value) {
        float read = 0;
        ClientInfo::ReadConfigFloat(key, read);
        // A 0 written in the script can't be told from a missing key, and both leave the factor
        // alone.
        if (read != 0) value = read;
    };
    factor("sdf_advance_correction", UILabelSDFExt::advanceCorrection);
    factor("sdf_space_correction", UILabelSDFExt::sdfSpaceMultiplier);
    factor("effect_advance_percentage_addition", UILabelSDFExt::effect_advance);
}

void read_remote_console() {
    const bool on = ClientInfo::ReadConfigBool("enable_remote_debug");
    if (on) {
        int port = -1;
        ClientInfo::ReadConfigNumber("remote_listener_port", port);
        // -1 stands for no port in the script, and the server then keeps its own. The port has to
        // be set before the listener starts.
        if (port != -1) TCPRemoteServer::listenerPort = port;
        TCPRemoteServer::StartListener();
    }
    VLog::Log("Open RemoteDebug:{0}", on);
}

void read_ui_cache_times() {
    ClientInfo::ReadConfigDouble("EngineModule.atlas_min_cache",
                                 UIResourceManager::MinResCacheTime);
    ClientInfo::ReadConfigDouble("EngineModule.atlas_max_cache",
                                 UIResourceManager::MaxResCacheTime);
    // The cache time starts out at the shortest one, so this has to follow the reading of
    // MinResCacheTime.
    UIResourceManager::set_ResCacheTime(UIResourceManager::MinResCacheTime);
    ClientInfo::ReadConfigDouble("EngineModule.icon_cache", UIResourceManager::IconCacheTime);
}

void read_label_settings() {
    std::string font;
    ClientInfo::ReadConfigString("EngineModule.force_default_font_name", font);
    // An empty name forces nothing, so the labels go on with the fonts they name.
    if (!font.empty()) {
        UILabel::set_ForceDefaultFontName(font);
        VLog::Log("Use force Default Font Name [{0}]", font);
    }
    ClientInfo::ReadConfigNumber("EngineModule.auto_use_bitmap_max_font",
                                 UILabel::autoUseBitmapMaxFontSize);
    VLog::Log("Auto Use BitMap Font Max Font Size = {0}", UILabel::autoUseBitmapMaxFontSize);

    std::string standard;
    ClientInfo::ReadConfigString("EngineModule.label_standard_char", standard);
    // An empty setting falls back to three characters. The first of the string becomes
    // standardChar, which is the closing bracket in that case, so the order of the characters
    // matters.
    WDGTText::standardString = to_utf16(standard.empty() ? ")_-" : standard);
    WDGTText::standardChar = engine::character_at(WDGTText::standardString, 0);
}

}  // namespace

const engine::Reset ClientInfo::reset_{DitchName,
                                       LocalSDKVersion,
                                       ConfigUrl,
                                       ConfigUrl2,
                                       StaticUrl,
                                       ResConfigVer,
                                       LoginMode,
                                       login_in_loading,
                                       nowifi_download_tips,
                                       bIsAppstore,
                                       bNoLoadingLogo,
                                       logoPositionX,
                                       logoPositionY,
                                       open_report_statics,
                                       IsHorizontal,
                                       resRoot,
                                       resRootBak,
                                       remoteResVersion,
                                       bOpenUrlRewrite,
                                       UpdateOption,
                                       forceUpdateUrl,
                                       IsUpdateAfterLogin,
                                       bSkipUpdate,
                                       IsOpenDllUpdate,
                                       IsCheckServer,
                                       sdkVersion,
                                       upLoad_clientLog_url,
                                       upLoad_last_clientLog_flag,
                                       IsPrivateCfuLink,
                                       IsTimeCfuLink};

// Runs the platform's script and reads it, then does the same with the engine's. On a reload each
// table is emptied before its script runs again, so a key that has gone from the script doesn't
// live on with its old value. The first two steps catch their own errors, so the engine's settings
// are read even if the platform's failed.
void ClientInfo::ReadAllConfig(bool reload) {
    if (reload) scripts().ClearTable("PlatformTable");
    ReadPlatformConfig();
    // Has to come after the platform's script, which may have set this switch either way.
    if (Launch::without_update) CommonConst::IsIosShenhe = true;
    if (reload) scripts().ClearTable("ConfigTable");
    LoadEngineConfig();
    try {
        // A throw in here costs only the settings not yet read; those already taken stay.
        ReadEngineConfig();
    } catch (const std::exception& error) {
        VLog::LogWarning("ReadEngineConfig exception. {0}", error.what());
    }
}

// The whole body is one try block. An error goes to the log and no further, so the caller carries
// on; settings assigned before it keep their new values, and those after it their old ones.
void ClientInfo::ReadPlatformConfig() try {
    VLog::Log("ReadPlatformConfig");
    const std::string file = "platform/platform.lua";
    const std::string fault = run(FileHelperEx::ReadAllBytesInStreamingAsset(file), file);
    // Makes an error in the script end the same way as a missing file, in the handler at the
    // bottom.
    if (!fault.empty()) throw ScriptError(fault);
    const LuaTable common = scripts().GetLuaTable("PlatformTable.common");
    if (!common) throw ScriptError("there is no table PlatformTable.common");

    // There are two kinds of helper here. text and is_on give a value to assign whether or not the
    // key is there, so a missing key overwrites the setting; those named if_there leave the
    // setting as it was. Choose by whether a default has to survive.
    const auto text = [&](const char* key) { return TableValue(common, key).only_a_text(); };
    const auto is_on = [&](const char* key) { return TableValue(common, key).integer() == 1; };
    const auto if_there = [&](const char* key, auto use) {
        if (const TableValue value(common, key); value) use(value);
    };
    const auto flag_if_there = [&](const char* key, bool& flag) {
        if_there(key, [&](const TableValue& value) { flag = value.integer() == 1; });
    };
    const auto number_if_there = [&](const char* key, int& number) {
        if_there(key, [&](const TableValue& value) { number = value.integer(); });
    };

    LoginMode = TableValue(common, "login_mode").integer();
    DitchName = text("ditch_name");
    ConfigUrl = text("config_url");
    ConfigUrl2 = text("config_url2");
    IsPrivateCfuLink = is_on("is_sssprivate_link");
    VLog::Log("The http about IsConfuseLink = {0}.", IsPrivateCfuLink);
    VLog::m_log_isConfusion = is_on("log_isConfusion");
    VLog::Log("The VLog log_isConfusion  = {0}.", VLog::m_log_isConfusion.load());
    LocalSDKVersion = text("sdk_version");
    bSkipUpdate = is_on("skip_update");
    read_orientation(common);
    // A copy for the interface, so it has to be taken after read_orientation() has decided.
    UIHelper::IsHorizontal = IsHorizontal;
    number_if_there("res_config_ver", ResConfigVer);
    // Set first and then overwritten only if the key is there, so scenes are downloaded unless the
    // script says otherwise. The next switch is the other way round: only a 1 turns it on.
    CommonProxy::bSceneResDownload = true;
    flag_if_there("scene_res_download", CommonProxy::bSceneResDownload);
    CommonProxy::bPlayResDownload = is_on("play_res_download");
    StaticUrl = text("plat_url_device_static");
    bIsAppstore = is_on("appstore");
    bNoLoadingLogo = is_on("no_loading_logo");
    number_if_there("logo_position_x", logoPositionX);
    number_if_there("logo_position_y", logoPositionY);
    if_there("sound_path",
             [](const TableValue& value) { CommonProxy::sound_path = value.only_a_text(); });
    flag_if_there("opensdk_in_loading", login_in_loading);
    flag_if_there("nowifi_download_tips", nowifi_download_tips);
    // One key feeds two flags, this one and the interface's own, so that both agree.
    flag_if_there("open_report_statics", open_report_statics);
    flag_if_there("open_report_statics", UIHelper::openReportStatics);
    read_review_period(common);
    if_there("plat_url", [](const TableValue& value) { CommonConst::PlatUrl = value.text(); });
    if_there("request_key",
             [](const TableValue& value) { ConfuseParamUtil::myKey = value.text(); });
    if_there("request_iv", [](const TableValue& value) { ConfuseParamUtil::myIV = value.text(); });
    // Overrides what is_sssprivate_link said above, so it must stay below it. It only turns the
    // two on; any other value leaves them alone.
    if (is_on("force_open_cfslinkl")) IsPrivateCfuLink = IsTimeCfuLink = true;
    read_report_services(common);
} catch (const std::exception& error) {
    VLog::LogError("Load platform error, stop the game : {0}", error.what());
}

// Tries the script that ReadScript() finds, then the one in the package. An error in the first
// script and a missing first script both lead to the packaged one, the former by the returned text
// and the latter by the handler. Nothing derived from std::exception leaves this function, so
// ReadAllConfig() goes on to read the table whatever came of it.
void ClientInfo::LoadEngineConfig() {
#ifdef NDEBUG
    // The build chooses the script: with NDEBUG defined it is the plain one, otherwise the one for
    // debugging.
    const std::string file = "scriptspak/engineconfig.lua";
#else
    const std::string file = "scriptspak/engineconfig_debug.lua";
#endif
    VLog::Log("Load EngineConfig from {0}", file);
    const auto run_packaged = [&] {
        // Done on every fallback, before the packaged script is read.
        ResService::Instance().drop_if_damaged(file);
        return run(FileHelperEx::ReadAllBytesInStreamingAsset(file), file);
    };
    try {
        std::string fault = run(FileHelperEx::ReadScript(file), file);
        if (fault.empty()) return;
        VLog::LogError(
            "EngineConfig Lua may have compile error, try load engineconfig from read only path, "
            "error = {0}",
            fault);
        fault = run_packaged();
        if (fault.empty()) return;
        VLog::LogError("Load engineconfig error, stop the game, error = {0}", fault);
    } catch (const std::exception& error) {
        VLog::LogError("Load engineconfig error, try to reload engineconfig from asset : {0}",
                       error.what());
        // A throw inside a handler isn't caught by that same try. It would pass through
        // ReadAllConfig(), which calls this outside its own try, and the engine's settings would
        // not be read.
        try {
            run_packaged();
        } catch (const std::exception& again) {
            VLog::LogError("Load engineconfig error, stop the game : {0}", again.what());
        }
    }
}

void ClientInfo::ReadEngineConfig() {
    VLog::Log("Read EngineConfig");
    // A missing key of these turns the switch off, or on for `otherwise`.
    const auto flag = [](const char* key, bool otherwise = false) {
        ReadConfigBool(key, otherwise);
        return otherwise;
    };

    read_threads("EngineModule.http_thread", HttpAccessor::threadNum);
    // A size of 0 counts as not given and leaves the built-in one; the buffer size below is
    // treated alike.
    if (const int size = ReadConfigNumber("EngineModule.size_allow_resume_download")) {
        WWWDownloader2::sizeAllowResumeDownload = size;
    }
    read_threads("EngineModule.max_download_thread_count", DownloadQueue::m_download_thread_num);
    ReadConfigNumber("EngineModule.download_max_retry_time",
                     DownloadQueue::m_download_max_retry_time);
    if (const int size = ReadConfigNumber("EngineModule.download_buffer_size")) {
        WWWDownloader2::downloadBufferSize = size;
    }
    ReadConfigNumber("EngineModule.use_ASTC_packaging_effects",
                     FxManager::Instance().use_ASTC_packaging_effects);
    StatHelper::Instance().SetNeedShowErrorWindow(flag("PrintModule.error_printer"));
    VLog::m_out_to_console = flag("PrintModule.out_to_console");
    StatHelper::m_upload_lua_error = flag("upload_lua_error");
    zClientProxy::m_upload_engine_error = flag("upload_engine_error");
    // Read straight into the setting and not through flag(), so the value already there takes the
    // place of a default.
    ReadConfigBool("open_vncrash", PlatformMsgHandler::is_open_vncrash);
    VLog::m_log_by_stream_write = flag("log_by_stream_write");
    VLog::m_log_by_agent = flag("log_by_agent_write");
    read_remote_console();
    VLog::m_log_to_xcode_logcat = flag("m_log_to_xcode_logcat");
    ResService::set_BResReadOutSide(ReadConfigBool("read_out_res_first"));
    VLog::Log("ResService BResReadOutSide: {0}", ResService::BResReadOutSide());
    // The one switch here that is on when the script doesn't mention it.
    WWWDownloader2::BCheckMd5 = flag("check_md5", true);
    const int limit = ReadConfigNumber("res_download_timeout_second");
    // Anything below 1 would leave no time to download, so 0 or -5 becomes 120 seconds, while 1 is
    // taken as it is.
    CommonProxy::ResDownloadTimeoutSecond = limit < 1 ? 120 : limit;
    read_sdf_corrections();
    VLog::Log("upload_lua_error: {0}, upload_engine_error: {1}",
              StatHelper::m_upload_lua_error.load(), zClientProxy::m_upload_engine_error);
    read_ui_cache_times();
    read_label_settings();
    ReadConfigBool("EngineModule.use_const_bounds", UIDrawCall::useConstBounds);
    VLog::Log("UI DrawCall use const boundingbox! {0}", UIDrawCall::useConstBounds);
    ReadConfigBool("EngineModule.use_const_bounds", UIHelper::betterListTrimNeverDown);
    ReadConfigBool("late_load_scene_shader", SceneLoadManager::LateLoadShader);
    VLog::Log("SceneLoadManager.LateLoadShader {0}", SceneLoadManager::LateLoadShader);
    VLog::Log("BetterList never trim down {0}", UIHelper::betterListTrimNeverDown);
    // Read this late, so the lines logged above still follow the earlier value.
    VLog::m_out_to_file = flag("PrintModule.out_to_file");
    VLog::Log("VLog.m_out_to_file {0}", VLog::m_out_to_file.load());
    ReadConfigBool("EngineModule.enable_avatar_blend", MyAvatar::EnableTransparentBlend);
    VLog::Log("MyAvatar.EnableTransparentBlend: {0}", MyAvatar::EnableTransparentBlend);
    read_stack_size();
    // Comes from a constant of the client and not from the script.
    UIRichlabel::isWordWrapEnabled = CommonConst::IsWordWrapEnabled;
    // Only ever turned on here; a missing key or a false one doesn't turn it off.
    if (ReadConfigBool("lua_object_statistic")) CommonConst::set_LuaObjectStatistic(true);

    const LuaTable config = scripts().GetLuaTable("ConfigTable");
    // A missing table is noticed only here, after most settings have been read. The throw is
    // caught in ReadAllConfig(), and only the two settings below are passed over.
    if (!config) throw ScriptError("there is no table ConfigTable");
    if (const TableValue path(config, "lua_key_path"); path) {
        // A reference, so trimming and replacing work on the setting itself: " a\b " ends up as
        // "a/b". Without the key the path stays as it was.
        std::string& key_path = CommonProxy::lua_key_path;
        key_path = trimmed(path.text());
        std::replace(key_path.begin(), key_path.end(), '\\', '/');
    }
    ReadConfigBool("EngineModule.open_database_sync_off",
                   ResService::Instance().BOpenDatabaseWithSyncOff);
}

}  // namespace client
