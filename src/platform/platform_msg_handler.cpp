/*
 * Takes the host's calls and the engine's application events and hands them on: login results and
 * messages to `PlatformSDK`, web answers to `HostRequests`, voice and recording to their services.
 * `Init` puts the component in place and hooks `HostActivity::deliver` into the frame events. From
 * then on `update` keeps the waiting requests and script messages moving, while pausing and
 * returning are told to the scripts, to the SDK's callbacks and, for a pause, to the save.
 */
#include "platform/platform_msg_handler.h"

#include <cstdio>
#include <filesystem>
#include <system_error>
#include <vector>

#include "core/log/vlog.h"
#include "core/text/local_time.h"
#include "core/text/text.h"
#include "core/util/util.h"
#include "core/z_client_proxy.h"
#include "engine/application/application.h"
#include "engine/application/log.h"
#include "engine/object/describe.h"
#include "engine/reset.h"
#include "engine/scene/frame.h"
#include "engine/scene/scene.h"
#include "platform/bridge_text.h"
#include "platform/host_activity.h"
#include "platform/host_requests.h"
#include "platform/platform_sdk.h"
#include "platform/services/iflytek_voice_helper.h"
#include "platform/services/sound_recorder.h"
#include "platform/zdevice.h"
#include "script/lua_script_mgr.h"

