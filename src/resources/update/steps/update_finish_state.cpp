/*
 * Closes the update flow. enter() sets the bar's target to full, and update() waits until the
 * panel has moved it there before it records the new version, takes over a code update and
 * reloads. Lost files can still send the flow back before the reload.
 */
#include "resources/update/steps/update_finish_state.h"

#include "core/settings/client_info.h"
#include "core/util/util.h"
#include "resources/download/leftovers.h"
#include "resources/store/res_service.h"
#include "resources/update/code_update.h"
#include "resources/update/ui_load_panel.h"
#include "resources/update/update_controller_ex.h"

namespace client {

void UpdateFinishState::enter() {
    UILoadPanel* const panel = UILoadPanel::Instance();
    panel->ShowLoadCircle(false);
    panel->ShowTips(UILoadPanel::text("enter_game", "进入游戏中.."));
    panel->SetProcess(1);
}

void UpdateFinishState::update(float) {
    if (!UILoadPanel::Instance()->IsProcessEnd) return;
    UpdateControllerEx& update = UpdateControllerEx::Instance();
    ResService& service = ResService::Instance();
    if (!ClientInfo::bSkipUpdate) {
        service.OnUpdateFinish();
        // Without an answer there is no version that the client could have been brought to.
        if (ClientInfo::remoteResVersion != 0 && !service.has_lost_files) {
            // Compared before SetGlobalVersion overwrites the old number; leftovers are dropped
            // only when the version really changes.
            const bool is_new = service.GetGlobalVersion() != ClientInfo::remoteResVersion;
            if (is_new) drop_leftovers(Util::GetWritablePath("/"));
            // Only ever adds: an update noted earlier in the flow stays noted when the version is
            // the same.
            update.bHasUpdate |= is_new;
            service.SetGlobalVersion(ClientInfo::remoteResVersion);
            update.remove_archives();
        }
        take_code_update();
    }
    update.bHasUpdate |= service.has_replaced_files();
    // When lost files are to be fetched the flow is not over, so it leaves before the finish is
    // flagged and the reload starts.
    if (update.fetch_lost_files()) return;
    // From here on the flow stands still, whatever the reload does within this call.
    update.isUpdateFinish = true;
    UpdateControllerEx::Reload();
    if (ClientInfo::IsFullPackage()) {
        service.StopDownloadThread();
        CommonProxy::bSceneResDownload = CommonProxy::bPlayResDownload = false;
    }
}

}  // namespace client
