// `PlatformMsgHandler`: hears the host activity and the engine's application events. It sits on the
// scene object "GameMain", and the host calls its handlers by their names (`HostActivity`).
//
//     PlatformMsgHandler::Init();       // at start-up, when scripts can be asked
//
// Answers of the account's service reach `PlatformSDK` from here. They may carry secrets, so the
// log tells only their length. Everything runs on the main thread, between frames.
//
// Content can't make one: its callbacks would reach all that the host may do here.
#pragma once

#include <cstdint>
#include <ctime>
#include <string>
#include <string_view>

#include "engine/reset.h"
#include "engine/scene/component.h"

namespace client {

class HttpForm;

class PlatformMsgHandler : public engine::Component {
public:
    static inline bool is_open_vncrash = false;  // the host watches for crashes

    // Puts the handler onto "GameMain" if there is none, and has the host watch for crashes when
    // the platform's configuration wants that. From here on, callbacks of the host arrive, and the
    // log ends when the application quits: after what was told of that before.
    static void Init();
    static PlatformMsgHandler* GetInstance();  // null when there is no "GameMain"

    // Tells the studio's statistics how far the player has come. Nobody waits for the answer.
    static void WebLog(std::string_view ac);  // in net/http/event_beacon.cpp

    // Sends the log of the run before to the studio, or the system's log of it. Each goes out once
    // a run, and nobody hears how it went. Implemented in resources/log_upload.cpp.
    static void StartPostUpload(std::string_view platUserName);
    static void StartPostLogcat(std::string_view platUserName);

    // Sends the profilers' reports, which are written for it, as often as it is called: those of
    // the windows to that address, those of the network to the studio. Throws when a report can't
    // be written. Implemented in diag/profilers/profiler_upload.cpp.
    static void StartPostUIProfilerFile(const std::string& url);
    static void StartPostNetProfilerFile();
    static void StartPostProfilerFile(const std::string& path, const std::string& url);

    // Where the reports of the network go; nowhere while this is empty.
    static inline std::string net_profiler_url;

    // Posts a form with a whole file as its last part, beside the game. Without the file the form
    // goes alone. Nobody hears how it went.
    static void PostData(const std::string& url, HttpForm form, std::string_view part,
                         const std::string& file);

    // Keeps the text of a crash report in a file of its own. One of that moment stays as it is:
    // then this throws `std::system_error`. No text is no report.
    static void BackUpDumpFile(std::time_t time, std::string_view text);

    // Where logs of the distributor "78" go, whatever the launch configuration says.
    static inline std::string log_report_url;

    // "2g", "3g", "4g", "wifi" or "default"; a mobile connection goes first.
    static std::string GetNetType();

    // ---- What the host calls ----
    void LoginResult(const std::string& result);
    void CallScriptFunc(const std::string& msg);
    void DYJBHS(const std::string& msg);
    void HttpGetResponse(const std::string& response);
    void ImagePicker_OnPickFinish(const std::string& file_name);  // in media/image_picker.cpp
    void IflytekVoiceHelper_OnVoiceFinish(const std::string& result);
    void IflytekVoiceHelper_OnVolumeChange(const std::string& volume);
    void SoundRecorderHelper_OnRecordFinish(const std::string& result);
    void SoundRecorderHelper_VolumeChanged(const std::string& volume);
    void AndroidJavaLog(const std::string& line);
    void QuitGame();
    void ClearVersionFile();  // ends the application too
    // Empties the folder. Links in it go, but not what they lead to.
    void DeleteDir(const std::string& path);
    void OnStart() { log_step("OnStart"); }
    void OnPause() { log_step("OnPause"); }
    void OnStop() { log_step("OnStop"); }
    void OnRestart() { log_step("OnRestart"); }
    void OnResume() { log_step("OnResume"); }

    // ---- What the engine tells ----
    void awake() override;
    void enable() override;
    void update() override;
    void end() override;
    void OnApplicationPause(bool pauseStatus);
    void OnApplicationFocus(bool focus);
    static void OnApplicationQuit();

    static void describe(engine::Describe<PlatformMsgHandler>& c);

private:
    static inline bool is_upload_last_log = false;
    static inline bool is_upload_logcat = false;

    bool isPause = false;
    bool isFocus = false;
    int paused_ = 0, focused_ = 0;  // the numbers of its listeners

    static void log_step(std::string_view step);
    static const engine::Reset reset_;
};

}  // namespace client