namespace client {
namespace {

// A missing table throws, which `Init` logs, while a missing key just means no. The value may be a
// number or text: 1 turns the switch on, 0 leaves it off, and text is first read as a number by
// `read_answer`.
bool read_crash_switch() {
    constexpr std::string_view kKey = "open_vncrash";
    const LuaTable common = Singleton<LuaScriptMgr>::Instance().GetLuaTable("PlatformTable.common");
    if (!common) throw std::runtime_error("there is no PlatformTable.common");
    const auto value = common.get<LuaValue>(kKey);
    if (!value) return false;
    if (const auto number = value->as<int>()) return *number != 0;
    return read_answer<std::int32_t>(kKey, value->as<std::string>()) != 0;
}

int hearing = 0, quitting = 0;  // its listeners
// The numbers go back to 0 along with the listeners; otherwise `Init` would take them for still
// present and add none after a reset.
const engine::Reset reset{[] {
    engine::Frame::events.remove(std::exchange(hearing, 0));
    engine::Application::quitting.remove(std::exchange(quitting, 0));
}};

}  // namespace

// A member of the class, since two of the fields it resets are private.
const engine::Reset PlatformMsgHandler::reset_{is_open_vncrash, log_report_url, net_profiler_url,
                                               is_upload_last_log, is_upload_logcat};

void PlatformMsgHandler::Init() {
    engine::SceneObject* home = engine::Scene::find("GameMain");
    if (home && !home->component<PlatformMsgHandler>()) home->add_component<PlatformMsgHandler>();
    if (home) home->keep_across_scenes();  // the host goes on calling it

    // One test serves both listeners, as they are added and removed together. A second `Init`
    // therefore doesn't deliver anything twice.
    if (!hearing) {
        hearing = engine::Frame::events.add(HostActivity::deliver);
        quitting = engine::Application::quitting.add(PlatformMsgHandler::OnApplicationQuit);
    }

    try {
        is_open_vncrash = read_crash_switch();
    } catch (const std::exception& error) {
        // A configuration that can't be read doesn't stop the start: the switch keeps the value it
        // had.
        VLog::Log("Read Config Error: {0}", error.what());
    }
    VLog::Log("PlatformMsgHandler Init, is_open_vncrash: {0}", is_open_vncrash);
    if (!is_open_vncrash) return;
    VLog::Log("open_vncrash");
    PlatformSDK::Instance().CallPlatformFunc("OpenCrashReport");
}

PlatformMsgHandler* PlatformMsgHandler::GetInstance() {
    static engine::Ref<PlatformMsgHandler> instance;
    // Looked up again as long as there is none, so a call before `Init` doesn't fix the answer at
    // null.
    if (!instance) {
        const engine::SceneObject* home = engine::Scene::find("GameMain");
        instance = home ? home->component<PlatformMsgHandler>() : nullptr;
    }
    return instance.get();
}

std::string PlatformMsgHandler::GetNetType() {
    const ZDevice& device = ZDevice::Instance();
    const bool is_2g = device.is2GConnected(), is_3g = device.is3GConnected(),
               is_4g = device.is4GConnected(), is_wifi = device.isWifiConnected();
    // The first match wins: with both 3g and wifi connected the answer is "3g". "default" means
    // that none of the four is.
    return is_2g ? "2g" : is_3g ? "3g" : is_4g ? "4g" : is_wifi ? "wifi" : "default";
}

void PlatformMsgHandler::LoginResult(const std::string& result) {
    PlatformSDK::Instance().nativeLoginCallback(result);
}

// Takes the same way as `DYJBHS`; the two differ in the log line alone.
void PlatformMsgHandler::CallScriptFunc(const std::string& msg) {
    VLog::Log("AndroidBaseLib CallBack message:" + length_only(msg));
    PlatformSDK::Instance().DYJBHS(msg);
}

void PlatformMsgHandler::DYJBHS(const std::string& msg) {
    VLog::Log("IOSBaseLib CallBack message:" + length_only(msg));
    PlatformSDK::Instance().DYJBHS(msg);
}

void PlatformMsgHandler::HttpGetResponse(const std::string& response) {
    VLog::Log("HttpGetResponse callback response = {0}", length_only(response));
    HostRequests::take_answer(response);
}

void PlatformMsgHandler::IflytekVoiceHelper_OnVoiceFinish(const std::string& result) {
    IflytekVoiceHelper::Instance().OnVoiceFinish(result);
}

void PlatformMsgHandler::IflytekVoiceHelper_OnVolumeChange(const std::string& volume) {
    // Text that isn't a whole number is dropped here, whereas the recorder below gets its volume
    // as the text it came in.
    if (const auto number = read_whole_number(volume)) {
        IflytekVoiceHelper::Instance().OnVolumeChange(*number);
    }
}

void PlatformMsgHandler::SoundRecorderHelper_OnRecordFinish(const std::string& result) {
    SoundRecorder::Instance().nativeOnRecordFinish(result);
}

void PlatformMsgHandler::SoundRecorderHelper_VolumeChanged(const std::string& volume) {
    SoundRecorder::Instance().nativeOnVolumeChanged(volume);
}

void PlatformMsgHandler::AndroidJavaLog(const std::string& line) { VLog::Log(line); }

void PlatformMsgHandler::QuitGame() {
    VLog::Log("QuitGame begin");
    engine::Application::quit();
}

void PlatformMsgHandler::ClearVersionFile() { engine::Application::quit(); }

void PlatformMsgHandler::DeleteDir(const std::string& path) {
    namespace fs = std::filesystem;
    std::vector<fs::path> files;
    for (const fs::directory_entry& entry : fs::directory_iterator(path)) {
        // `is_directory` follows links, so a link to a folder would pass for one. The second test
        // puts it among the files, where `fs::remove` takes away the link itself.
        if (entry.is_directory() && !entry.is_symlink()) {
            fs::remove_all(entry.path());
        } else {
            files.push_back(entry.path());
        }
    }
    // The folder's own files go last: if a subfolder can't be removed, `remove_all` throws and
    // they are all still there.
    for (const fs::path& file : files) fs::remove(file);
}

void PlatformMsgHandler::BackUpDumpFile(std::time_t time, std::string_view text) {
    if (text.empty()) return;
    const std::string folder = Util::GetWritablePath("dump");
    std::filesystem::create_directories(folder);
    const std::string path = folder + "/dump" + local_time_for_names(time) + ".plcrash";
    // The "x" makes the call fail when the file exists, so a report with the same time in its name
    // isn't overwritten. The "e" closes the file in programs that this process starts.
    std::FILE* const file = std::fopen(path.c_str(), "wbxe");
    const bool written = file && std::fwrite(text.data(), 1, text.size(), file) == text.size();
    // Closing writes out what is still buffered, so it has to succeed too. An opened file is
    // closed even when the write fell short, because `written` is tested last.
    if (file && std::fclose(file) == 0 && written) return;
    throw std::system_error(errno, std::generic_category(), path);
}

// The host's own steps, such as `OnPause`, end here as a log line. `isPause` follows the engine's
// event instead.
void PlatformMsgHandler::log_step(std::string_view step) {
    VLog::Log("PlatformMsgHandler>>>>><<<<< {0} -> ", step);
}

void PlatformMsgHandler::awake() {
    using engine::Application;
    // Both listeners hold `this`, so `end` has to remove them before the component is gone.
    paused_ = Application::paused.add([this](bool paused) { OnApplicationPause(paused); });
    focused_ = Application::focused.add([this](bool focus) { OnApplicationFocus(focus); });
}

void PlatformMsgHandler::enable() { isPause = isFocus = false; }

void PlatformMsgHandler::update() {
    // Gives up a request whose time is over. The next call passes on messages that came before the
    // scripts were ready, which no further message from the host may trigger.
    HostRequests::update();
    PlatformSDK::Instance().tell_scripts();
}

void PlatformMsgHandler::end() {
    engine::Application::paused.remove(paused_);
    engine::Application::focused.remove(focused_);
}

void PlatformMsgHandler::OnApplicationPause(bool pauseStatus) {
    isPause = pauseStatus;
    VLog::Log("OnApplicationPause {0} {1}", isPause, isFocus);
    Singleton<LuaScriptMgr>::Instance().CallLuaFunction("OnBackstageFlag", pauseStatus);
    const PlatformSDK& sdk = PlatformSDK::Instance();
    isPause ? sdk.CallPauseEvent() : sdk.CallReBackEvent();
    // The save comes last, after the scripts and the SDK's callback have had their turn. Coming
    // back saves nothing.
    if (pauseStatus) zClientProxy::save_all();
}

void PlatformMsgHandler::OnApplicationFocus(bool focus) {
    isFocus = focus;
    engine::log_info(format("OnApplicationFocus  {0}  {1}", isPause, isFocus));
}

void PlatformMsgHandler::OnApplicationQuit() { VLog::QuitGame(); }

// The strings are the names the host calls, so a changed one cuts that call off even though the
// method is still there. Both platforms' log calls share one handler. The static methods, such as
// `StartPostUpload`, aren't registered here.
void PlatformMsgHandler::describe(engine::Describe<PlatformMsgHandler>& c) {
    c.base<engine::Component>()
        .handler<&PlatformMsgHandler::LoginResult>("LoginResult")
        .handler<&PlatformMsgHandler::CallScriptFunc>("CallScriptFunc")
        .handler<&PlatformMsgHandler::DYJBHS>("DYJBHS")
        .handler<&PlatformMsgHandler::HttpGetResponse>("HttpGetResponse")
        .handler<&PlatformMsgHandler::ImagePicker_OnPickFinish>("ImagePicker_OnPickFinish")
        .handler<&PlatformMsgHandler::IflytekVoiceHelper_OnVoiceFinish>(
            "IflytekVoiceHelper_OnVoiceFinish")
        .handler<&PlatformMsgHandler::IflytekVoiceHelper_OnVolumeChange>(
            "IflytekVoiceHelper_OnVolumeChange")
        .handler<&PlatformMsgHandler::SoundRecorderHelper_OnRecordFinish>(
            "SoundRecorderHelper_OnRecordFinish")
        .handler<&PlatformMsgHandler::SoundRecorderHelper_VolumeChanged>(
            "SoundRecorderHelper_VolumeChanged")
        .handler<&PlatformMsgHandler::AndroidJavaLog>("AndroidJavaLog")
        .handler<&PlatformMsgHandler::AndroidJavaLog>("IosOcLog")
        .handler<&PlatformMsgHandler::QuitGame>("QuitGame")
        .handler<&PlatformMsgHandler::ClearVersionFile>("ClearVersionFile")
        .handler<&PlatformMsgHandler::DeleteDir>("DeleteDir")
        .handler<&PlatformMsgHandler::OnStart>("OnStart")
        .handler<&PlatformMsgHandler::OnPause>("OnPause")
        .handler<&PlatformMsgHandler::OnStop>("OnStop")
        .handler<&PlatformMsgHandler::OnRestart>("OnRestart")
        .handler<&PlatformMsgHandler::OnResume>("OnResume");
}

}  // namespace client
