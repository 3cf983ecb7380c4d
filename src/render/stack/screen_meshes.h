// The meshes that post-processing draws, shared by all cameras. Their positions are in clip space.
#pragma once

#include "render/stack/stack_frame.h"

namespace client {

// One triangle that covers the whole target.
engine::Mesh* fullscreen_triangle();

// Four strips along the edges of a camera's picture, each one texel of a quarter of that size wide.
// There is one such mesh at a time: a new one ends the last.
engine::Mesh* new_border_quad(PixelSize camera);
engine::Mesh* border_quad(PixelSize camera);  // the last one, if it was made for this size

}  // namespace client
