// `EveryFrame`: calls a function as each frame begins, for as long as it lives. The desktop's
// services go on so: they stand outside the client, whose driver doesn't know them.
#pragma once

#include "engine/scene/frame.h"

namespace client {

class EveryFrame {
public:
    explicit EveryFrame(std::function<void()> step)
        : listener_(engine::Frame::events.add(std::move(step))) {}
    ~EveryFrame() { engine::Frame::events.remove(listener_); }
    EveryFrame(const EveryFrame&) = delete;
    EveryFrame& operator=(const EveryFrame&) = delete;

private:
    const int listener_;
};

}  // namespace client
