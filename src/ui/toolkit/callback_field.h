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
#include <memory>
#include <utility>

#include "engine/application/event.h"

namespace client {

template <typename... Args>
class CallbackField {
public:
    using Function = std::function<void(Args...)>;

    CallbackField& operator=(Function function) {
        if (held_ || function) held().assigned = std::move(function);
        return *this;
    }
    const Function& assigned() const {
        static const Function none;
        return held_ ? held_->assigned : none;
    }

    int add(Function listener) { return held().added.add(std::move(listener)); }
    void remove(int listener) {
        if (held_) held_->added.remove(listener);
    }

    explicit operator bool() const { return held_ && (held_->assigned || !held_->added.empty()); }

    void operator()(Args... args) {
        if (!held_) return;
        if (held_->assigned) {
            const Function running = held_->assigned;
            running(args...);
        }
        if (!held_->added.empty()) held_->added(args...);
    }

private:
    struct Held {
        Function assigned;
        engine::Event<Args...> added;
    };
    Held& held() {
        if (!held_) held_ = std::make_unique<Held>();
        return *held_;
    }

    std::unique_ptr<Held> held_;  // most fields are never used, and there are thousands
};

}  // namespace client
