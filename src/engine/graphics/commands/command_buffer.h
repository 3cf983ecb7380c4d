// `CommandBuffer`: commands that client code records once or every frame, and that cameras run at
// the places it is hung at:
//
//     auto glow = std::make_shared<CommandBuffer>("Glow");
//     glow->copy(RenderTarget::camera(), "_Glow", material);
//     camera->add_commands(CameraEvent::kAfterOpaque, glow);
//
// `CommandList` has all that can be recorded.
#pragma once

#include <string>

#include "engine/graphics/commands/command_list.h"

namespace engine {

class CommandBuffer : public CommandList {
public:
    CommandBuffer() = default;
    explicit CommandBuffer(std::string name) : name(std::move(name)) {}

    std::string name;

    static void describe(Describe<CommandBuffer>& c);
};

}  // namespace engine
