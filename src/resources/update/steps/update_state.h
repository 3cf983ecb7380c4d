// `UpdateState`: one step of the update flow. The controller enters it, and each frame updates it
// for as long as it is the current one. It may hand over to the next from within either.
#pragma once

#include <string>

#include "core/game_state_machine.h"
#include "core/log/vlog.h"

namespace client {

class UpdateState : public IGameStateListner {
public:
    explicit UpdateState(std::string name) : name_(std::move(name)) {}
    const std::string& StateName() const { return name_; }

    void OnStateEnter(StateMachineState&) final {
        VLog::Log("Enter State: {0}", name_);
        enter();
    }
    void OnStateQuit(StateMachineState&) final {
        VLog::Log("Quit State: {0}", name_);
        quit();
    }
    void OnStateUpdate(StateMachineState&, float elapseTime) final { update(elapseTime); }

protected:
    virtual void enter() = 0;
    virtual void update(float /*seconds*/) {}
    virtual void quit() {}

private:
    const std::string name_;
};

}  // namespace client
