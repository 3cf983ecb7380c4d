// Finds out whether this is the first start of the installed package, and if so records what it
// brings: over an earlier one, the client's resources are those of the new package from then on.
#pragma once

#include "resources/update/steps/update_state.h"

namespace client {

class FirstTimeGameState : public UpdateState {
public:
    FirstTimeGameState() : UpdateState("FirstTimeGame") {}

protected:
    void enter() override;
};

}  // namespace client
