/*
 * Gathers the switches, timers and memory tools for testers in one lasting component and opens
 * them to scripts. Each frame it passes on waiting errors and counts the frame; at the end of a
 * counting interval it also renews the memory figures, if the debug display is on. The error
 * window and the frame rate panel are made on demand by their switches. Some switches belong to
 * the class and not to the component, so they can be read without an instance.
 */
#include "diag/stats/stat_helper.h"

#include "core/log/vlog.h"
#include "core/z_client_proxy.h"
#include "diag/stats/error_window.h"
#include "diag/stats/memory_text.h"
#include "diag/stats/performance_module.h"
#include "diag/stats/static_panel.h"
#include "diag/stats/wdgt_debug.h"
#include "effects/manager/fx_manager.h"
#include "effects/pool_manager.h"
#include "engine/application/time.h"
#include "engine/object/describe.h"
#include "engine/scene/lasting.h"
#include "model/model_hierarchy_manager.h"
#include "model/spawn/model_resource_manager.h"
#include "model/template_factory_manager.h"
#include "platform/zdevice.h"
#include "script/lua_script_mgr.h"

namespace client {

const engine::Reset StatHelper::reset_{mErrorPrint, m_upload_lua_error, mOpenLogDebug};

StatHelper::StatHelper() : OverlayStep(this) {}

StatHelper& StatHelper::Instance() { return engine::lasting<StatHelper>(); }

void StatHelper::start() {
    // Without this the first interval would begin at 0. A first frame at 40 seconds would end it
    // at once, with a rate of 1 / 40 = 0.025.
    fps_.since = engine::Time::real();
    object().add_component<WDGTDebug>();
}

void StatHelper::update() {
    // Stands before the early return, so errors move on in each frame, whatever the display does.
    post_waiting_errors();
    // count() has to stay on the left: it runs in each frame, and behind `showDebugUI` it would
    // miss frames while the display is off. The figures below are thus read at most twice a
    // second.
    if (!fps_.count(engine::Time::real()) || !showDebugUI) return;
    mUsedMemory = ZDevice::Instance().GetUsedMemory();
    heap_ = engine::Profiler::memory();
}

// ---- Switches ----

void StatHelper::SetHideAllEffect(bool hide) { FxManager::hide_all_effects = hide; }
bool StatHelper::GetHideAllEffect() const { return FxManager::hide_all_effects; }

void StatHelper::SetOpenLogDebug(bool open) {
    VLog::Log("set log debug : {0}", open);
    mOpenLogDebug = open;
}

void StatHelper::SetOpenLogModelDebug(bool open) {
    VLog::Log("set model log debug : {0}", open);
    mOpenLogModelDebug = open;
}

void StatHelper::SetOpenLogEffectDebug(bool open) {
    VLog::Log("set effect log debug : {0}", open);
    mOpenLogEffectDebug = open;
}

void StatHelper::ChangeFPSPanelState() {
    // Flipped first, so the new value decides whether the panel is made or destroyed.
    mOpenFpsPanel = !mOpenFpsPanel;
    if (mOpenFpsPanel) {
        StaticPanel::CreateInstance();
    } else {
        StaticPanel::Destroy();
    }
}

// Switching on also makes the window's component, without which errors would only wait. Switching
// off leaves the component in place.
void StatHelper::SetNeedShowErrorWindow(bool show) {
    mErrorPrint = show;
    if (show) ErrorWindow::CreateInstance();
}

// ---- Timers ----

void StatHelper::BeginTimer(std::string_view name) {
    // Beginning a name again overwrites its earlier start.
    m_item_list[std::string(name)] = engine::Time::real();
}

// Logs milliseconds but returns seconds: begun at 12.0 and ended at 12.25, it stores 250, logs
// 250.00ms and returns 0.25.
float StatHelper::EndTimer(std::string_view name) {
    const std::string key(name);
    const auto begun = m_item_list.find(key);
    // A name that was never begun gives 0. The start isn't removed, so a timer can be ended
    // several times, each time measured from the same beginning.
    const double elapsed = begun == m_item_list.end() ? 0 : engine::Time::real() - begun->second;
    const double milliseconds = m_show_item_list[key] = elapsed * 1000;
    VLog::Log("[key_stat] {0}: {1:F2}ms", name, milliseconds);
    return float(elapsed);
}

// ---- Memory ----

void StatHelper::DoLowMemory() {
    zClientProxy::ImmediateClearCache({0, 0, 0});
    zClientProxy::DoUnloadUnusedAssets(false);
    Singleton<LuaScriptMgr>::Instance().LuaGC();
}

void StatHelper::CleanAllTemplateCaches() {
    VLog::Log("CleanAllTemplateCaches!!!!");
    PoolManager::Instance().ClearAllCache(false);
    FxManager::Instance().ReleaseAllCacheEffectTexture();
    TemplateFactoryManager::GetInstance().ImmediateReleaseAllUnUsedFactory();
    ModelResourceManager::GetInstance().ImmediateReleaseAllUnUsedCache();
    // Comes last, because assets that the caches still held would count as used and stay loaded.
    zClientProxy::DoUnloadUnusedAssets(false);
}

void StatHelper::PrintMemoryDetail() {
    const PerformanceModule& figures = PerformanceModule::Instance();
    const engine::Profiler::Memory heap = engine::Profiler::memory();
    // The same heap appears in two units, first in whole units of 1,048,576 bytes, then in units
    // of 1,024,000. For 104,857,600 bytes in use the line has 100 and then 102.4.
    VLog::Log("PSS Memory:{0}  Allocate/Reserved Memory:{1}/{2} usedTarx / TotalTarx: {3}/{4}",
              ZDevice::Instance().GetUsedMemory(), figures.GetTotalAllocatedMemory(),
              figures.GetTotalReservedMemory(), thousands_of_kilobytes(heap.in_use),
              thousands_of_kilobytes(heap.reserved));
}

void StatHelper::GetModelRootNodeAllInfo() {
    VLog::Log("log model root info");
    ModelHierarchyManager::Instance().GetModelRootNodeAllInfo();
}

void StatHelper::GetModelTemplatePoolNodeAllInfo() {
    VLog::Log("log model template info");
    ModelHierarchyManager::Instance().GetModelTemplatePoolNodeAllInfo();
}

// The names in quotes are what scripts call, so they have to stay when a method is renamed. Static
// functions are wrapped in lambdas that take the component and ignore it, which lets scripts call
// them on the instance like the rest. `mErrorPrint` is written through SetNeedShowErrorWindow(),
// so that setting it from a script also makes the window, while `m_upload_lua_error` is simply
// stored.
void StatHelper::describe(engine::Describe<StatHelper>& c) {
    using S = StatHelper;
    using Text = std::string_view;
    c.base<Component>()
        .function<[] { return &Instance(); }>("Instance")
        .property<&S::showDebugUI>("showDebugUI")
        .property<[] { return mErrorPrint.load(); },
                  [](bool on) { Instance().SetNeedShowErrorWindow(on); }>("mErrorPrint")
        .property<[] { return m_upload_lua_error.load(); },
                  [](bool on) { m_upload_lua_error = on; }>("m_upload_lua_error")
        .function<&S::SetHideAllEffect>("SetHideAllEffect", "hide")
        .function<&S::GetHideAllEffect>("GetHideAllEffect")
        .function<&S::SetOpenLogDebug>("SetOpenLogDebug", "open")
        .function<[](S&) { return GetOpenLogDebug(); }>("GetOpenLogDebug")
        .function<&S::SetOpenLogModelDebug>("SetOpenLogModelDebug", "open")
        .function<&S::GetOpenLogModelDebug>("GetOpenLogModelDebug")
        .function<&S::SetOpenLogEffectDebug>("SetOpenLogEffectDebug", "open")
        .function<&S::GetOpenLogEffectDebug>("GetOpenLogEffectDebug")
        .function<&S::BeginTimer>("BeginTimer", "name")
        .function<&S::EndTimer>("EndTimer", "name")
        .function<[](S&, Text type, Text text, bool isUpload) {
            AlertWindow(type, text, isUpload);
        }>("AlertWindow", "type, text, isUpload")
        .function<[](S&, Text type, Text text) { upLoadError(type, text); }>("upLoadError",
                                                                             "type, text")
        .function<[](S&, Text text) { return StrToMD5(text); }>("StrToMD5", "text")
        .function<&S::DoLowMemory>("DoLowMemory")
        .function<&S::CleanAllTemplateCaches>("CleanAllTemplateCaches")
        .function<&S::PrintMemoryDetail>("PrintMemoryDetail")
        .function<&S::GetModelRootNodeAllInfo>("GetModelRootNodeAllInfo")
        .function<&S::GetModelTemplatePoolNodeAllInfo>("GetModelTemplatePoolNodeAllInfo")
        // Scripts may call these, and nothing happens.
        .function<[](S&, Text /*test*/, Text /*configuration*/, Text /*address*/, int /*port*/) {}>(
            "OpenGraphTool", "test, configuration, address, port")
        .function<[](S&) {}>("OpenBusinessReport")
        .function<[](S&, Text /*name*/) {}>("BeginSample", "name")
        .function<[](S&) {}>("EndSample")
        .handler<&S::ChangeFPSPanelState>("ChangeFPSPanelState");
}

}  // namespace client
