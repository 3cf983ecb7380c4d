// The stack's gaussian blur of the whole picture.
#pragma once

#include "render/stack/stack_frame.h"

namespace client {

// Blurs the frame's source in its place, at 1 / `downSample` of the frame's size. A material is
// read when the commands run, so all passes have the spread of the last iteration.
void record_gaussian_blur(const StackFrame& frame, int downSample, int iterations, float spread,
                          engine::Material& material);

}  // namespace client
