// `UpdateControllerEx`: brings the client's resources up to date before the game's scripts run.
//
//     ShowLoadingPanel -> FirstTimeGame -> ConfigRequest -> FileDownload -> FileExtract
//                                                                        -> UpdateFinish
//
// Steps without work are passed over, and each may end in UpdateError. There the flow stays until
// `UILoadPanel` begins it anew. It ends by starting the driver's reload.
//
//     UpdateControllerEx& update = UpdateControllerEx::Instance();
//     update.Init();
//     update.ToShowPanel();
//     update.Update(seconds);                        // each frame
//
// The process may be killed, or the power go, at any moment. Then the next start finds every file
// either as it was or as it shall be, recorded with its version or not yet; it goes on with what is
// missing, and the client counts as updated only once everything is there.
//
// Main thread.
#pragma once

#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "core/singleton.h"
#include "engine/reset.h"
#include "resources/update/loading_error.h"

namespace client {

class GameStateMachine;
class UpdateState;
struct DiffFileList;

class UpdateControllerEx : public Singleton<UpdateControllerEx> {
public:
    // Begins the driver's reload, which starts the game's scripts. Installed by the driver.
    static inline std::function<void()> Reload;
    // Hears that the flow has come to its error state, when the player has been told.
    static inline std::function<void()> Failed;

    bool bHasUpdate = false;  // there is other content than the game shows; the reload clears it

    ~UpdateControllerEx();

    void Init();
    void Update(float deltaTime);
    bool IsUpdateError() const;

    void ToShowPanel();  // begins the flow, also once it is over
    void ToFirstTimeGame();
    void ToConfigRequest();
    void ToFileDownload(DiffFileList downloadList);
    // The archives that are extracted behind the download, and the version of what is in them, if
    // the server's list isn't there to tell.
    void SetZipFileList(DiffFileList zip_file_list, std::optional<int> version);
    void ToFileExtract();
    void remove_archives();  // once the client's version says that nobody needs them any more
    void ToUpdateFinish();
    void ToUpdateError(LoadingError error);  // also once it is over
    // Begins the flow anew if the resource service has found files damaged; true when it has.
    bool fetch_lost_files();

private:
    friend class Singleton<UpdateControllerEx>;
    friend class UpdateFinishState;
    UpdateControllerEx();

    struct States;
    std::unique_ptr<States> states_;
    std::unique_ptr<GameStateMachine> m_state_machine;  // none before `Init`
    bool isUpdateFinish = false;
    int rounds_for_lost_files_ = 0;

    void change_to(const UpdateState& state);
    static const engine::Reset reset_;
};

}  // namespace client
