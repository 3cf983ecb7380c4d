// How controls tell of a change, or that they have finished.
#pragma once

#include <string>
#include <utility>

#include "engine/scene/scene_object.h"
#include "ui/toolkit/input/event_delegate.h"
#include "ui/toolkit/ui_types.h"

namespace client {

// Makes a control the `current` one of its class while it lives, so that callbacks can ask who
// called them.
template <typename Control>
class AsCurrent {
public:
    AsCurrent(Ref<Control>& current, Control* control)
        : current_(current), before_(std::exchange(current, control)) {}
    ~AsCurrent() { current_ = before_; }
    AsCurrent(const AsCurrent&) = delete;

private:
    Ref<Control>& current_;
    const Ref<Control> before_;
};

// Older layouts name a message in place of delegates: it is sent while the list has no valid one.
inline void execute_or_send(EventDelegate::List& delegates, const Ref<SceneObject>& receiver,
                            std::string message, const engine::Value& argument) {
    if (EventDelegate::IsValid(delegates)) {
        EventDelegate::Execute(delegates);
    } else if (receiver && !message.empty()) {
        receiver->send_message(message, argument);
    }
}

}  // namespace client
