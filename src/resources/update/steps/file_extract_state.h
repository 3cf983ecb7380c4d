// Unpacks the archives that an update has brought.
#pragma once

#include <optional>

#include "resources/update/diff_file_list.h"
#include "resources/update/steps/update_state.h"
#include "resources/update/waiting_tip.h"

namespace client {

enum class UnzipResult;

class FileExtractState : public UpdateState {
public:
    FileExtractState() : UpdateState("FileExtract") {}

    DiffFileList extractList;
    std::optional<int> version;  // of everything in them, when there is no list

protected:
    void enter() override;
    void update(float seconds) override;
    void quit() override;

private:
    WaitingTip tip_;
    bool mWorking = false;
    int entries_ = 0;  // how often this step was begun: each hears its own result

    void extracted(UnzipResult result);
};

}  // namespace client
