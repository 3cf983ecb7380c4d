// Everything is there: records it once the loading screen's bar is full, and starts the game.
#pragma once

#include "resources/update/steps/update_state.h"

namespace client {

class UpdateFinishState : public UpdateState {
public:
    UpdateFinishState() : UpdateState("UpdateFinish") {}

protected:
    void enter() override;
    void update(float seconds) override;
};

}  // namespace client
