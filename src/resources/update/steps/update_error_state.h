// The update has failed. The player is told why, and nothing is downloaded any more. Once a missing
// network is back, the update begins anew by itself.
#pragma once

#include "resources/update/loading_error.h"
#include "resources/update/steps/update_state.h"

namespace client {

class UpdateErrorState : public UpdateState {
public:
    UpdateErrorState() : UpdateState("UpdateError") {}

    LoadingError UpdateError{};

protected:
    void enter() override;
    void update(float seconds) override;
};

}  // namespace client
