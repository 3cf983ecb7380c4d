/*
 * Compares the installed package with what ResService has on record. On a first start, or when a
 * new package lies over an earlier one, it records the package and exports the Lua pak; otherwise
 * it changes nothing. All of this happens within enter(), which then hands over to the
 * configuration request.
 */
#include "resources/update/steps/first_time_game_state.h"

#include "core/settings/common_const.h"
#include "platform/platform_msg_handler.h"
#include "resources/store/res_service.h"
#include "resources/update/ui_load_panel.h"
#include "resources/update/update_controller_ex.h"
#include "script/lua_loader.h"

namespace client {

void FirstTimeGameState::enter() {
    ResService& service = ResService::Instance();
    const int version = ResService::packaged_number("version/version.txt");
    const int level = ResService::packaged_number("version/level.txt");
    int installations = 0;
    if (service.CheckFirstEnterGame()) {
        PlatformMsgHandler::WebLog("init_loading");
        VLog::Log("[keypath] First Time Enter Game. origin_version[{0}] origin_level[{1}]", version,
                  level);
        UILoadPanel::Instance()->ShowTips(
            UILoadPanel::text("first_enter_game", "如果您是第一次打开游戏,请耐心等待加载"));
        service.RecordPackage(version, level, version, 0);
        LuaLoader::Instance().ExportLuaPak();
        // Cleared last, so that a start broken off during the record or the export takes this
        // branch again.
        service.SetFirstEnterGameFlag(false);
    } else {
        const int old_engine = service.GetOriginEngineVersion();
        VLog::Log("engineversion_in_db is {0}, engineversion_in_package is {1}", old_engine,
                  CommonConst::EngineVersion);
        if (service.has_new_package()) {
            // The first start records 0, so the first package installed over it gets 1, the next
            // one 2.
            installations = service.getInstallNumber() + 1;
            // Logged before RecordPackage, while the service still holds the version and level of
            // the earlier package.
            VLog::Log(
                "Re Install detected, change request version from {0} to {1} and level from {2} to "
                "{3} and engineversion from {4} to {5}",
                service.GetOriginVersion(), version, service.GetOriginLevel(), level, old_engine,
                CommonConst::EngineVersion);
            service.RecordPackage(version, level, ResService::kNoBrokenOffUpdate, installations);
            LuaLoader::Instance().ExportLuaPak();
        }
    }
    VLog::Log("[keypath] the user installed number is {0}", installations);
    UpdateControllerEx::Instance().ToConfigRequest();
}

}  // namespace client
