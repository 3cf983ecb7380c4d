/*
 * Unpacks the archives of extractList through ZipLoader, starting with the first update() after
 * entry. The result comes back through a callback to extracted(), which goes on to the finish or
 * to the error step. entries_ ties each callback to the visit that started it.
 */
#include "resources/update/steps/file_extract_state.h"

#include <utility>

#include "core/settings/client_info.h"
#include "resources/store/res_service.h"
#include "resources/update/ui_load_panel.h"
#include "resources/update/update_controller_ex.h"
#include "resources/update/zip_loader.h"

namespace client {

void FileExtractState::enter() {
    tip_.show(UILoadPanel::text("extracting_file", "正在解压文件"));
    mWorking = false;
    // Raised on entry and on leaving: the first visit runs as 1 and leaving makes it 2, so a late
    // result that carries 1 no longer matches. The next visit runs as 3.
    ++entries_;
}

void FileExtractState::quit() {
    ++entries_;
    // After a regular end extracted() has already cleared mWorking, so this stops only work that
    // is cut short.
    if (mWorking) ZipLoader::Instance().StopZipFile(true);
}

void FileExtractState::update(float seconds) {
    // exchange returns the old value, so only the first frame of a visit starts the work.
    if (!std::exchange(mWorking, true)) {
        ZipLoader::Instance().UnzipFile(
            paths_of(extractList),
            [this, entry = entries_](UnzipResult result) {
                if (entry == entries_) extracted(result);
            },
            version);
    }
    tip_.update(seconds);
}

void FileExtractState::extracted(UnzipResult result) {
    mWorking = false;
    ResService& service = ResService::Instance();
    if (result == UnzipResult::Success) {
        // A full client hears of new archives only.
        if (!ClientInfo::IsFullPackage()) {
            std::vector<ResDatabase::FileRow> rows;
            for (const auto& [archive, info] : extractList.list) {
                rows.push_back({archive, info.version, info.md5});
            }
            service.have_unpacked(rows);
        }
        VLog::Log("key->path>>>>> unzip file completed");
        UILoadPanel::Instance()->SetProcess(1);
        return UpdateControllerEx::Instance().ToUpdateFinish();
    }
    // One that is damaged on the disk would be there the next time too.
    for (const auto& [archive, info] : extractList.list) service.drop_if_damaged(archive);
    UpdateControllerEx::Instance().ToUpdateError(LoadingError::LS_EXTRACT_ERROR);
}

}  // namespace client
