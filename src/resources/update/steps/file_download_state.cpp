/*
 * Runs one batch of downloads through DownloadManager. Entering closes the data database and hands
 * over DownloadList, each update turns the manager's counters into the progress line and the bar,
 * and the result of the batch picks the next step. DownloadList has to be filled before the step
 * is entered, since enter() moves it away. Leaving resets the manager and opens the database
 * again, whatever the outcome was.
 */
#include "resources/update/steps/file_download_state.h"

#include "core/settings/client_info.h"
#include "engine/application/device.h"
#include "net/http/http_address.h"
#include "resources/store/res_service.h"
#include "resources/update/download_manager.h"
#include "resources/update/ui_load_panel.h"
#include "resources/update/update_controller_ex.h"

namespace client {

void FileDownloadState::enter() {
    // So that a newer one may take its place.
    ResService::Instance().CloseDataNetDB();
    // Looked up once here, because text() asks the scripts and writes to the log at each call,
    // while update() needs the pieces every frame.
    downloading_tips_ = {UILoadPanel::text("downloading_tips1", "已下载"),
                         UILoadPanel::text("downloading_tips2", "M/"),
                         UILoadPanel::text("downloading_tips3", "M, 下载速度:"),
                         UILoadPanel::text("downloading_tips4", "KB/s")};
    tip_.show(UILoadPanel::text("downing_files", "正在下载最新文件"), 1);
    // Copied before the list is moved from: downloaded() needs it later to choose between
    // unpacking and finishing.
    type_ = DownloadList.file_type;
    DownloadManager::Instance().AddBatchDownload(
        std::move(DownloadList), [this](DownloadResult result) { downloaded(result); });
}

void FileDownloadState::quit() {
    DownloadManager::Instance().Reset();
    ResService::Instance().OpenDataNetDB();
}

void FileDownloadState::update(float seconds) {
    const DownloadManager& downloads = DownloadManager::Instance();
    const float total = downloads.GetTotalDownSize();
    const float done = downloads.GetShowDownSize();
    UILoadPanel* const panel = UILoadPanel::Instance();
    panel->ShowUpdateTips(format("{0}{1:N2}{2}{3:N2}{4}{5:N2}{6}", downloading_tips_[0], done,
                                 downloading_tips_[1], total, downloading_tips_[2],
                                 downloads.GetShowDownSpeed(), downloading_tips_[3]));
    // The first tenth of the bar is filled from the start and the downloads share the rest: half
    // done gives 0.1 + 0.9 * 0.5 = 0.55. A total of 0 would divide by zero, so the bar stays at
    // 0.1 then.
    panel->SetProcess(total == 0 ? 0.1f : 0.1f + 0.9f * done / total);
    tip_.update(seconds);
}

void FileDownloadState::downloaded(DownloadResult result) {
    UpdateControllerEx& update = UpdateControllerEx::Instance();
    switch (result) {
        case DownloadResult::SUCCESS:
            UILoadPanel::Instance()->ShowUpdateTips("");
            VLog::Log("key->path>>>>> download complete file completed");
            VLog::Log("vn_log_extended_global_down_speed:{0}",
                      DownloadManager::Instance().GetShowGlobalDownSpeed());
            // Archives still have to be unpacked, so the bar is left where it is. Other files need
            // no further step and go straight to the finish.
            if (type_ == FileType::ZipFile) {
                ResService::Instance().ReloadRemoteVersionJson();
                return update.ToFileExtract();
            }
            UILoadPanel::Instance()->SetProcess(1);
            return update.ToUpdateFinish();
        case DownloadResult::FAILED:
            // With this error the flow goes on by itself, once the network is back.
            if (!engine::Device::current().online() && !is_on_this_machine(ClientInfo::resRoot)) {
                return update.ToUpdateError(LoadingError::LS_NO_INTERNET_ERROR);
            }
            // Here the device is online or the files come from this machine, so no missing network
            // explains the failure. UpdateErrorState tries this error again after a rest.
            return update.ToUpdateError(LoadingError::LS_FILE_DOWNLOAD_ERROR);
        case DownloadResult::TIME_OUT:
            return update.ToUpdateError(LoadingError::LS_TIMEOUT);
        case DownloadResult::MD5_NOT_MATCH:
            // Only the message differs: UpdateErrorState counts both as a failed download and lets
            // both rest by the same rule.
            return update.ToUpdateError(ClientInfo::LoginMode == 0
                                            ? LoadingError::LS_SERVER_IS_UPDATING
                                            : LoadingError::LS_MD5_NOT_MATCH);
        case DownloadResult::UNHANDLE:
            break;
    }
}

}  // namespace client
