// Asks the studio's launch configuration service what this client has to do before the game
// starts, and finds out which files it needs for that.
//
// The service is asked again until it gives an answer that can be read: at the first address every
// 15 seconds, three times more, and once at the second. An answer that comes after this step is
// over is ignored.
#pragma once

#include <string>

#include "engine/reset.h"
#include "engine/scene/routine.h"
#include "resources/update/launch/mobile_json_table.h"
#include "resources/update/steps/update_state.h"
#include "resources/update/waiting_tip.h"

namespace client {

struct HttpRequestResult;

class ConfigRequestState : public UpdateState {
public:
    ConfigRequestState() : UpdateState("ConfigRequest") {}

protected:
    void enter() override;
    void update(float seconds) override;
    void quit() override;

private:
    static inline bool prelogin_flag = true;  // the login may be opened, once

    WaitingTip tip_;
    bool _bConfigResponsed = true;        // nothing is waited for
    int _bConfigResponseFailedTimes = 0;  // answers with status 404
    float _requestTime = 0;               // since the first address was last asked
    int _requestCount = 0;                // how often it was asked again
    float _resendConfigTime = 0;
    bool _resendConfig = false;        // the second address has been asked
    bool _isConfirmingUpdate = false;  // the player is asked about mobile data
    engine::Routine check_;

    void StartMobileConfigReqGet(const std::string& configUrl);
    void MobileConfigCallBack(const HttpRequestResult& result);
    void follow(MobileJsonTable table);
    void DoUpdateStaff(MobileJsonTable table);
    engine::Routine ResourceCheck(MobileJsonTable table);
    void GoToDownload(MobileJsonTable table);
    static const engine::Reset reset_;
};

}  // namespace client
