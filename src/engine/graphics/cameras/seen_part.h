// `SeenPart`: one sub-mesh that a camera is about to draw.
#pragma once

#include "engine/graphics/commands/command_list.h"

namespace engine {

struct SeenPart {
    std::uint64_t key;  // queue, sorting order, and what decides then
    Renderer* renderer;
    Material* material;
    std::uint32_t batch;  // equal for those that may be one draw; else 0
    std::int16_t sub_mesh;
    std::int16_t variant;  // of the camera's replacement shader, or -1
    int in_mesh = 0;       // the sub-mesh again, by its number in a combined mesh
};

}  // namespace engine
