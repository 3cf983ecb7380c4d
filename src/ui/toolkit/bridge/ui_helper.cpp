/*
 * Gives the hooks into Lua their default targets and describes to scripts the switches and
 * developer aids of `UIHelper`. Work on the Lua side goes through `Util` or straight to the live
 * Lua state, while the settings of the event camera are looked up through `uiCamera` at each
 * access.
 */
#include "ui/toolkit/bridge/ui_helper.h"

#include "core/settings/client_info.h"
#include "core/util/util.h"
#include "engine/graphics/cameras/camera.h"
#include "engine/object/describe.h"
#include "engine/reset.h"
#include "engine/scene/scene_object.h"
#include "ui/toolkit/input/ui_camera.h"

namespace client {

// A reference, not a copy: a write through either name is seen through both.
bool& UIHelper::IsCheckServer = ClientInfo::IsCheckServer;

std::function<void(std::string_view)> UIHelper::doLuaString = &Util::DoLuaString;

// Follows Lua's calling order: first the function, then the arguments from first to last, then the
// call with their count. Two arguments give function, a, b and `run(2, 0)`, where 0 means that no
// results are kept. An empty function returns before the Lua state is touched.
std::function<void(const engine::LuaFunction&, const std::vector<engine::Value>&)>
    UIHelper::callLuaFunction =
        [](const engine::LuaFunction& function, const std::vector<engine::Value>& arguments) {
            if (!function) return;
            const int count = static_cast<int>(arguments.size());
            engine::lua::Call call(*engine::lua::State::live(), count);
            function.push(call.L);
            for (const engine::Value& argument : arguments) {
                engine::lua::Convert<engine::Value>::push(call.L, argument);
            }
            call.run(count, 0);
        };

namespace {

using H = UIHelper;
// Stands below the definitions of `doLuaString` and `callLuaFunction`: statics of one file are
// initialised in order, so both already hold their defaults here.
const engine::Reset reset{H::betterListTrimNeverDown, H::is_open_hook, H::uiCamera,
                          H::showLuaWindow,           H::doLuaString,  H::callLuaFunction,
                          H::getTransparentVersion,   H::findShader};

// Null while no UI camera is set, and also when the camera's object carries no `UICamera`; callers
// have to test it.
UICamera* ui_events() {
    return H::uiCamera ? H::uiCamera->object().component<UICamera>() : nullptr;
}

}  // namespace

std::string UIHelper::GetStackTraceModelName() { return Util::GetStackTraceModelName(); }

// Runs as Lua source, so it needs a global `loginfo` on the script side, which receives the
// traceback.
void UIHelper::PrintLuaStack() { Util::DoLuaString("loginfo(debug.traceback())"); }

// The quoted names are what scripts use, so changing one breaks the scripts that mention it.
// Members that aren't listed, such as `uiCamera` and `callLuaFunction`, aren't offered here.
void UIHelper::describe(engine::Describe<UIHelper>& c) {
    using R = UIHelper;
    c.constructor<>()
        .function<&UICamera::lastEventPosition>("GetLastTouchPosition")
        .property<[] { return ui_events() && ui_events()->debug; },
                  [](bool on) {
                      // Without an event camera the write is dropped, just as the getter then
                      // reads false.
                      if (ui_events()) ui_events()->debug = on;
                  }>("debugCamera")
        .property<&R::isOpenRecord>("isOpenRecord")
        .property<&R::beginRecord>("beginRecord")
        .property<&R::endRecord>("endRecord")
        .function<[](engine::LuaFunction function) { return function; }>(
            "BeginRecord", "callback(name: string, type: integer)")
        .function<[](engine::LuaFunction function) { return function; }>("EndRecord",
                                                                         "callback(tips: string)")
        .property<&R::openInterceptChar>("openInterceptChar")
        .property<&R::openUIProfiler>("openUIProfiler")
        .property<&R::openDetailProfiler>("openDetailProfiler")
        .property<&R::openPanelProfiler>("openPanelProfiler")
        .property<&R::openUIRectProfiler>("openUIRectProfiler")
        .property<&R::openUIRichLabelProfiler>("openUIRichLabelProfiler")
        .property<&R::openReportStatics>("openReportStatics")
        .property<&R::UIUseAsynDecode>("UIUseAsynDecode")
        .property<&R::openWindowSyn>("openWindowSyn")
        .property<&R::ForceOpenFrameCount>("ForceOpenFrameCount")
        .property<&R::GameRunning>("GameRunning")
        .property<&R::IsHorizontal>("IsHorizontal")
        .function<&R::GetStackTraceModelName>("GetStackTraceModelName")
        .function<&R::PrintLuaStack>("PrintLuaStack")
        .function<&R::ShowLuaTestWindow>("ShowLuaTestWindow")
        .function<[](std::string_view /*content*/, std::string_view /*name*/) {}>("BeginSample",
                                                                                  "content, name")
        .function<[] {}>("EndSample");
}

}  // namespace client
