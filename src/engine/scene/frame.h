// `Frame`: one turn of the main loop. Each runs, in this order:
//
//     events        log messages of other threads, what the host has to tell
//     input         what the player has done since the last frame
//     fixed steps   as many as game time asks for, each with `physics` behind it
//     frame steps, then routines that wait for a frame
//     animation
//     late steps
//     cameras       in ascending depth
//     overlay
//     routines that wait for the end of the frame
//     the end of everything that was destroyed
//
// Start steps run before the first of fixed, frame and late steps and cameras that follows. Higher
// folders add what they do:
//
//     Frame::cameras.add(draw_cameras);
#pragma once

#include "engine/application/event.h"

namespace engine {

class Frame {
public:
    static void run();

    static inline Event<> events, input, physics, animation, cameras, overlay;
};

}  // namespace engine
