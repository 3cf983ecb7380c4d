// `Instances`: gathers the draws of renderers that follow each other in a list and can be one.
#pragma once

#include <span>

#include "engine/graphics/commands/command_list.h"
#include "engine/graphics/commands/draw_call.h"

namespace engine {

struct Instances {
    std::vector<Matrix4x4> places;
    std::vector<Vector4> vectors;  // of one after the other, those that the shader has for each

    // Of the first command, which draws a renderer with these values, and all that can join it.
    // Holds until the next call.
    static const Instances& gather(std::span<const Command> commands, DrawValues values);
};

// The first command draws that sub-mesh of a combined mesh: how many, with it, draw the next ones
// in the same way.
int count_neighbours(std::span<const Command> commands, int sub_mesh);

}  // namespace engine
