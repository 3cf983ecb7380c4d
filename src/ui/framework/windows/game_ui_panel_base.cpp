/*
 * Passes a window's life on to the Lua scripts. `set_ResourceReady` notes the frame, the group
 * sets `mCanOpen`, and `late_update` waits for both before it announces the display once; from
 * then on it runs only `updateCall`.
 */
#include "ui/framework/windows/game_ui_panel_base.h"

#include "engine/application/time.h"
#include "engine/object/describe.h"
#include "engine/scene/scene_object.h"
#include "script/lua_script_mgr.h"

namespace client {
namespace {

LuaScriptMgr& scripts() { return Singleton<LuaScriptMgr>::Instance(); }

}  // namespace

void GameUIPanelBase::set_ResourceReady(bool ready) {
    mResourceReady = ready;
    dispayFrameCount = engine::Time::frame();
}

void GameUIPanelBase::OnLoadCallback() {
    scripts().CallLuaFunction("OnWindowLoadCallback", PanelIndex, &object());
}

void GameUIPanelBase::OnDisplay() { scripts().CallLuaFunction("OnWindowDisplay", PanelIndex); }

void GameUIPanelBase::OnClose() { scripts().CallLuaFunction("OnWindowClose", PanelIndex); }

void GameUIPanelBase::late_update() {
    if (!mResourceReady) return;
    // A copy is called, so a script may replace or clear `updateCall` while it runs.
    if (mDisplayed || !mCanOpen) return engine::LuaFunction(updateCall).call();
    // Ready in frame 100 means announced in frame 101 at the earliest.
    if (engine::Time::frame() == dispayFrameCount) return;
    mDisplayed = true;
    mCanOpen = false;
    OnDisplay();
}

void GameUIPanelBase::describe(engine::Describe<GameUIPanelBase>& c) {
    c.base<Component>()
        .property<&GameUIPanelBase::updateCall>("updateCall", "")
        .property<&GameUIPanelBase::PanelIndex>("PanelIndex")
        .property<&GameUIPanelBase::ResourceReady, &GameUIPanelBase::set_ResourceReady>(
            "ResourceReady");
}

}  // namespace client
