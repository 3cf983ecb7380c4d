/*
 * Builds the state machine of the update and moves it from step to step. Each step is an object in
 * `States` that also listens to the machine's state of the same name. A `To...` method first puts
 * into that object what the step needs, then forces the change. `Init` makes the machine, so it
 * has to come before `Update` and before a change of state. While `isUpdateFinish` is set the
 * machine gets no time, so whatever sets the flow going again has to clear it.
 */
#include "resources/update/update_controller_ex.h"

#include "core/settings/client_info.h"
#include "core/settings/common_const.h"
#include "platform/zdevice.h"
#include "resources/store/res_service.h"
#include "resources/update/steps/config_request_state.h"
#include "resources/update/steps/file_download_state.h"
#include "resources/update/steps/file_extract_state.h"
#include "resources/update/steps/first_time_game_state.h"
#include "resources/update/steps/show_loading_panel_state.h"
#include "resources/update/steps/update_error_state.h"
#include "resources/update/steps/update_finish_state.h"

namespace client {
namespace {

constexpr std::string_view kSink = "update_main";

}  // namespace

const engine::Reset UpdateControllerEx::reset_{Reload, Failed};

struct UpdateControllerEx::States {
    ShowLoadingPanelState show_loading_panel;
    FirstTimeGameState first_time_game;
    ConfigRequestState config_request;
    FileDownloadState file_download;
    FileExtractState file_extract;
    UpdateFinishState update_finish;
    UpdateErrorState update_error;
};

UpdateControllerEx::UpdateControllerEx() : states_(std::make_unique<States>()) {}
// Has to be defined here, where `States` and `GameStateMachine` are complete: a `unique_ptr` can't
// delete an incomplete type.
UpdateControllerEx::~UpdateControllerEx() = default;

void UpdateControllerEx::Init() {
    VLog::Log("Init Update StateMachine");
    m_state_machine = std::make_unique<GameStateMachine>();
    m_state_machine->CreateSink(kSink);
    States& s = *states_;
    for (UpdateState* state : std::initializer_list<UpdateState*>{
             &s.show_loading_panel, &s.first_time_game, &s.config_request, &s.file_download,
             &s.file_extract, &s.update_finish, &s.update_error}) {
        m_state_machine->CreateNormalState(state->StateName(), kSink)->SetCallbackAsCListner(state);
    }
    // `ToUpdateError` may be called while the error state is the current one; re-entry lets the
    // new error be handled too.
    m_state_machine->FindState(s.update_error.StateName())->SetStateCanReEnter(true);
}

void UpdateControllerEx::Update(float deltaTime) {
    if (!isUpdateFinish) m_state_machine->Update(deltaTime);
}

bool UpdateControllerEx::IsUpdateError() const {
    return m_state_machine &&
           m_state_machine->GetSinkRunState(kSink) == states_->update_error.StateName();
}

void UpdateControllerEx::change_to(const UpdateState& state) {
    m_state_machine->ChangeStateForce(state.StateName());
}

void UpdateControllerEx::ToShowPanel() {
    isUpdateFinish = false;
    // The count belongs to one run of the flow, so a new run starts from zero.
    states_->update_error.failed_downloads = 0;
    change_to(states_->show_loading_panel);
}

bool UpdateControllerEx::fetch_lost_files() {
    constexpr int kMostRounds = 16;  // a disk that damages all it gets must not keep us for ever
    bool& lost = ResService::Instance().has_lost_files;
    // The rounds count only when files are lost: calls 1 to 16 begin the flow, the 17th gives
    // false and leaves the flag set.
    if (!lost || ++rounds_for_lost_files_ > kMostRounds) return false;
    // `lost` refers to the service's own flag. `isUpdateFinish` must be cleared here because
    // `ToUpdateFinish` doesn't do it, and `Update` would not drive the machine.
    lost = isUpdateFinish = false;
    // While a store reviews the client there is no service to ask: the package's copies serve.
    CommonConst::IsIosShenhe ? ToUpdateFinish() : ToShowPanel();
    return true;
}

void UpdateControllerEx::ToFirstTimeGame() { change_to(states_->first_time_game); }
void UpdateControllerEx::ToConfigRequest() { change_to(states_->config_request); }

void UpdateControllerEx::ToFileDownload(DiffFileList downloadList) {
    states_->file_download.DownloadList = std::move(downloadList);
    change_to(states_->file_download);
}

void UpdateControllerEx::SetZipFileList(DiffFileList zip_file_list, std::optional<int> version) {
    states_->file_extract.extractList = std::move(zip_file_list);
    states_->file_extract.version = version;
}

void UpdateControllerEx::ToFileExtract() { change_to(states_->file_extract); }

void UpdateControllerEx::remove_archives() {
    ResService& service = ResService::Instance();
    if (service.GetGlobalVersion() == ClientInfo::remoteResVersion) {
        // The exchange leaves an empty list behind, so a second call doesn't remove the same
        // archives again.
        service.remove(paths_of(std::exchange(states_->file_extract.extractList, {})));
    }
}

void UpdateControllerEx::ToUpdateFinish() { change_to(states_->update_finish); }

void UpdateControllerEx::ToUpdateError(LoadingError error) {
    // An error can come after the flow is over, when `Update` has stopped driving the machine.
    isUpdateFinish = false;
    states_->update_error.UpdateError = error;
    change_to(states_->update_error);
    ZDevice::Instance().PostUploadLog("update_main");
    VLog::Log("[Key-Path] ToUpdateError , upload log");
}

}  // namespace client
