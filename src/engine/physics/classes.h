// Lists what this folder adds to content and scripts, and lets triggers follow the frame's fixed
// steps. Call it once, at start-up.
#pragma once

namespace engine {

void add_physics_classes();

}  // namespace engine
