#include "core/files/files.h"
#include "core/settings/client_info.h"
#include "core/util/util.h"
#include "core/z_client_proxy.h"
#include "platform/platform_sdk.h"
#include "resources/update/ui_load_panel.h"
#include "resources/update/update_controller_ex.h"
#include "script/lua_script_mgr.h"

namespace client {

bool ClientInfo::CheckClientNeedUpdate() {
    // Lets the studio run a client that is older than its servers want.
    if (file_exists(Util::m_data_path() + "/../StreamingAssets/switch.mode")) return false;
    switch (UpdateOption) {
        case ForceUpdateOption::NO_UPDATE:
            VLog::Log("key-path>>>>>>>> app no need to force update");
            break;
        case ForceUpdateOption::NEED_CONFIRM_UPDATE:
            UILoadPanel::Instance()->popUpdateAlertView(false);
            break;
        case ForceUpdateOption::FORCE_UPDATE:
            VLog::Log("key-path>>>>>>>> app need force update");
            UILoadPanel::Instance()->popUpdateAlertView(true);
            return true;
    }
    return false;
}

bool PlatformSDK::CheckClientUpdate() const {
    return ClientInfo::IsUpdateAfterLogin && ClientInfo::CheckClientNeedUpdate();
}

void PlatformSDK::ReStartResourceUpdate() const {
    zClientProxy::IsReConnect = true;
    // What was put off until after the login comes now, and what was switched off with it.
    if (ClientInfo::bSkipUpdate) ClientInfo::ReadPlatformConfig();
    Singleton<LuaScriptMgr>::Instance().SetLuaUpdateFun("");
    UILoadPanel::Instance()->OpenView();
    UILoadPanel::Instance()->Init();
    UpdateControllerEx::Instance().ToShowPanel();
}

}  // namespace client
