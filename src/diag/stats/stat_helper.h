// `StatHelper`: the small helpers that developers and testers use in the running game.
//
//     local stats = StatHelper.Instance()
//     stats.showDebugUI = true             -- frame rate, memory and counts on the screen
//     stats:BeginTimer("login")
//     stats:EndTimer("login")              -- logs "[key_stat] login: 1500.00ms"
//
// It also takes the log's errors (stat_helper_errors.cpp). While the error window is on, up to six
// of the scripts' errors wait for it; while uploads are on, each error goes to the studio once in a
// run, up to 200 of them. With both off an error costs two looks at a switch.
//
// There is one, on an object that stays across scenes. Main thread, except for what says otherwise.
#pragma once

#include <atomic>
#include <optional>
#include <string>
#include <string_view>
#include <unordered_map>

#include "core/settings/common_const.h"
#include "diag/stats/frame_rate.h"
#include "engine/application/profiler.h"
#include "engine/graphics/overlay/overlay.h"
#include "engine/reset.h"
#include "engine/scene/component.h"

namespace client {

struct HttpRequestResult;

class StatHelper : public engine::Component, public engine::OverlayStep {
public:
    StatHelper();
    static StatHelper& Instance();  // made on first use

    // ---- Switches ----

    // From now on effects are empty objects, and models get none.
    void SetHideAllEffect(bool hide);
    bool GetHideAllEffect() const;

    // Whether `VLog::LogDebug` logs. Any thread may ask.
    void SetOpenLogDebug(bool open);
    static bool GetOpenLogDebug() { return mOpenLogDebug; }

    // Only scripts read these two.
    void SetOpenLogModelDebug(bool open);
    bool GetOpenLogModelDebug() const { return mOpenLogModelDebug; }
    void SetOpenLogEffectDebug(bool open);
    bool GetOpenLogEffectDebug() const { return mOpenLogEffectDebug; }

    bool GetShowFPSPanel() const { return mOpenFpsPanel; }
    void ChangeFPSPanelState();

    // ---- Timers ----

    void BeginTimer(std::string_view name);
    float EndTimer(std::string_view name);  // seconds; 0 for one that never began

    // ---- Errors ----

    static inline std::atomic<bool> mErrorPrint = false;         // they wait for the window
    static inline std::atomic<bool> m_upload_lua_error = false;  // those that may be are uploaded

    void SetNeedShowErrorWindow(bool show);

    // Any thread: what others report is posted with the next frame.
    static void AlertWindow(std::string_view type, std::string_view text, bool isUpload);
    static void upLoadError(std::string_view type, std::string_view text);
    static std::string StrToMD5(std::string_view text);
    static void AsyncHttpResponse(const HttpRequestResult& result);

    // For the window. The first is empty when there is none.
    static bool NeedShowErrorWindow();
    static std::string GetFirstErrorInfo();
    static void RemoveFirstErrorInfo();

    // ---- Memory ----

    void DoLowMemory();  // unlike the driver's, it shortens cache times without a limit
    void CleanAllTemplateCaches();
    void PrintMemoryDetail();

    // To the log, after `SetOpenLogDebug(true)`: the objects of all models, and of the templates.
    void GetModelRootNodeAllInfo();
    void GetModelTemplatePoolNodeAllInfo();

    // ---- On the screen (stat_helper_overlay.cpp) ----

    bool showDebugUI = CommonConst::EnableStatDebugInfo;

    // Each draws its button and, while that is on, its lines from `y` on, which moves below them.
    void NormalDebugSwitch(int& y, int step);
    void DetailDebugSwitch(int& y, int step);
    void LuaProfilerSwitch(int& y);

    void start() override;
    void update() override;
    void draw_overlay() override;
    static void describe(engine::Describe<StatHelper>& c);

private:
    using Times = std::unordered_map<std::string, double>;

    static void post_waiting_errors();

    static inline std::atomic<bool> mOpenLogDebug = false;
    bool mOpenLogModelDebug = false, mOpenLogEffectDebug = false;
    bool mOpenFpsPanel = CommonConst::OpenFPSPanel;

    Times m_item_list;       // when each timer began
    Times m_show_item_list;  // milliseconds that each measured last

    bool mShowNormlDebugUI = false, mShowDetailDebugUI = false, mOpenLuaProfiler = false;
    FrameRate fps_;
    int mUsedMemory = 0;  // MB
    engine::Profiler::Memory heap_;

    static const engine::Reset reset_;
};

}  // namespace client
