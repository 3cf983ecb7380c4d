// Downloads the files of an update, and shows how far it is.
#pragma once

#include <array>
#include <string>

#include "resources/update/diff_file_list.h"
#include "resources/update/steps/update_state.h"
#include "resources/update/waiting_tip.h"

namespace client {

class FileDownloadState : public UpdateState {
public:
    FileDownloadState() : UpdateState("FileDownload") {}

    DiffFileList DownloadList;

protected:
    void enter() override;
    void update(float seconds) override;
    void quit() override;

private:
    FileType type_ = FileType::NormalFile;
    WaitingTip tip_;
    std::array<std::string, 4> downloading_tips_;  // the pieces of the progress line

    void downloaded(DownloadResult result);
};

}  // namespace client
