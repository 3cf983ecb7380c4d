#include "resources/update/launch/launch_settings.h"

#include "core/data/release_signature.h"
#include "core/settings/client_info.h"
#include "native/release_line.h"
#include "platform/zdevice.h"
#include "resources/store/res_service.h"
#include "script/lua_script_mgr.h"

namespace client {
namespace {

LuaTable settings() { return Singleton<LuaScriptMgr>::Instance().GetLuaTable("MobileTable"); }

}  // namespace

void run_launch_settings(std::string_view lua, std::string_view release) {
    LuaScriptMgr& scripts = Singleton<LuaScriptMgr>::Instance();
    const std::string script = std::string(lua).append(release);
    if (!may_run_script(as_bytes(script), native::kLaunchSettings)) {
        throw ScriptError("the studio didn't release the launch configuration's script");
    }
    if (!scripts.DoString(script)) throw ScriptError("the launch configuration's script failed");
    const LuaTable table = settings();
    if (!table) throw ScriptError("the launch configuration defines no MobileTable");
    VLog::Log("[keypath] {0}", lua);
    VLog::Log("[keypath]remote_version = {0}", table.get<int>("remote_version").value_or(0));
}

void apply_launch_settings() {
    const LuaTable table = settings();
    const auto number = [&table](std::string_view key) { return table.get<int>(key).value_or(0); };
    const auto text = [&table](std::string_view key) {
        return table.get<std::string>(key).value_or("");
    };
    ClientInfo::remoteResVersion = number("remote_version");
    ClientInfo::resRoot = text("res_root");
    ClientInfo::resRootBak = text("res_root_bak");
    ClientInfo::UpdateOption = static_cast<ForceUpdateOption>(number("force_update"));
    ClientInfo::forceUpdateUrl = text(ZDevice::Instance().GetPlatForm() + "_update_url");
    CommonProxy::error_url = text("error_url");
    ClientInfo::upLoad_clientLog_url = text("upLoad_clientLog_url");
    ClientInfo::upLoad_last_clientLog_flag = number("upLoad_last_clientLog_flag") != 0;
    ClientInfo::bOpenUrlRewrite = number("open_urlrewrite") == 1;
    ClientInfo::IsOpenDllUpdate = number("open_dllupdate") == 1;
    ClientInfo::IsUpdateAfterLogin = number("update_after_login") == 1;
    ClientInfo::IsCheckServer = number("is_shenhe") == 1;
    if (ClientInfo::login_in_loading) {
        ClientInfo::login_in_loading = number("login_in_loading") == 1;
    }
    if (const auto ignored = table.get<int>("ignore_remain_json")) {
        ResService::Instance().ignoreRemainJson = *ignored == 1;
        VLog::Log("key-path>>ignoreRemainJson: {0}", ResService::Instance().ignoreRemainJson);
    }
}

}  // namespace client
