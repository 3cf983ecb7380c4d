/*
 * Drives the loading screen, whose view is written in Lua: the Show functions pass their arguments
 * on to script functions, while the window state, the bar's value and the lookup of texts are kept
 * here. Instance() creates the component and runs the view's script; OpenView() then reads the
 * texts and opens the view. Each frame update() moves the shown value towards _percentage and sets
 * IsProcessEnd once it is full, which the last step of the update waits for. After an error,
 * RestartResUpdate() begins the flow anew.
 */
#include "resources/update/ui_load_panel.h"

#include <algorithm>

#include "core/files/file_helper_ex.h"
#include "core/settings/common_const.h"
#include "engine/application/application.h"
#include "engine/application/time.h"
#include "engine/object/describe.h"
#include "engine/scene/scene_object.h"
#include "platform/platform_sdk.h"
#include "platform/zdevice.h"
#include "resources/store/res_service.h"
#include "resources/update/update_controller_ex.h"
#include "resources/update/update_res.h"
#include "script/lua_script_mgr.h"

namespace client {
namespace {

LuaScriptMgr& scripts() { return Singleton<LuaScriptMgr>::Instance(); }

template <typename... Args>
void call_view(std::string_view function, const Args&... args) {
    scripts().CallLuaFunction(function, args...);
}

template <typename T>
void read(const LuaTable& table, std::string_view key, T& value) {
    // A missing key leaves the value as it was, so the caller's default stands.
    if (auto found = table.get<T>(key)) value = std::move(*found);
}

}  // namespace

const engine::Reset UILoadPanel::reset_{windowStat, default_language, _timeStep, _sliderStep};

// Creates the object on the first call, and again if the reference has become empty. The reference
// is set before the scripts are read, so that a call from there finds this object and does not
// make a second one.
UILoadPanel* UILoadPanel::Instance() {
    static engine::Ref<UILoadPanel> instance;
    if (!instance) {
        engine::SceneObject* const object = engine::SceneObject::create("UILoadPanel");
        object->keep_across_scenes();
        instance = object->add_component<UILoadPanel>();
        read_scripts();
    }
    return instance.get();
}

void UILoadPanel::read_scripts() {
    auto view = FileHelperEx::ReadAllBytesInStreamingAsset("platform/PlatformLoadingView.lua");
    // Has to run before the pace is read below, so that settings made by the view's script count.
    scripts().DoFile(view, "PlatformLoadingView");
    scripts().GetLuaTable("_G").set("application_platform", std::string("Android"));
    const LuaTable pace = scripts().GetLuaTable("platform_update_setting");
    read(pace, "platform_time_step", _timeStep);
    read(pace, "platform_slider_step", _sliderStep);
}

void UILoadPanel::awake() {
    // Coming back to the application retries at once after any error, without waiting for the rest
    // that UpdateErrorState counts down.
    focused_ = engine::Application::focused.add([this](bool focused) {
        if (!focused || !UpdateControllerEx::Instance().IsUpdateError()) return;
        VLog::Log("[KeyPath] OnApplicationFocus reconnect");
        RestartResUpdate();
    });
}

// The handler holds this object's address, so it must not outlive it.
void UILoadPanel::end() { engine::Application::focused.remove(focused_); }

// Runs the text script. If it cannot be read or fails to run, the stored copy is dropped if it is
// damaged, and the one from the streaming assets is run in its place. The default language is read
// last, so that one set by the script takes effect.
void UILoadPanel::read_texts() {
    constexpr const char* kTexts = "misc/loading.lua";
    auto texts = FileHelperEx::ReadScript(kTexts);
    std::string error;
    if (texts) scripts().DoFile(texts, kTexts, &error);
    if (!texts || !error.empty()) {
        VLog::Log("[KeyPath] Read loading.lua error, reloading from streamingassets");
        ResService::Instance().drop_if_damaged(kTexts);
        texts = FileHelperEx::ReadAllBytesInStreamingAsset(kTexts);
        scripts().DoFile(texts, kTexts);
    }
    const LuaTable globals = scripts().GetLuaTable("_G");
    globals.set("application_default_language", ZDevice::Instance().getLocalLanguage());
    read(globals, "default_language", default_language);
}

// Texts and resources are loaded before the view opens. IsShowComplete comes last because
// ShowLoadingPanelState starts the flow as soon as it sees it. A second call while the view is
// open is logged and changes nothing.
void UILoadPanel::OpenView() {
    if (windowStat == WindowStat::Open) {
        return VLog::LogError("Attemp Open Loading View twice");
    }
    read_texts();
    windowStat = WindowStat::Open;
    IsProcessEnd = false;
    // Both start equal, so update() draws nothing until the target is raised.
    _processbarValue = _percentage = 0.01f;
    UpdateRes::LoadRes();
    call_view("OpenPlatformLoadingView");
    IsShowComplete = true;
}

void UILoadPanel::Destroy() {
    if (windowStat == WindowStat::Close) return;
    windowStat = WindowStat::Close;
    // Keeps update() from sending bar values to a view that is closed.
    IsProcessEnd = true;
    UpdateRes::UnloadRes();
    call_view("ClosePlatformLoadingView");
}

void UILoadPanel::update() {
    if (IsProcessEnd) return;
    // Counts hundredths of a second: a frame of 0.02 seconds adds 2. Unscaled time keeps the bar
    // moving when the game's time is slowed or stopped.
    _processTime += engine::Time::unscaled_delta() * 100;
    // The bar only moves forward here: a target below the shown value, or above 1, is passed over.
    // At most one step is made per frame, and only when more than _timeStep has gone by since the
    // last.
    if (_percentage > _processbarValue && _percentage <= 1 && _processTime > _timeStep) {
        // The last step is cut to the target: from 0.50 with a step of 0.1 and a target of 0.55 it
        // goes to 0.55, not 0.60.
        _processbarValue = std::min(_processbarValue + _sliderStep, _percentage);
        _processTime = 0;
        call_view("SetPlatformProcess", _processbarValue);
    }
    // Tested on the shown value, not the target, so whoever waits for IsProcessEnd goes on only
    // after the bar has been drawn full.
    if (_processbarValue >= 1) {
        VLog::Log("[KeyPath] Loading Process 100% Finish!");
        IsProcessEnd = true;
    }
}

void UILoadPanel::ShowLoadCircle(bool isShow) { PlatformSDK::Instance().ShowLoadCircle(isShow); }

void UILoadPanel::ShowTips(std::string_view tips) { call_view("ShowPlatformTopTips", tips); }
void UILoadPanel::ShowUpdateTips(std::string_view tips) {
    call_view("ShowPlatformUpdateTips", tips);
}
void UILoadPanel::ShowErrTips(std::string_view tips) { call_view("ShowPlatformErrTips", tips); }
void UILoadPanel::ShowSimpleTipsPanel(std::string_view text) {
    call_view("ShowPlatformSimpleTipsPanel", text);
}
void UILoadPanel::CloseSimpletipsPanel() { call_view("ClosePlatformSimpletipsPanel"); }

void UILoadPanel::popUpdateAlertView(bool isForce) {
    call_view("popPlatformUpdateAlertView", isForce);
}
void UILoadPanel::ShowForceUpdateButton(bool isShow, bool isForce) {
    call_view("ShowPlatformForceUpdateButton", isShow, isForce);
}
void UILoadPanel::ShowConfirmUpdateButton(bool isShow, std::int64_t size,
                                          std::function<void(bool)> callback) {
    // Stored before the view is called, so that an answer finds it in place. Each call replaces
    // the earlier callback, also one that hides the button.
    UpdateRes::confirmCallback = std::move(callback);
    call_view("ShowConfirmUpdateButton", isShow, size);
}

void UILoadPanel::ResetProcessbar() { call_view("ResetPlatformProcessbar"); }

// Looks in the table of the device's language, or in that of default_language if there is none.
// The choice is made for the whole table: a key that is missing from the device's language gives
// the fallback, not the text of the default language.
std::string UILoadPanel::text(std::string_view key, std::string_view otherwise) {
    const std::string language = ZDevice::Instance().getLocalLanguage();
    LuaTable texts = scripts().GetLuaTable("LoadingModule." + language);
    if (texts) {
        VLog::Log("ReadLoadingModuleString--->The local language is \"{0}\" and loaded.", language);
    } else {
        texts = scripts().GetLuaTable("LoadingModule." + default_language);
        VLog::Log(
            "The local language is \"{0}\", but it not in LanguageMapTable, the loaded language is "
            "\"{1}\".",
            language, default_language);
    }
    if (auto found = texts.get<std::string>(key)) return *found;
    VLog::Log("Read Config Error {0}, key = {1}", texts ? "no such text" : "no texts", key);
    return std::string(otherwise);
}

void UILoadPanel::RestartResUpdate() {
    UpdateControllerEx& update = UpdateControllerEx::Instance();
    // Both the focus handler and the countdown call this. Whichever comes first leaves the error
    // step, and the other then does nothing.
    if (!update.IsUpdateError()) return;
    VLog::Log("[KeyPath] RestartResUpdate");
    ShowErrTips("");
    ResetProcessbar();
    // Comes before the hand-over, since FirstTimeGameState asks the service as soon as it is
    // entered.
    ResService::Instance().Reset();
    // While a store reviews the client there is no service to ask.
    CommonConst::IsIosShenhe ? update.ToUpdateFinish() : update.ToFirstTimeGame();
}

// The quoted names are the ones under which the members are registered, so they have to stay the
// same when a C++ member is renamed.
void UILoadPanel::describe(engine::Describe<UILoadPanel>& c) {
    c.base<engine::Component>()
        .property<&UILoadPanel::Instance>("Instance")
        .property<&UILoadPanel::IsShowComplete>("IsShowComplete")
        .property<&UILoadPanel::IsProcessEnd>("IsProcessEnd")
        .function<&UILoadPanel::OpenView>("OpenView")
        .function<&UILoadPanel::Init>("Init")
        .function<&UILoadPanel::Destroy>("Destroy")
        .function<&UILoadPanel::ShowLoadCircle>("ShowLoadCircle", "isShow")
        .function<&UILoadPanel::ShowTips>("ShowTips", "tips")
        .function<&UILoadPanel::ShowTopTips>("ShowTopTips", "text")
        .function<&UILoadPanel::ShowUpdateTips>("ShowUpdateTips", "tips")
        .function<&UILoadPanel::ShowErrTips>("ShowErrTips", "tips")
        .function<&UILoadPanel::ShowSimpleTipsPanel>("ShowSimpleTipsPanel", "text")
        .function<&UILoadPanel::CloseSimpletipsPanel>("CloseSimpletipsPanel")
        .function<&UILoadPanel::popUpdateAlertView>("popUpdateAlertView", "isForce")
        .function<&UILoadPanel::ShowForceUpdateButton>("ShowForceUpdateButton", "isShow, isForce")
        .function<&UILoadPanel::ShowConfirmUpdateButton>("ShowConfirmUpdateButton",
                                                         "isShow, size, callback")
        .function<&UILoadPanel::SetProcess>("SetProcess", "percent")
        .function<&UILoadPanel::ResetProcessbar>("ResetProcessbar")
        .function<&UILoadPanel::InitProcessBarStep>("InitProcessBarStep")
        .function<&UILoadPanel::SetDownLoadFinishProcessBarStep>("SetDownLoadFinishProcessBarStep")
        .function<&UILoadPanel::UnshowViewBg>("UnshowViewBg")
        .function<[](UILoadPanel&, std::string_view key, std::optional<std::string> otherwise) {
            // Callers by this name may leave the fallback out, whereas text() needs one.
            return text(key, otherwise.value_or(""));
        }>("ReadLoadingModuleString", "key, otherwise");
}

}  // namespace client
