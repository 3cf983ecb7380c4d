// What this folder adds to content, to scripts and to the frame. Call once, at start-up.
#pragma once

namespace engine {

void add_graphics_classes();

}  // namespace engine
