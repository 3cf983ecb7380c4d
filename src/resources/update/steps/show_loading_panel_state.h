// The first step of an update: waits until the loading screen is there.
#pragma once

#include "resources/update/steps/update_state.h"
#include "resources/update/ui_load_panel.h"
#include "resources/update/update_controller_ex.h"

namespace client {

class ShowLoadingPanelState : public UpdateState {
public:
    ShowLoadingPanelState() : UpdateState("ShowLoadingPanel") {}

protected:
    void enter() override { UILoadPanel::Instance()->IsProcessEnd = false; }
    void update(float) override {
        if (UILoadPanel::Instance()->IsShowComplete) {
            UpdateControllerEx::Instance().ToFirstTimeGame();
        }
    }
};

}  // namespace client
