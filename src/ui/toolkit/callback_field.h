// `CallbackField`: a callback that its owner's user assigns, and that other components add to.
//
//     widget->onChange = [] { ... };                        // replaces what was assigned
//     const int listener = panel->onClipMove.add([](UIPanel*) { ... });
//     panel->onClipMove.remove(listener);
//
// The assigned one is called first. Any of them may change the field, or destroy its owner.
// Scripts see the assigned one (`script_members.h`).
#pragma once

#include <functional>
#include <utility>

#include "engine/application/event.h"

namespace client {

template <typename... Args>
class CallbackField {
public:
    using Function = std::function<void(Args...)>;

    CallbackField& operator=(Function function) {
        assigned_ = std::move(function);
        return *this;
    }
    const Function& assigned() const { return assigned_; }

    int add(Function listener) { return added_.add(std::move(listener)); }
    void remove(int listener) { added_.remove(listener); }

    explicit operator bool() const { return assigned_ || !added_.empty(); }

    void operator()(Args... args) {
        if (assigned_) {
            const Function running = assigned_;
            running(args...);
        }
        if (!added_.empty()) added_(args...);
    }

private:
    Function assigned_;
    engine::Event<Args...> added_;
};

}  // namespace client
